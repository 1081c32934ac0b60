/** The ventilation fan. */
import type { DeviceInfo } from '../../../script/core/records';
import { commandMapOf, type Kind } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

const air = 'humidity:0-100%, humidity2:0-100%, temperature2:-40-65°C';
const modes = 'night_in|night_out|flap_closed|frost_protection|error|auto|manu|standby';
const trouble = 'filterReplace=true|false, errorNr:0-255';

const system = lanSystem('gealan', {
  /** Above the last level comes standby, and below standby the last level. */
  fan: {
    command: 'level:0-5>state, mode=auto>mode, up>state+1, down>state-1',
    status: `state:0-5, mode=${modes}, ${air}, ${trouble}`,
    words: { up: 'levelUp', down: 'levelDown', level: 'status_fanlevel' },
  },
});

/** The same fan without a gateway: the phone speaks to it, and knows its states under other names. */
const direct: Kind = {
  command: 'setLevel:0-5>level, setAutomatic>mode=AUTOMATIC, setNextLevel>level+1, setPreviousLevel>level-1',
  status: `level:0-5, mode=${modes.replace('auto', 'automatic').replace('manu', 'manual').toUpperCase()}, humIn:0-100%, humOut:0-100%, tempOut:-40-65°C, Temp2:-40-65°C, ${trouble}`,
  words: { 'setLevel=0': 'standby' },
};

export const Gealan = {
  ...system,
  DM: {
    ...system.DM,
    getCommandStatusMap: (info: DeviceInfo) =>
      info.sys === 'gealan' ? commandMapOf(direct) : system.DM.getCommandStatusMap(info),
  },
};
