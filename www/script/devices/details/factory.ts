/** Finds the detail screen of a device. Screens are loaded when the first of their family opens. */
import type { DeviceRecord } from '../../core/records';
import { views } from '../../core/registry';
import type { View } from '../../core/view';
import { choose } from '../choice';
import { details } from './tables';

const nameOf = ({ info }: DeviceRecord): string => choose(details, info) ?? '';

export const MDeviceDetailViewFactory = {
  /** Builds nothing, so rows may ask it. */
  hasView: (device: DeviceRecord): boolean => !!nameOf(device),
  async getView(device: DeviceRecord): Promise<View | null> {
    const DetailView = await views.load(nameOf(device));
    return DetailView ? new DetailView(device) : null;
  },
};
