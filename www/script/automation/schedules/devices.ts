/** The devices that a heating schedule sets. */
import { SystemData } from '../../../modules/systemdata';
import { isBehind } from '../../../modules/systemdata/identity';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MStateControl } from '../../devices/state-control';
import { GatewayIds } from '../../services/gateway-ids';
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { deviceText, MDevicePickerView } from '../editor/devices';
import { type DeviceReference, deviceOf, isMeant, kindOf, referenceTo } from '../model/references';

/** The gateway that keeps a schedule runs it with its own devices. */
const idsOf = (gateway: GatewayRecord): GatewayIds => new GatewayIds(gateway, []);

const LAN_HEATERS = ['alpha', 'fritz'];
const isCloud = ({ info }: DeviceRecord): boolean => info.sys === 'cloudservice';
const isHomematic = ({ info }: DeviceRecord): boolean =>
  info.type === 'HM' || (info.sys === 'cloudservice' && info.module === 'homematic');

export const heatersFor = (gateway: GatewayRecord): DeviceRecord[] =>
  SystemData.getDevices(MDeviceGroupFactory.getHeatingActuators).filter((device) => {
    const { info } = device;
    if (isCloud(device)) return isHomematic(device) && !!info.commands;
    return isBehind(device, gateway) && (kindOf(info) !== 'lan' || LAN_HEATERS.includes(String(info.mod)));
  });

/** In words; a device that this app doesn't have counts as well. */
export const heatedBy = (references: readonly DeviceReference[], gateway: GatewayRecord): string =>
  references.map((reference) => deviceText(deviceOf(reference, idsOf(gateway)))).join(', ');

/** References to devices that aren't offered here stay. */
export function chooseHeaters(
  before: readonly DeviceReference[],
  offered: readonly DeviceRecord[],
  chosen: readonly DeviceRecord[],
  gateway: GatewayRecord,
): DeviceReference[] {
  const ids = idsOf(gateway);
  const isKept = (reference: DeviceReference): boolean => {
    const device = offered.find((one) => isMeant(reference, one, ids));
    return !device || chosen.includes(device);
  };
  const isNew = (device: DeviceRecord): boolean => !before.some((reference) => isMeant(reference, device, ids));
  const added = chosen.filter(isNew).map((device) => referenceTo(device, ids));
  return [...before.filter(isKept), ...added.filter((reference) => reference !== null)];
}

export class MHeatingSelectDevicesView extends View {
  private readonly picker: MDevicePickerView<DeviceRecord>;

  constructor(
    private readonly devices: DeviceRecord[],
    private readonly schedule: { devices: DeviceReference[] },
    private readonly gateway: GatewayRecord,
    private readonly changed: () => void,
  ) {
    super();
    const ids = idsOf(gateway);
    const isChosen = (device: DeviceRecord): boolean =>
      schedule.devices.some((reference) => isMeant(reference, device, ids));
    this.picker = new MDevicePickerView(
      devices,
      devices.filter(isChosen).map(({ index }) => index),
    );
  }

  render(container: HTMLElement): void {
    const place = el('div', { class: 'heater-selection' });
    container.append(place);
    this.show(this.picker, place);
    new MFormBuilder().addButton('apply', text('apply'), 'blue', () => this.apply()).appendTo(place);
    warnOfOwnSchedules();
  }

  private apply(): void {
    const { schedule, devices, picker, gateway } = this;
    schedule.devices = chooseHeaters(schedule.devices, devices, picker.getData(), gateway);
    this.changed();
    MPageHandler.back();
  }
}

/** In automatic mode Homematic heaters follow a schedule of their own. */
function warnOfOwnSchedules(): void {
  const heaters = SystemData.getDevices(MDeviceGroupFactory.getHeatingActuators).filter(isHomematic);
  const device = heaters.find((heater) => new MStateControl(heater).get('mode') === 'auto');
  if (!device) return;
  new MConfirmDlg({ body: text('heating_schedule_set_devices_manu', deviceText(device)), noCancel: true }).show();
}
