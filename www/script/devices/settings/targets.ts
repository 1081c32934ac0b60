/** What the user may say that a device drives or watches, and the kinds of shade to choose from. */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import type { KeyOf } from '../../texts/keys';
import type { Choice } from '../../ui/forms';
import { text } from '../../ui/markup';
import { spread } from '../choice';
import { isMhz } from './tables';

/** Targets and the state in which their picture shows them best. */
const SHOWN: Record<string, string> = { door: 'open', window: 'tilted', contact: 'open', sliding_door: 'partly_open' };

/** A word that has no text doesn't compile, where the compiler can read it. */
type Words<W extends string> = W extends `${infer First} ${infer Rest}` ? `${KeyOf<First>} ${Words<Rest>}` : KeyOf<W>;

/** The targets by name; an entry with a text of its own is written "value:text", with its folder "value:text:folder". */
export function targets<W extends string>(words: Words<W>, shown = 'stateless'): Choice[] {
  return words.split(' ').map((word) => {
    const [value = '', key = value, folder = value] = word.split(':');
    return { value, text: text(key), icon: `icons/${folder}/${own(SHOWN, value) ?? shown}.png` };
  });
}

const CONTACTS = 'door window contact';
const SWITCHES = 'light switch';
const SHADES = 'shutter blind';
const MHZ_SHADES = 'blind shutter double_roller roller pleated honey curtain lamella_rail roman awning';

const beckerAndRoto = (info: DeviceInfo): string | undefined => {
  const { data, vendor } = info;
  if (data === 'blind' && vendor !== 'roto') return isMhz(info) ? 'roller' : 'blind shutter';
  if (data !== 'switch') return undefined;
  return own(
    {
      becker: 'switch light',
      roto: 'switch:radio_socket:roto/switch radio_receiver:radio_receiver:roto/radio_receiver',
    },
    vendor,
  );
};

const eltako = spread({
  'eltako_tf_switch eltako_switch eltako_relay eltako_fms14_v2 eltako_pl_relay eltako_fassa eltako_fsr14 eltako_fsr71':
    SWITCHES,
  'eltako_tf_blind eltako_blind': SHADES,
  'a5-14-0a a5-14-01': 'door window sliding_door',
  'a5-14-09 eltako_contact eltako_tf_contact d5-00-01 f6-10-00': 'door window',
});
const SHARED_CONTACTS = ['a5-14-0a', 'a5-14-01'];
const enOceanVendors: Record<string, (data: string, info: DeviceInfo) => string | undefined> = {
  opus: (data) => own({ opus_bridge_blind: SHADES, 'd5-00-01': 'door window' }, data),
  /** What such a sensor was taught in as may also be something that isn't opened. */
  general: (data, { _target = '' }) => {
    const choice = eltako.get(data);
    return SHARED_CONTACTS.includes(data) && !choice?.split(' ').includes(_target) ? undefined : choice;
  },
  eltako: (data) => eltako.get(data),
};
const enOcean = (info: DeviceInfo): string | undefined => own(enOceanVendors, info.vendor)?.(info.data ?? '', info);

const byKind =
  (kinds: Record<string, string>) =>
  ({ data = '' }: DeviceInfo): string | undefined =>
    own(kinds, data);

const bySystem: Record<string, (info: DeviceInfo) => string | undefined> = {
  HM: byKind({ contact: CONTACTS, ip_contact: CONTACTS, switch: SWITCHES, ip_switch: SWITCHES }),
  BK: beckerAndRoto,
  CR: byKind({ contact: CONTACTS }),
  KN: byKind({ blind: 'blind shutter' }),
  WA: byKind({ shutter: 'blind shutter' }),
  RT: (info) => (info.data === 'switch' ? SWITCHES : isMhz(info) ? MHZ_SHADES : undefined),
  ENOCEAN: enOcean,
};

const COLOUR_CONTROLS = (): Choice[] => [
  { value: 'wheel', text: text('colorwheel') },
  { value: 'slider', text: text('slider') },
];

/** Empty where the device leaves nothing to choose. */
export function targetsOf(info: DeviceInfo): Choice[] {
  const { mod, type = '', data = '' } = info;
  if (mod === 'hautau') return type === 'drive' ? targets('door window blind') : [];
  if (mod === 'eltako') return type === 'switch' ? targets('switch light', 'on') : [];
  // Only those with more than two channels mix colours.
  if (type === 'CF3' || type === 'CF4') return Number.parseInt(data, 10) > 2 ? COLOUR_CONTROLS() : [];
  const words = own(bySystem, type)?.(info);
  return words ? targets(words) : [];
}

/** Whether the user says what the device drives or watches: a lamp or a plug, a door or a window. */
export const hasTarget = (info: DeviceInfo): boolean => targetsOf(info).length > 0;

export const shadeKindsOf = ({ type }: DeviceInfo): Choice[] =>
  type === 'RT' ? [{ ...targets('blind')[0]!, value: 'jalousie' }, ...targets('shutter')] : [];
