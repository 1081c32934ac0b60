/** Siegenia: window drives, fans and door locks on the Wi-Fi. */
import { alike, onOff } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

const POSITION = 'open|partly_open|closed';
/**
 * `stop` names no state after it, since the command alone doesn't tell where the drive halts.
 */
const move = 'open>state=open, stop, close>state=closed';
/** The handle of a sliding door has two more places to stop at, by number. */
const slide = `${move}, position:1-2>state=partly_open, lock>locked=true`;

const air = 'state:0-100%, power=on|off';
/**
 * The level is a percentage that lands in `state`, the name under which `air` reports it, so the
 * two ranges have to agree. "aeropac" counts steps from 0 to 7 instead and spells out its own
 * command and status.
 */
const fan = `${onOff('power')}, level:0-100%>state, mode=auto|manu>mode, enableEco>eco=true, disableEco>eco=false`;
const climate = 'humidity:0-100%, temperature:-40-65°C, eco=true|false, mode=auto|manu';
const words = { level: 'level' } as const;

/**
 * Kinds with a `level` command also get `words`; the others go without it.
 */
const system = lanSystem('siegenia', {
  axxentDK: { command: move, status: `state=${POSITION}` },
  axxentHSA: { command: slide, status: `state=${POSITION}, locked=true|false` },
  axxentHSA2: {
    command: slide,
    status: `state=${POSITION}, wing1=${POSITION}, wing2=${POSITION}, locked=true|false`,
  },
  aeropac: { command: `${onOff('power')}, level:0-7>state`, status: 'state:0-7, power=on|off', words },
  aerotube: { command: fan, status: `${air}, ${climate}`, words },
  ...alike('aerovital aeromatVT', {
    command: fan,
    status: `${air}, ${climate}, humidity2:0-100%, temperature2:-40-65°C, airquality:1-4`,
    words,
  }),
  geniusA: { command: 'open>state, close>state=closed', status: 'state=open|closed' },
  geniusB: {
    command:
      'open>state, close>state=closed, mode=day|night>mode, enableTimer:5-720s>time&timer=true, disableTimer>timer=false',
    status: 'state=open|closed, locked=true|false, mode=day|night, time:5-720s, timer=true|false',
  },
});

/**
 * These types are words other than the kinds above, so a kind added to the table changes nothing
 * here.
 */
export const Siegenia = { ...system, polled: { types: ['fan', 'window', 'door'], period: 20 } };
