/** Checks of typed values; the callers show their own messages. */
const IP = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})$/;
const HTTP = /^(https?:\/\/)?[\w-]+(\.[\w-]+)+[\w\-.~:/?#[\]@!$&'()*+,;=]+$/;
const MAIL =
  /^([^\s<>()[\]\\.,;:@"]+(\.[^\s<>()[\]\\.,;:@"]+)*|".+")@(\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,})$/i;
const PHONE = /^\+*\(?\d{1,4}\)?[-\s./\d]*$/;

export const MValidator = {
  validateIP: (text: string): boolean =>
    IP.exec(text)
      ?.slice(1)
      .every((part) => Number(part) <= 255) ?? false,
  validateHTTP: (text: string): boolean => HTTP.test(text),
  validateMail: (text: string): boolean => MAIL.test(text),
  validatePhone: (text: string): boolean => PHONE.test(text),
  validateNoNumbers: (text: string): boolean => /^\D+$/.test(text),
  validateOnlyNumbers: (text: string): boolean => /^\d+$/.test(text),
  // Both bounds belong to the range.
  validateRange(value: string | number, min: number, max: number): boolean {
    // Number('') is 0, so an empty field would pass a range such as 0 to 10. NaN fails both
    // comparisons, so blank text and text that is no number give false.
    const number = String(value).trim() === '' ? Number.NaN : Number(value);
    return number >= min && number <= max;
  },
};
