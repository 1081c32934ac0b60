/** The two positions that an Elero motor keeps, by the names that its product gives them. */
import type { TextKey } from '../../texts/keys';

export type Position = 'int' | 'tilt';

const SHADOW: TextKey = 'elero_pos_int';
const AIR: Record<string, TextKey> = {
  shutter: 'elero_pos_tilt_shutter',
  roller: 'elero_pos_tilt_shutter',
  flyscreen: 'elero_pos_tilt_shutter',
  blind: 'elero_pos_tilt_blind',
  awning: 'elero_pos_tilt_awning',
};

/** Nothing for a product that keeps none. */
export const positionName = (position: Position, data = ''): TextKey | undefined =>
  Object.hasOwn(AIR, data) ? (position === 'int' ? SHADOW : AIR[data]) : undefined;
