/** Makes the settings screen of each device. The screens are loaded when the first of their family opens. */
import type { DeviceRecord } from '../../core/records';
import { views } from '../../core/registry';
import { MGateway } from '../../services/gateway';
import { choose } from '../choice';
import type { MSimpleSettingsView } from './simple';
import { GROUP, hasKind, PLAIN, settings } from './tables';
import { hasTarget } from './targets';

export const MDeviceSettingsViewFactory = {
  /** `nextChannel` is given for a device that was taught in as one of several, and leads to the next of them. */
  async getView(
    device: DeviceRecord,
    isNew = false,
    isMultiChannel = false,
    nextChannel?: () => void,
  ): Promise<MSimpleSettingsView> {
    const { info } = device;
    const name = choose(settings, info) ?? PLAIN;
    const SettingsView = (await views.load(name))!;
    // The editor of groups makes new ones too; it wants a room for those, and the gateway that keeps the groups.
    const choices =
      name === GROUP
        ? [null, MGateway.getLocalPrimary() ?? MGateway.getFirstGw()]
        : [hasTarget(info), hasKind(info), nextChannel];
    const view = new SettingsView(device, ...choices) as MSimpleSettingsView;
    view.isNewDevice = isNew;
    view.isMultiChannelDevice = isMultiChannel;
    return view;
  },
};
