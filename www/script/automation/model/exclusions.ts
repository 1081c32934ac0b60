/** What devices can do, but no editor offers; and where tasks, rules and the alarm differ in it. */
import type { CommandStatusMap, Descriptor } from '../../../modules/gateway/kit/kinds';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';

export type Editor = 'task' | 'rule' | 'alarm';

/** Programming commands, and states that only the device's own rows read. */
const NEVER = new Set(
  (
    'sync setRV setRunTime rt rv setInterPos delInterPos setTiltPos delTiltPos comm reserved refresh setWakeup ' +
    'wakeup_cycle vacation maxIllu minIllu avgIllu weatherSunDOF weatherWindTOR weatherRainCOF weatherWindDR ' +
    'led1Level led2Level led1Color led2Color led1dimUp led2dimUp led1dimDown led2dimDown'
  ).split(' '),
);
/** What is offered of an outside cloud's commands, by its module. For families, their tables of kinds say it. */
const CLOUDS: Record<string, (info: DeviceInfo, command: string, editor: Editor) => boolean> = {
  homematic({ type = '' }, command) {
    if (['eco', 'vacation', 'auto'].includes(command)) return type !== 'home';
    if (['up', 'down'].includes(command)) return type !== 'dimmer' && type !== 'heater';
    return command !== 'party';
  },
  doorbird: (_info, command, editor) =>
    editor === 'rule'
      ? !['view_live', 'view_image', 'view_scheme'].includes(command)
      : ['light_on', 'open_relay'].includes(command),
};

export const isOfferedByCloud = (info: DeviceInfo, { ref }: Descriptor, editor: Editor): boolean =>
  own(CLOUDS, info.module ?? '')?.(info, ref.value, editor) ?? true;

export const isNeverOffered = ({ ref }: Descriptor): boolean => NEVER.has(ref.value);

/** What this editor offers of the events, states or commands in a device's table. */
export const filterEvents = (
  editor: Editor,
  { onlyForAlarm = [] }: CommandStatusMap,
  list: readonly Descriptor[] = [],
) => list.filter((one) => !isNeverOffered(one) && (editor === 'alarm' || !onlyForAlarm.includes(one.ref.value)));
