/**
 * What EnOcean devices have in their settings. Their screen is the one that all devices share; these rows know
 * themselves to whom they belong.
 */
import { devicemanager } from '../../../../modules/gateway';
import type { CommandStatusMap } from '../../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../../modules/systemdata';
import { type DeviceInfo, isKnown, type StateValue } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { type Child, el } from '../../../ui/dom';
import type { Choice } from '../../../ui/forms';
import { iconButton } from '../../../ui/header';
import { join, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import {
  addSettings,
  buttonRow,
  infoRow,
  numberRow,
  type SettingsForm,
  type SettingsRow,
  selectRow,
} from '../../kit/settings';
import { showHelp } from '../help';
import { isBlind } from '../shades';
import { clearing } from './clearing';
import { deleteLinksOf } from './links';
import { onForTime } from './on-time';
import { deleteSendersOf } from './senders';

/**
 * Importing this module runs addSettings once, which hands the shared settings screen its EnOcean
 * rows. Each row's `when` gets the device's info and the form and decides whether the row applies,
 * so the small tests by kind and by vendor are combined there. Some rows show a state or a fact,
 * some send a command, some open a dialog that is loaded on demand. The last two draw nothing and
 * bring just a `cleanUp` for links and senders.
 */
type When = NonNullable<SettingsRow['when']>;

/**
 * Compares whole words, so `eltako_fhk` doesn't cover `eltako_fhk_old` and both have to be listed.
 * A device without `data` counts as '' and matches no list here.
 */
const among =
  (kinds: string): When =>
  ({ type, data = '' }) =>
    type === 'ENOCEAN' && kinds.split(' ').includes(data);
/**
 * Vendors are compared in lower case, so the names passed in must be lower case too. A missing
 * vendor becomes the text "undefined" and matches none.
 */
const soldBy = ({ type, vendor }: DeviceInfo, ...vendors: string[]): boolean =>
  type === 'ENOCEAN' && vendors.includes(String(vendor).toLowerCase());
/** Their devices tell how well they are heard. */
const isEltako: When = (info) => soldBy(info, 'eltako', 'elero');

/**
 * Says nothing about the maker: the `a5-…` kinds name none, which is why the battery row asks
 * isEltako as well.
 */
const runsOnBattery = among(
  'eltako_motion eltako_motion2 eltako_tf_contact a5-14-01 a5-14-0a a5-14-09 eltako_fb55b_v2',
);
const heats = among(
  'eltako_fhk eltako_fhk_old eltako_futh eltako_futh_old eltako_buth eltako_buth_old eltako_ftaf eltako_pl_samtemp',
);
const isShade = among('eltako_blind eltako_tf_blind eltako_pl_blind');
const learns = among('eltako_tf_blind eltako_tf_switch eltako_tf_dimmer');
/**
 * Compared with what MGateway.getGatewayType returns for the form's gateway. The learn mode button
 * is hidden with any other type.
 */
const LEARN_MODE_GATEWAYS = ['k3plus', 'k3e', 'k3e_mini'];

/**
 * Puts the unit behind the value, or behind a question mark while the value is unknown: told('%')
 * makes "80%" of 80 and "?%" of an unknown one.
 */
const told =
  (unit: string) =>
  (value: StateValue): string =>
    `${isKnown(value) ? value : '?'}${unit}`;

/**
 * Handed to the row as a function, so that each call builds an element and a help button of its
 * own; one DOM node can't stand in two places.
 */
const withHelp = (): Child => {
  const help = iconButton('icons/help.png', MUI.text('help'), () => void showHelp('radio_level'));
  return el('span', { class: 'with-help' }, text('radio_level'), help);
};

const MODES = ['on', 'off', 'eco2k', 'eco4k'] as const;
/**
 * A function, so that the texts are looked up when the list is asked for and not while the module
 * loads.
 */
const modeChoices = (): Choice[] => MODES.map((mode) => ({ value: mode, text: text(mode) }));

/** The gateway module knows how long this kind may sleep. */
function wakeUpTimes(info: DeviceInfo): Choice[] {
  // Each step may come to nothing: no system for the device, no status list, or no entry called
  // 'wakeup cycle'. All of these end in an empty list of choices instead of an exception.
  const { status }: CommandStatusMap = devicemanager.getSystem(info)?.DM.getCommandStatusMap(info) ?? {};
  const options = status?.find(({ name }) => name === 'wakeup cycle')?.ref.options ?? [];
  return options.map((option) => ({ value: option, text: option }));
}

/** Lets a device that is mounted out of reach learn another remote control. */
async function activateLearnMode({ uxa, info }: SettingsForm): Promise<void> {
  // Without a gateway connection in the form nothing is sent and no message appears.
  if (!uxa) return;
  const command = { id: info.sid, data: { cmd: 'teachInActivate' } };
  // The result is a tuple with the error first. busy wraps the request, and the message waits for
  // the answer.
  const [error] = await busy(null, () => ask(uxa, 'SendGenericCmd', command, { method: 'POST' }));
  if (error) MNoty.error(text('request_error'));
  else MNoty.success(text('activate_learn_mode_success'));
}

async function openRunTime({ device, scope }: SettingsForm): Promise<void> {
  // The dialog's code is loaded on the first click. The settings may be closed meanwhile, so the
  // scope is checked before anything is opened.
  const { MEltakoBlindSetRunTimeView } = await import('./runtime');
  if (scope.ended) return;
  const view = new MEltakoBlindSetRunTimeView(device);
  openOnce({ id: 'set-runtime', view, icon: 'icons/shutter/stateless.png', title: text('runtime') });
}
async function openLamellaTimes({ device, scope }: SettingsForm): Promise<void> {
  // Loaded on demand as for the run time, with the same check of the scope after the wait.
  const { MEltakoLamellaPositionSettingsView } = await import('./lamella');
  if (scope.ended) return;
  const view = new MEltakoLamellaPositionSettingsView(device);
  openOnce({ id: 'lamella-pos', view, icon: 'icons/blind/stateless.png', title: text('lamella-position') });
}

addSettings(
  infoRow({ when: isEltako, label: withHelp, of: 'rssiPercentage', write: told('%') }),
  infoRow({
    // `when` takes one function, so tests are joined by hand, and both arguments are passed on
    // because a test may need the form.
    when: (info, form) => isEltako(info, form) && runsOnBattery(info, form),
    label: 'battery',
    of: 'voltage',
    write: told(' V'),
  }),
  infoRow({ when: isEltako, label: 'address', of: ({ info }) => info.address }),
  infoRow({
    when: (info, form) => isEltako(info, form) && !!info.deviceText,
    label: 'devicetype',
    of: ({ info }) => String(info.deviceText),
  }),
  infoRow({
    // The name helps to tell gateways apart, so with a single 'uxa' gateway the row stays away.
    when: (info, form) =>
      isEltako(info, form) && SystemData.getGateways((record) => record.info.sys === 'uxa').length > 1,
    label: 'gateway_name',
    of: ({ gateway }) => gateway?.name,
  }),
  // Channels have one id in common.
  infoRow({
    when: (info) => soldBy(info, 'opus'),
    label: 'devinfo',
    // Cuts the channel off: "0A1B2C3D:1" is shown as "0A1B2C3D". Without an address nothing
    // follows the colon.
    of: ({ info }) => join(text('enocean_id'), `: ${info.address?.split(':')[0] ?? ''}`),
  }),
  selectRow({
    when: (info, form) => isEltako(info, form) && !!info._hasOperationMode,
    name: 'operation-mode-select',
    label: 'operation_mode',
    state: 'operation_mode',
    command: 'operation_mode',
    list: modeChoices,
    // The chosen value is itself a text key, so 'eco2k' is translated before it replaces %s in the
    // message.
    success: (mode) => text('t_set_operation_mode', { '%s': text(String(mode.value)) }),
  }),
  buttonRow({
    when: (info, form) => isEltako(info, form) && heats(info, form),
    id: 'info',
    label: 'info',
    look: 'small',
    run: () => void showHelp('eltako_fhk'),
  }),
  buttonRow({ when: isShade, id: 'set-runtime-btn', label: 'set-runtime', run: (form) => void openRunTime(form) }),
  buttonRow({
    // isShade goes by the kind and isBlind narrows it further; the run time button above needs
    // isShade alone.
    when: (info, form) => isShade(info, form) && isBlind(info),
    id: 'lamella-pos-btn',
    label: 'lamella-position',
    run: (form) => void openLamellaTimes(form),
  }),
  numberRow({
    when: among('eltako_tf_dimmer'),
    name: 'ramp-time',
    label: () => join(text('ramptime'), ' (0 - 255)'),
    state: 'ramp_time',
    command: 'setRampTime',
    range: [0, 255],
  }),
  selectRow({
    when: among('a5-20-04'),
    name: 'select-wakeup-cycle',
    label: 'wakeup_cycle',
    state: 'wakeup_cycle',
    command: 'setWakeup',
    list: wakeUpTimes,
  }),
  buttonRow({
    when: (info, form) => {
      // The form may have no gateway. `type` is then falsy, and the button stays hidden.
      const type = form.gateway && MGateway.getGatewayType(form.gateway);
      return isEltako(info, form) && learns(info, form) && !!type && LEARN_MODE_GATEWAYS.includes(type);
    },
    id: 'learn-mode-btn',
    label: 'activate_learn_mode',
    run: (form) => void activateLearnMode(form),
  }),
  onForTime,
  clearing,
  { when: ({ type }) => type === 'ENOCEAN', cleanUp: deleteLinksOf },
  { when: ({ type }) => type === 'ENOCEAN', cleanUp: deleteSendersOf },
);
