/** Which device pictures tell of danger, from whatever state a family reads it: their rows and tiles stand out. */

/** By folder, besides "alarm", which is one in every folder. */
const DANGERS = new Map([
  ['smoke', ['smoke', 'alert', 'emergency', 'true']],
  ['heat', ['heat', 'on', 'alert', 'true']],
  ['siren', ['on', 'alert', 'triggered', 'true']],
  ['water', ['water', 'error', 'on', 'true']],
  ['nest', ['smoke-alarm', 'co-alarm']],
]);

/** `path` is that of a picture such as "icons/smoke/alarm.png". */
export function isDanger(path: string): boolean {
  const [, folder = '', name = ''] = path.split(/[/.]/);
  return name === 'alarm' || (DANGERS.get(folder)?.includes(name) ?? false);
}
