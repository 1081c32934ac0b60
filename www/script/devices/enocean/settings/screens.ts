/** The settings of EnOcean devices, but for those that have to be taught out or keep settings of another sort. */
import { devicemanager } from '../../../../modules/gateway';
import type { CommandStatusMap } from '../../../../modules/gateway/kit/kinds';
import type { DeviceInfo } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import type { Choice } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import { isBlind } from '../../kit/looks';
import { buttonRow, numberRow, type SettingsForm, type SettingsRow, selectRow } from '../../kit/settings';
import { MSimpleSettingsView } from '../../settings/simple';
import { clearing } from './clearing';
import { createDevInfos } from './infos';
import { KeepingSettingsView, keptRow } from './keeping';
import { MEltakoLamellaPositionSettingsView } from './lamella';
import { deleteLinksOf } from './links';
import { MEltakoBlindSetRunTimeView } from './runtime';
import { deleteSendersOf } from './senders';

/**
 * Supplies the lists of rows from which the settings views of these devices are built. What a view
 * brings of its own goes through withInfos, which puts it below the room and appends the learn
 * button, the clearing row and the two clean-ups. Buttons act by a request or open a page, whereas
 * ramp time and wake-up cycle are described in a kept field that keptRow turns into a row. The
 * lists are built while a view is constructed, from the info its device has then.
 */
const LEARNING = ['eltako_tf_blind', 'eltako_tf_switch', 'eltako_tf_dimmer'];
const LEARN_MODE_GATEWAYS = ['k3plus', 'k3e', 'k3e_mini'];

/** Lets a device that is mounted out of reach learn another remote control. */
async function activateLearnMode({ uxa, info }: SettingsForm): Promise<void> {
  // Without a gateway to ask, a press ends here and shows no notice.
  if (!uxa) return;
  const command = { id: info.sid, data: { cmd: 'teachInActivate' } };
  const [error] = await busy(null, () => ask(uxa, 'SendGenericCmd', command, { method: 'POST' }));
  // Success means only that the request came back without an error, not that a remote control has
  // been learnt.
  if (error) MNoty.error(text('request_error'));
  else MNoty.success(text('activate_learn_mode_success'));
}
const learnMode = buttonRow({
  // A missing gateway leaves the type empty, and missing data becomes '', which is not in
  // LEARNING, so neither case passes. An eltako_tf_dimmer on a k3e passes, an eltako_blind there
  // does not.
  when(info, { gateway }) {
    const type = gateway && MGateway.getGatewayType(gateway);
    return LEARNING.includes(info.data ?? '') && !!type && LEARN_MODE_GATEWAYS.includes(type);
  },
  id: 'learn-mode-btn',
  label: 'activate_learn_mode',
  run: (form) => void activateLearnMode(form),
});

/** What only these devices have stands above the button for links, which all have in common. */
const withInfos = (info: DeviceInfo, ...own: SettingsRow[]): SettingsRow[] => [
  ...[...createDevInfos(info), ...own].map((row): SettingsRow => ({ ...row, place: 'below room' })),
  learnMode,
  clearing,
  { cleanUp: deleteLinksOf },
  { cleanUp: deleteSendersOf },
];

export class MEltakoSettingsView extends MSimpleSettingsView {
  protected override readonly rows = withInfos(this._device.info);
}

export class MEltakoBlindSettingsView extends MEltakoSettingsView {
  /**
   * Field initialisers run from the base class down, so this list replaces the one that
   * MEltakoSettingsView has just built and has to go through withInfos itself.
   */
  protected override readonly rows = withInfos(
    this._device.info,
    buttonRow({
      id: 'set-runtime-btn',
      label: 'set-runtime',
      run({ device }) {
        const view = new MEltakoBlindSetRunTimeView(device);
        openOnce({ id: 'set-runtime', view, icon: 'icons/shutter/stateless.png', title: text('runtime') });
      },
    }),
    buttonRow({
      when: isBlind,
      id: 'lamella-pos-btn',
      label: 'lamella-position',
      run({ device }) {
        const view = new MEltakoLamellaPositionSettingsView(device);
        openOnce({ id: 'lamella-pos', view, icon: 'icons/blind/stateless.png', title: text('lamella-position') });
      },
    }),
  );
}

export class MEltakoDimmerSettingsView extends KeepingSettingsView {
  /**
   * Has to stand above rows: fields are initialised in the order they are written, and rows reads
   * this one.
   */
  protected readonly kept = numberRow({
    name: 'ramp-time',
    // The limits in the label are plain text and have to be changed together with the range below.
    label: () => join(text('ramptime'), ' (0 - 255)'),
    state: 'ramp_time',
    command: 'setRampTime',
    range: [0, 255],
  });
  protected override readonly rows = withInfos(this._device.info, keptRow(this.kept));
}

/** The gateway module knows how long a valve may sleep. */
function wakeUpTimes(info: DeviceInfo): Choice[] {
  const { status }: CommandStatusMap = devicemanager.getSystem(info)?.DM.getCommandStatusMap(info) ?? {};
  // The name is spelt with a space here, unlike the state wakeup_cycle. Where the system, its
  // status list or this entry is missing, the choice is empty instead of failing.
  const options = status?.find(({ name }) => name === 'wakeup cycle')?.ref.options ?? [];
  return options.map((option) => ({ value: option, text: option }));
}

export class MEltakoTfFksSettingsView extends KeepingSettingsView {
  protected readonly kept = selectRow({
    name: 'select-wakeup-cycle',
    label: 'wakeup_cycle',
    state: 'wakeup_cycle',
    command: 'setWakeup',
    list: wakeUpTimes,
  });
  protected override readonly rows = withInfos(this._device.info, keptRow(this.kept));
}
