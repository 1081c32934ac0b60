/** The kinds of links: which devices a source can drive, and with what. */
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';
import { abilitiesOf } from '../model/offers';
import { kindOf, type ReferenceKind } from '../model/references';
import type { LinkPart, LinkValue } from './records';

/**
 * `targets` lists the devices that a source may drive. For each part, `link` is the pattern of the
 * rule, `isPart` recognises such a rule among those present, and `takes`, where given, narrows the
 * part to some of the targets.
 */
export interface LinkKind {
  targets: (source: DeviceRecord, ids: GatewayIds) => DeviceRecord[];
  parts: LinkPart[];
  /** Rules without a list of targets go as soon as they are seen. */
  dropsBare?: boolean;
}

/**
 * A device is taken if its kind is that of the row and the test agrees. With one row for each kind
 * no device is listed twice.
 */
type Test = (info: DeviceInfo, ids: GatewayIds) => boolean;
type Row = [kind: ReferenceKind, test: Test];

/** In the order of the rows. */
const devices = (rows: readonly Row[], ids: GatewayIds): DeviceRecord[] =>
  rows.flatMap(([kind, test]) => SystemData.getDevices(({ info }) => kindOf(info) === kind && test(info, ids)));

/**
 * Compares whole names: 'dimmer' in the list doesn't let 'ip_dimmer' through. A missing name
 * becomes the text 'undefined', which is in none of the lists.
 */
const isOf =
  (names: string) =>
  (name: unknown): boolean =>
    names.split(' ').includes(String(name));
const ofType =
  (type: string): Test =>
  (info) =>
    info.type === type;
/**
 * `Object()` turns missing commands into an empty object, so such a device fails the test instead
 * of raising an error.
 */
const cloudHas =
  (...names: string[]): Test =>
  ({ commands }) =>
    names.every((name) => Object.hasOwn(Object(commands), name));
/**
 * Goes by the commands that the primary gateway offers for the device. All names must be there; a
 * device without commands has an empty list and fails.
 */
const has =
  (...names: string[]): Test =>
  (info, { primary }) => {
    const known = abilitiesOf(info, primary).command?.map(({ ref }) => ref.value) ?? [];
    return names.every((name) => known.includes(name));
  };

/** One rule with a list of values. It is known by the command that it begins with. */
const byValues = (...values: LinkValue[]): LinkPart => ({
  link: { values },
  // A rule without values belongs here too. Otherwise one value with the first command is enough,
  // wherever it stands: for dimmers a rule with `toggle` and `brightness` counts, one with only
  // `toggle` doesn't. At least one value must be passed in.
  isPart: (link) => !link.values?.length || link.values.some(({ command }) => command === values[0]!.command),
});

// Dimmers and switches

/**
 * Gateways know by product which radio devices they can drive so, and which heaters below. It doesn't follow from the
 * tables of kinds: others with the same commands are not among them, and some of these take no commands at all.
 */
const isDimmer = isOf(
  'dimmer ip_dimmer ip_dimmer2 ip_dimmer3 opus_bridge_dimmer eltako_dimmer eltako_dimmer2 eltako_tf_dimmer eltako_fsud',
);
const isDimmerSystem = isOf('HM BRIX R2 ENOCEAN FS20 IT FX3 HUE OS');
const DIMMERS: Row[] = [
  ['radio', ({ data, type }) => isDimmer(data) && isDimmerSystem(type)],
  ['cloud', cloudHas('brightness')],
  ['lan', ofType('dimmer')],
  ['group', ofType('dimmer')],
];
export const dimmer: LinkKind = {
  targets: (_source, ids) => devices(DIMMERS, ids),
  parts: [
    byValues({ command: 'brightness', value: 'level' }, { command: 'toggle', value: 'state', states: ['on', 'off'] }),
  ],
};

/**
 * Radio devices must belong to the primary itself. A missing gateway gives NaN, which equals no
 * index, and `has` is asked only after that test.
 */
const TOGGLED: Row[] = [
  ['radio', (info, ids) => Number(info.gateway) === ids.primary.index && has('toggle')(info, ids)],
  ['cloud', cloudHas('toggle')],
  ['lan', ofType('switch')],
];
export const toggle: LinkKind = {
  targets: (_source, ids) => devices(TOGGLED, ids),
  parts: [byValues({ command: 'toggle', value: 'button', states: ['released'] })],
};

// Temperatures

const isValve = isOf('a5-20-01 a5-20-04');
export const temperature: LinkKind = {
  targets: (_source, ids) => devices([['radio', ({ type, data }) => type === 'ENOCEAN' && isValve(data)]], ids),
  parts: [
    byValues({ command: 'current_temperature', value: 'temperature' }, { command: 'temperature', value: 'setpoint' }),
  ],
};

const isHeater = isOf(
  'a5-20-04 ip_heater ip_wallthermo ip_wallthermo2 wallthermostat wallthermo thermocontrol thermostat eltako_ftaf ' +
    'a5-20-01 eltako_ftr78s ot_rtronic_rt_b eltako_futh eltako_futh_old eltako_buth_temp eltako_buth_humid',
);
const isHeaterSystem = isOf('HM HMFHT ENOCEAN');
const HEATERS: Row[] = [
  ['radio', ({ data, type }) => isHeater(data) && isHeaterSystem(type)],
  ['lan', ({ mod, type }) => mod === 'fritz' && type === 'heater'],
  ['group', ofType('heater')],
];
const CURRENT = 'current_temperature';

/** Some valves also want to know how warm the room is. */
export const heater = ({ info }: DeviceRecord): LinkKind => ({
  dropsBare: true,
  // The source may be a heater that is in the list as well, and it must not drive itself.
  targets: (source, ids) => devices(HEATERS, ids).filter(({ index }) => index !== source.index),
  parts: [
    {
      link: { command: 'temperature', value: info.type === 'HM' ? 'state' : 'setpoint' },
      // Takes each rule with a single command except the one for the current temperature. That
      // exception keeps the two parts from claiming the same rule.
      isPart: ({ command, values }) => !values && command !== CURRENT,
    },
    {
      link: { command: CURRENT, value: 'temperature' },
      isPart: ({ command }) => command === CURRENT,
      // Other heaters get only the first part.
      takes: ({ info: target }) => target.data === 'a5-20-01',
    },
  ],
});

// Pairs of buttons: one switches on, the other off

export interface ButtonPair {
  values: [on: string, off: string];
  states: string[];
}

const pressed = (...pairs: [on: string, off: string][]): ButtonPair[] =>
  pairs.map((values) => ({ values, states: ['pressed'] }));
/**
 * The names are built as pairs, 'buttonAO' with 'buttonAI' and so on to D. The one ending in O
 * comes first and thus switches on.
 */
const ROCKERS = ['A', 'B', 'C', 'D'].map((name): [string, string] => [`button${name}O`, `button${name}I`]);

/**
 * Products with a fixed layout are settled first; the rest go by the events that the gateway lists
 * for them. 'ip_button6' gives three pairs for short presses and then three for long ones, six in
 * all. The pattern takes a single digit at the very end.
 */
export function pairsOf({ info }: DeviceRecord, gateway: GatewayRecord): ButtonPair[] {
  const [, count] = /^ip_button(\d)$/.exec(info.data ?? '') ?? [];
  if (count) return ['Short', 'Long'].flatMap((press) => keysOf(Number(count), press));
  if (info.data === 'eltako_button2') return pressed(['buttonO', 'buttonI']);
  if (info.data === 'eltako_sec_button6')
    return pressed(['button1', 'button2'], ['button3', 'button4'], ['button5', 'button6']);
  const { ipevt, event = [] } = abilitiesOf(info, gateway);
  const buttons = (ipevt ?? event).filter(({ ref }) => ref.value.includes('button'));
  // Two buttons make a rocker, and a half one counts as whole: three or four buttons give A and B,
  // none gives no pairs. More than eight still give only the four rockers.
  return pressed(...ROCKERS.slice(0, Math.ceil(buttons.length / 2)));
}
/**
 * For 6 and 'Short' the first pair is 'btn1pressShort' and 'btn2pressShort', the last has 5 and 6.
 * With an odd count the last key stays without a pair, as a length of 2.5 is cut to 2.
 */
const keysOf = (count: number, press: string): ButtonPair[] =>
  Array.from({ length: count / 2 }, (_, pair) => ({
    values: [`btn${2 * pair + 1}press${press}`, `btn${2 * pair + 2}press${press}`],
    states: ['true'],
  }));

const SWITCHED: Row[] = [
  ['radio', has('on', 'off')],
  ['cloud', cloudHas('on', 'off')],
  ['lan', ofType('switch')],
];
export const switching = ({ values: [on, off], states }: ButtonPair): LinkKind => ({
  targets: (_source, ids) => devices(SWITCHED, ids),
  parts: [
    {
      link: {
        values: [
          { command: 'on', value: on, states },
          { command: 'off', value: off, states },
        ],
      },
      // Only the first value is looked at. Its button must be of this pair and its command `on` or
      // `off`, in whichever combination, so a rule that begins with the off button is found too.
      // Without values the answer is false.
      isPart: ({ values: [first] = [] }) =>
        !!first && [on, off].includes(first.value) && ['on', 'off'].includes(first.command),
    },
  ],
});
