/** Names that users give to what the newer account service keeps as files. */

/** A name must not lead out of its folder. All else stays as it is, so that names given earlier still fit. */
const UNSAFE = /[%/\\]|^\.+$/g;
const encoded = (characters: string): string =>
  [...characters].map((one) => `%${one.charCodeAt(0).toString(16).toUpperCase()}`).join('');

export const filePath = (folder: string, name: string): string => `${folder}/${name.replace(UNSAFE, encoded)}`;

export const nameOfFile = (file: string): string =>
  file.replace(/%(25|2F|5C|2E)/g, (_all, code: string) => String.fromCharCode(Number.parseInt(code, 16)));
