/** DY2 motors tell where they are only when they are asked: at once, on their way, and when they should have arrived. */
import type { ReadPlan } from '../reads';

export const ON_THE_WAY: ReadPlan = { waits: [0, 5000, 15_000] };
/** For a slider that shows already where the shutter goes. */
export const ARRIVAL: ReadPlan = { waits: [20_000] };
