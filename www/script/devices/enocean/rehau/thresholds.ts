/** Which fan level an Innovent unit runs at, by what a sensor measures. The gateway gets the same ranges with a link. */
interface LevelRange {
  from: number;
  to: number;
  /** The fan level. */
  value: string;
}

const ranges = (ends: readonly number[]): LevelRange[] =>
  ends.map((to, index) => ({ from: index ? (ends[index - 1] ?? 0) + 1 : 0, to, value: String(index + 1) }));

export const MInnoventThresholds = {
  /** In ppm. */
  co2Ranges: (): LevelRange[] => ranges([600, 1000, 1500, 99_999]),
  /** In percent. */
  humidityRanges: (): LevelRange[] => ranges([50, 60, 70, 100]),
  co2Hysteresis: (): number => 50,
  humidityHysteresis: (): number => 3,
};

export type Air = 'humidity' | 'co2';
export const AIR_LEVELS: Record<Air, { ranges(): LevelRange[]; hysteresis(): number }> = {
  humidity: { ranges: MInnoventThresholds.humidityRanges, hysteresis: MInnoventThresholds.humidityHysteresis },
  co2: { ranges: MInnoventThresholds.co2Ranges, hysteresis: MInnoventThresholds.co2Hysteresis },
};

/** Levels begin at whole numbers. What isn't known or too high begins at the lowest. */
export function levelFor(air: Air, measured: unknown): string {
  const value = Math.floor(Number(measured === '' ? Number.NaN : measured));
  return AIR_LEVELS[air].ranges().find(({ from, to }) => value >= from && value <= to)?.value ?? '1';
}
