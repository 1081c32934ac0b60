/** Hautau: window drives, fans and sensors behind a hub. */
import type { DeviceInfo } from '../../../script/core/records';
import { alike, type Kind } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

const move = 'open>state=open, stop, close>state=closed';
const place = 'state=open|partly_open|closed';
/** Names of what is wrong, separated by commas. */
const error = 'error';

const fan = (levels: number): Kind => ({
  command: `up>state+1, down>state-1, level:0-${levels}>state, enableKeys>keys=true, disableKeys>keys=false`,
  status: `state:0-${levels}, keys=false|true, filter:0-100%, change=true|false, runtime, ${error}`,
});
const ventra302 = fan(5);

const system = lanSystem('hautau', {
  general: { command: move, status: `${place}, ${error}` },
  ...alike('drive ska20cd', { command: move, status: `${place}, blocked=true|false, ${error}` }),
  hscd: { command: move, status: `${place}, ${error}` },
  hscdi: {
    command: 'open>position=100, stop, close>position=0, lock>locked=true, unlock>locked=false',
    status: `${place}, position:0-100%!open, locked=true|false, ${error}`,
  },
  temperature: { status: 'state:-40-65/0.1°C, humidity:0-100%, co2:0-5000ppm' },
  /** Level 5 is the automatic. */
  fan: { ...ventra302, status: `${ventra302.status}, temperature:-40-65°C, humidity:0-100%` },
  ventra301: fan(3),
});

const VENTRA_301 = 5;

/** The fans have one type and one subtype: their model tells how many levels they have. */
export const Hautau = {
  ...system,
  DM: {
    ...system.DM,
    getCommandStatusMap: (info: DeviceInfo) =>
      system.DM.getCommandStatusMap(info.model === VENTRA_301 ? { ...info, subtype: 'ventra301' } : info),
  },
};
