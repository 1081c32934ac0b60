/** Makes the settings screen of each device. The screens are loaded when the first of their family opens. */
import type { DeviceRecord } from '../../core/records';
import { views } from '../../core/registry';
import { choose } from '../choice';
import type { MSimpleSettingsView } from './simple';
import { hasKind, hasTarget, PLAIN, settings } from './tables';

export const MDeviceSettingsViewFactory = {
  /** `nextChannel` is given for a device that was taught in as one of several, and leads to the next of them. */
  async getView(
    device: DeviceRecord,
    isNew = false,
    isMultiChannel = false,
    nextChannel?: () => void,
  ): Promise<MSimpleSettingsView> {
    const { info } = device;
    const { view: name, args } = choose(settings, info) ?? { view: PLAIN, args: [] };
    const Special = await views.load(name);
    const Plain = Special && args.length ? null : (Special ?? (await views.load(PLAIN)));
    const view = (
      Plain ? new Plain(device, hasTarget(info), hasKind(info), nextChannel) : new Special!(device, ...args)
    ) as MSimpleSettingsView;
    view.isNewDevice = isNew;
    view.isMultiChannelDevice = isMultiChannel;
    return view;
  },
};
