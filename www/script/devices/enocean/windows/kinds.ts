/** Siegenia's windows, by the code with which their handles tell what they sit on. */
export const WINDOW_KINDS: Readonly<Record<string, string>> = {
  '00': 'window',
  '02': 'paf_window',
  '03': 'vent_secure',
  '04': 'turn_window',
  '05': 'tilt_window',
};
