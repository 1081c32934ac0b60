/** What devices can do, but no editor offers; and where tasks, rules and the alarm differ in it. */
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import type { DeviceInfo } from '../../core/records';

export type Editor = 'task' | 'rule' | 'alarm';

/** Programming commands, and states that only the device's own rows read. */
const ALWAYS = new Set(
  (
    'sync setRV setRunTime rt rv setInterPos delInterPos setTiltPos delTiltPos comm reserved refresh setWakeup ' +
    'wakeup_cycle vacation maxIllu minIllu avgIllu weatherSunDOF weatherWindTOR weatherRainCOF weatherWindDR ' +
    'led1Level led2Level led1Color led2Color led1dimUp led2dimUp led1dimDown led2dimDown'
  ).split(' '),
);
/** A blind that goes as long as a key is held would have to be stopped again. */
const HELD = new Set(['3sUp', '3sDown']);

type Test = (info: DeviceInfo, descriptor: Descriptor) => boolean;
/** The first row whose device and name fit decides, also when it lets the name pass. */
interface Row {
  of: (info: DeviceInfo) => boolean;
  /** Names separated by blanks, or a test. */
  names: string | Test;
  offeredTo?: (info: DeviceInfo) => boolean;
  in?: readonly Editor[];
}

const cloud =
  (module: string) =>
  (info: DeviceInfo): boolean =>
    info.module === module;
const ofType =
  (type: string, ...kinds: string[]) =>
  (info: DeviceInfo): boolean =>
    info.type === type && (!kinds.length || kinds.includes(String(info.data)));
const homematic = cloud('homematic');
const doorbird = cloud('doorbird');

const ROWS: Row[] = [
  { of: ofType('IN'), names: (_info, { name }) => name === 'save position' || name.indexOf('(service)') > 0 },
  { of: (info) => info.type === 'NY' && !info._pre, names: 'pos' },
  { of: homematic, names: 'eco vacation auto', offeredTo: ({ type }) => type !== 'home' },
  { of: homematic, names: 'party' },
  { of: homematic, names: 'up down', offeredTo: ({ type }) => type !== 'dimmer' && type !== 'heater' },
  { of: ({ data }) => data === 'ip_bsl', names: 'btn1pressShort btn2pressShort btn1pressLong btn2pressLong' },
  {
    of: ({ data, _hasOperationMode }) => (data === 'eltako_fhk' || data === 'eltako_fhk_old') && !_hasOperationMode,
    names: 'operation_mode',
    in: ['task'],
  },
  { of: doorbird, names: 'view_live view_image view_scheme', in: ['rule'] },
  {
    of: doorbird,
    names: (_info, { ref }) => ref.value !== 'light_on' && ref.value !== 'open_relay',
    in: ['task', 'alarm'],
  },
  // A sound is an action of its own.
  { of: ({ mod }) => mod === 'sonos', names: 'alarm', in: ['rule'] },
  { of: ofType('ER', 'shutter', 'awning'), names: 'pulseUp pulseDown closeAS moveAS', in: ['task', 'rule'] },
];

/** Whether this device may offer it. */
export function isOfferedBy(info: DeviceInfo, descriptor: Descriptor, editor: Editor): boolean {
  const name = descriptor.ref.value;
  const row = ROWS.find(
    ({ of, names, in: editors }) =>
      (!editors || editors.includes(editor)) &&
      of(info) &&
      (typeof names === 'string' ? names.split(' ').includes(name) : names(info, descriptor)),
  );
  return !row || !!row.offeredTo?.(info);
}

/** Whether any device may offer it. */
export const isNeverOffered = ({ ref: { value } }: Descriptor, editor: Editor): boolean =>
  ALWAYS.has(value) || (editor !== 'alarm' && HELD.has(value));

export const filterEvents = <D extends Descriptor>(list: readonly D[], info: DeviceInfo, editor: Editor): D[] =>
  list.filter((descriptor) => !isNeverOffered(descriptor, editor) && isOfferedBy(info, descriptor, editor));
