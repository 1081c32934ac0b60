/** Hautau: window drives, fans and sensors behind a hub. */
import type { Speech } from '../../../script/core/gateway';
import type { DeviceInfo } from '../../../script/core/records';
import { isSame } from '../../systemdata/identity/same';
import type { Kind } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

const move = 'open>state=open, stop, close>state=closed';
const place = 'state=open|partly_open|closed';
/** Names of what is wrong, separated by commas. */
const error = 'error';

const drive: Kind = { command: move, status: `${place}, blocked=true|false, ${error}` };

const fan = (levels: number): Kind => ({
  command: `up>state+1, down>state-1, level:0-${levels}>state, enableKeys>keys=true, disableKeys>keys=false`,
  status: `state:0-${levels}, keys=false|true, filter:0-100%, change=true|false, runtime, ${error}`,
  words: {
    up: 'levelUp',
    down: 'levelDown',
    level: 'status_fanlevel',
    enableKeys: 'enable_keys',
    disableKeys: 'disable_keys',
    // The fan tells whether its keys work, and people read whether they are locked.
    keys: 'status_keylock',
    'keys=true': 'deactivated',
    'keys=false': 'activated',
    change: 'status_filter_change',
  },
});
const ventra302 = fan(5);

const system = lanSystem('hautau', {
  general: { command: move, status: `${place}, ${error}` },
  drive: { ...drive, words: { 'state=open': 'completely_opened', 'state=partly_open': 'partly_opened' } },
  ska20cd: drive,
  hscd: { command: move, status: `${place}, ${error}` },
  hscdi: {
    command: 'open>position=100, stop, close>position=0, lock>locked=true, unlock>locked=false',
    status: `${place}, position:0-100%!open, locked=true|false, ${error}`,
    words: {
      lock: 'parental_control_enable',
      unlock: 'parental_control_disable',
      locked: 'status_parental_control',
    },
  },
  temperature: { status: 'state:-40-65/0.1°C, humidity:0-100%, co2:0-5000ppm', words: { state: 'status_temp' } },
  /** Level 5 is the automatic. */
  fan: { ...ventra302, status: `${ventra302.status}, temperature:-40-65°C, humidity:0-100%` },
  ventra301: fan(3),
});

const VENTRA_301 = 5;

/** The fans have one type and one subtype: their model tells how many levels they have. */
export const Hautau = {
  ...system,
  polled: { types: ['temperature', 'drive', 'hscd', 'hscdi', 'fan'], period: 20 },
  speech: {
    ...system.speech,
    isMeant: (wanted, info) => isSame(wanted.id, info.id),
    isSensor: ({ type }) => type === 'temperature',
  } satisfies Speech,
  DM: {
    ...system.DM,
    getCommandStatusMap: (info: DeviceInfo) =>
      system.DM.getCommandStatusMap(info.model === VENTRA_301 ? { ...info, subtype: 'ventra301' } : info),
  },
};
