/** What the EnOcean drives of shutters and blinds have in common, and where they differ. */
import type { DeviceInfo } from '../../core/records';
import { spread } from '../choice';
import { type ButtonLine, STEP_DOWN, STEP_UP, stepButton, UP_STOP_DOWN, upStopDown } from '../kit/buttons';
import type { Folder } from '../kit/looks';
import { shade } from './targets';

interface Drive {
  /** The state that tells in percent how far it is closed. */
  position: string;
  moves: readonly ButtonLine[];
  /** Short moves, for every shade. */
  steps?: readonly ButtonLine[];
  /** What only blinds have: buttons for their slats, and the state that tells their tilt. */
  slats?: readonly ButtonLine[];
  tilt?: string;
  /** Tells only some time after a command where it is. */
  isSlow?: boolean;
  folder?: Folder;
}

const ELTAKO: Drive = {
  position: 'pos',
  moves: upStopDown('up', 'down'),
  slats: [stepButton('btn_lamellaup', 'stepUp'), stepButton('btn_lamelladown', 'stepDown')],
  isSlow: true,
};
const OPUS: Drive = {
  position: 'position',
  moves: upStopDown('moveup', 'movedown'),
  steps: [STEP_UP, STEP_DOWN],
  slats: [stepButton('btn_lamellaup', 'lamellaUp'), stepButton('btn_lamelladown', 'lamellaDown')],
  tilt: 'lamella',
};

const drives = spread<Drive>({
  eltako_pl_blind: { ...ELTAKO, position: 'position' },
  opus_bridge_blind: OPUS,
  becker_motor: { position: 'position', moves: UP_STOP_DOWN, folder: 'blind' },
});

export const driveOf = ({ data = '' }: DeviceInfo): Drive & { folder: Folder } => ({
  folder: shade,
  ...(drives.get(data) ?? ELTAKO),
});
