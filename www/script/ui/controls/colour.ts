/** Colours as devices take them: six upper-case hexadecimal digits, red, green and blue. */
export type Rgb = readonly [red: number, green: number, blue: number];
export type Stop = readonly [position: number, colour: Rgb];

export type OnColour = (colour: string) => void;

export const hex = (colour: Rgb): string =>
  colour.map((channel) => channel.toString(16).padStart(2, '0').toUpperCase()).join('');

/** At full brightness; hue and saturation run from 0 to 1. */
export function ofHue(hue: number, saturation: number): string {
  const channel = (sector: number): number => {
    const turn = (sector + 6 * hue) % 6;
    return Math.floor(255 * (1 - saturation * Math.min(Math.max(Math.min(turn, 4 - turn), 0), 1)));
  };
  return hex([channel(5), channel(3), channel(1)]);
}

/** The colour between the two stops around a value. */
export function between(stops: readonly Stop[], value: number): string {
  const found = stops.findIndex(([position]) => position > value);
  const upper = Math.max(found < 0 ? stops.length - 1 : found, 1);
  const [[from, first], [to, second]] = [stops[upper - 1]!, stops[upper]!];
  const weight = (value - from) / (to - from);
  const mix = (channel: 0 | 1 | 2): number => Math.round(second[channel] * weight + first[channel] * (1 - weight));
  return hex([mix(0), mix(1), mix(2)]);
}
