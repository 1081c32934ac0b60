/** Winkhaus: door locks. "bm" has a mode for the day, in which the door opens from outside. */
import { lanSystem } from '../kit/lan';

const door = 'state=open|closed, locked=false|true';

const system = lanSystem('winkhaus', {
  eav: { command: 'unlock>locked=false', status: door },
  bm: { command: 'unlock>locked=false, mode=day|night>mode', status: `${door}, mode=day|night` },
});

export const Winkhaus = { ...system, speech: { ...system.speech, isSlow: true } };
