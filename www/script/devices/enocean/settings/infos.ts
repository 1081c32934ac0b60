/** What the settings tell and offer first, by the maker: Eltako's and Elero's devices say how well they are heard. */
import { SystemData } from '../../../../modules/systemdata';
import { type DeviceInfo, isKnown, type StateValue } from '../../../core/records';
import { type Child, el } from '../../../ui/dom';
import type { Choice } from '../../../ui/forms';
import { iconButton } from '../../../ui/header';
import { join, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { buttonRow, infoRow, type SettingsRow, selectRow } from '../../kit/settings';
import { showHelp } from '../help';
import { onForTime } from './on-time';

/**
 * Chooses the settings rows by vendor: createDevInfos gives Opus devices a single row, Eltako and
 * Elero devices the shared list, and others an empty one. Because the vendor is settled there, the
 * rows' own `when` tests look at other things, such as the kind of device or the number of
 * gateways. The small helpers above the lists build labels, texts and choices when a row asks for
 * them.
 */
const among =
  (kinds: string) =>
  ({ data = '' }: DeviceInfo): boolean =>
    kinds.split(' ').includes(data);

/**
 * Whole names are matched, so a variant such as `eltako_motion2` needs an entry of its own.
 */
const hasBatteryState = among(
  'eltako_motion eltako_motion2 eltako_tf_contact a5-14-01 a5-14-0a a5-14-09 eltako_fb55b_v2',
);
const isEltakoHeater = among(
  'eltako_fhk eltako_fhk_old eltako_futh eltako_futh_old eltako_buth eltako_buth_old eltako_ftaf eltako_pl_samtemp',
);

/**
 * With told(' V') a value of 3 reads "3 V" and an unknown one "? V"; the blank belongs to the
 * unit.
 */
const told =
  (unit: string) =>
  (value: StateValue): string =>
    `${isKnown(value) ? value : '?'}${unit}`;

/**
 * Builds a new label with its own help button on each call, since an element can have just one
 * parent.
 */
const withHelp = (): Child => {
  const help = iconButton('icons/help.png', MUI.text('help'), () => void showHelp('radio_level'));
  return el('span', { class: 'with-help' }, text('radio_level'), help);
};

const MODES = ['on', 'off', 'eco2k', 'eco4k'] as const;
const modeChoices = (): Choice[] => MODES.map((mode) => ({ value: mode, text: text(mode) }));

const eltako: readonly SettingsRow[] = [
  infoRow({ label: withHelp, of: 'rssiPercentage', write: told('%') }),
  infoRow({ when: hasBatteryState, label: 'battery', of: 'voltage', write: told(' V') }),
  infoRow({ label: 'address', of: ({ info }) => info.address }),
  infoRow({
    when: ({ deviceText }) => !!deviceText,
    label: 'devicetype',
    of: ({ info }) => String(info.deviceText),
  }),
  infoRow({
    // Counted whenever the test runs, not at import, so gateways added later are taken into
    // account.
    when: () => SystemData.getGateways(({ info }) => info.sys === 'uxa').length > 1,
    label: 'gateway_name',
    of: ({ gateway }) => gateway?.name,
  }),
  selectRow({
    when: ({ _hasOperationMode }) => !!_hasOperationMode,
    name: 'operation-mode-select',
    label: 'operation_mode',
    state: 'operation_mode',
    command: 'operation_mode',
    list: modeChoices,
    preset: 'on',
    success: (mode) => text('t_set_operation_mode', { '%s': text(String(mode.value)) }),
  }),
  buttonRow({
    when: isEltakoHeater,
    id: 'info',
    label: 'info',
    look: 'small',
    run: () => void showHelp('eltako_fhk'),
  }),
  onForTime,
];

/** Channels have one id in common. */
const opus = infoRow({
  label: 'devinfo',
  // Drops what follows the colon in the address, so channels ":0" and ":1" of one device show the
  // same id.
  of: ({ info }) => join(text('enocean_id'), `: ${info.address?.split(':')[0] ?? ''}`),
});

export function createDevInfos({ vendor }: DeviceInfo): readonly SettingsRow[] {
  // Lower case makes "Eltako" and "ELTAKO" the same maker. A missing vendor turns into "undefined"
  // and gets the empty list.
  const maker = String(vendor).toLowerCase();
  if (maker === 'opus') return [opus];
  return ['eltako', 'elero'].includes(maker) ? eltako : [];
}
