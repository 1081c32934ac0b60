/** The devices that a heating schedule sets. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { SystemData } from '../../../modules/systemdata';
import { isBehind } from '../../../modules/systemdata/identity';
import { type DeviceRecord, type GatewayRecord, isBehindCloud, isHomematic } from '../../core/records';
import { View } from '../../core/view';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MStateControl } from '../../devices/state-control';
import { GatewayIds } from '../../services/gateway-ids';
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { deviceText, MDevicePickerView } from '../editor/devices';
import { type DeviceReference, deviceOf, isMeant, kindOf, referenceTo } from '../model/references';

/** The gateway that keeps a schedule runs it with its own devices. */
const idsOf = (gateway: GatewayRecord): GatewayIds => new GatewayIds(gateway, []);

/**
 * A device behind the cloud is judged by its own record, without a look at the gateway; anything
 * else has to be behind the given gateway.
 */
export const heatersFor = (gateway: GatewayRecord): DeviceRecord[] =>
  SystemData.getDevices(MDeviceGroupFactory.getHeatingActuators).filter((device) => {
    const { info } = device;
    // This returns before the gateway is compared, so the same cloud device is offered for
    // whichever gateway is passed in. A Homematic device without commands is left out.
    if (isBehindCloud(info)) return isHomematic(info) && !!info.commands;
    // For a kind other than 'lan' being behind the gateway is enough; followsSchedules is looked
    // up for LAN devices alone.
    return isBehind(device, gateway) && (kindOf(info) !== 'lan' || devicemanager.kindOf(info).followsSchedules);
  });

/** In words; a device that this app doesn't have counts as well. */
export const heatedBy = (references: readonly DeviceReference[], gateway: GatewayRecord): string =>
  references.map((reference) => deviceText(deviceOf(reference, idsOf(gateway)))).join(', ');

/** Stands for a device that was deleted, or isn't offered here. Real ones have an index above 0. */
const strangerAt = (place: number): number => -1 - place;

/** What can be ticked: also what the schedule names and nobody offers, so that it can be taken out. */
export function choicesFor(
  before: readonly DeviceReference[],
  offered: readonly DeviceRecord[],
  gateway: GatewayRecord,
) {
  const ids = idsOf(gateway);
  // `place` is the position in `before`, not a running number of strangers, because chooseHeaters
  // finds the reference again by it. If the third of three references is the one not offered, its
  // index is -1 - 2 = -3.
  const strangers = before.flatMap((reference, place): DeviceRecord[] => {
    if (offered.some((device) => isMeant(reference, device, ids))) return [];
    return [{ index: strangerAt(place), name: deviceText(deviceOf(reference, ids)), info: { sys: '' } }];
  });
  // Goes through the offered devices, so two references that mean the same device tick it once.
  const known = offered.filter((device) => before.some((reference) => isMeant(reference, device, ids)));
  // Strangers start out ticked, so applying without a change keeps them in the schedule.
  return { devices: [...offered, ...strangers], ticked: [...known, ...strangers].map(({ index }) => index) };
}

/**
 * Turns the ticks back into references. `before` must be the same list that choicesFor got, since
 * a negative index is a place in it. With A (offered, index 5) and B (a stranger, index -2)
 * before, ticking 5 and a new device 9 gives A and a reference to 9; B goes, as -2 is no longer
 * chosen.
 */
export function chooseHeaters(
  before: readonly DeviceReference[],
  chosen: readonly DeviceRecord[],
  gateway: GatewayRecord,
): DeviceReference[] {
  const ids = idsOf(gateway);
  // Strangers have no real record to build a reference from, so they take part in the next step
  // through their index alone.
  const devices = chosen.filter(({ index }) => index > 0);
  // What stays ticked keeps its existing reference object and its order, rather than being built
  // anew.
  const kept = before.filter(
    (reference, place) =>
      chosen.some(({ index }) => index === strangerAt(place)) ||
      devices.some((device) => isMeant(reference, device, ids)),
  );
  const isNew = (device: DeviceRecord): boolean => !before.some((reference) => isMeant(reference, device, ids));
  const added = devices.filter(isNew).map((device) => referenceTo(device, ids));
  // New devices follow the kept ones; one for which referenceTo gives null is left out.
  return [...kept, ...added.filter((reference) => reference !== null)];
}

/**
 * The ticks stay in the picker until apply(); leaving the page another way doesn't touch the
 * schedule.
 */
export class MHeatingSelectDevicesView extends View {
  private readonly picker: MDevicePickerView<DeviceRecord>;

  constructor(
    offered: readonly DeviceRecord[],
    private readonly schedule: { devices: DeviceReference[] },
    private readonly gateway: GatewayRecord,
    private readonly changed: () => void,
  ) {
    super();
    const { devices, ticked } = choicesFor(schedule.devices, offered, gateway);
    this.picker = new MDevicePickerView(devices, ticked);
  }

  render(container: HTMLElement): void {
    const place = el('div', { class: 'heater-selection' });
    container.append(place);
    this.show(this.picker, place);
    new MFormBuilder().addButton('apply', text('apply'), 'blue', () => this.apply()).appendTo(place);
    warnOfOwnSchedules();
  }

  private apply(): void {
    const { schedule, picker, gateway } = this;
    // Sets a new list in the schedule that the caller passed in. This has to come before
    // changed(), whose listener reads the devices from that schedule.
    schedule.devices = chooseHeaters(schedule.devices, picker.getData(), gateway);
    this.changed();
    MPageHandler.back();
  }
}

/** In automatic mode Homematic heaters follow a schedule of their own. */
function warnOfOwnSchedules(): void {
  // Looks at the heaters of the whole system, not just those offered for this gateway or ticked.
  const heaters = SystemData.getDevices(MDeviceGroupFactory.getHeatingActuators).filter(({ info }) =>
    isHomematic(info),
  );
  // The first one in automatic mode stands for the rest, so there is one message however many
  // there are.
  const device = heaters.find((heater) => new MStateControl(heater).get('mode') === 'auto');
  if (!device) return;
  const body = join(text('heating_schedule_set_devices_manu', deviceText(device)), '.');
  new MConfirmDlg({ body, noCancel: true }).show();
}
