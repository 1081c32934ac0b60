/** Numbers as the user's language writes them. Of the app's languages, only English has a decimal point. */
import { XC_Text } from '.';

const hasComma = (): boolean => (XC_Text.lang ?? 'en') !== 'en';

/** A measured value, which may have words or a unit beside it. */
export const decimal = (value: unknown): string =>
  hasComma() ? String(value).replace(/(\d)\.(?=\d)/, '$1,') : String(value);
