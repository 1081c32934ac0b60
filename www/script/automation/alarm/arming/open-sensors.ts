/** Windows and doors that stand open while somebody is about to arm the alarm. */
import { CommandHandler } from '../../../../modules/commandhandler';
import { SystemData } from '../../../../modules/systemdata';
import { inTime } from '../../../core/async';
import type { DeviceRecord, GatewayRecord, StateValue } from '../../../core/records';
import { isOpening, Reports } from '../../../devices/reports';
import type { AlarmMode, RulesById } from '../../../services/alarm';
import { MGateway, uxaGateways } from '../../../services/gateway';
import type { GatewayIds } from '../../../services/gateway-ids';
import { MConfirmDlg } from '../../../ui/dialogs';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { drawRow } from '../../../ui/widgets/rows';
import { deviceOf } from '../../model/references';
import { referencesIn, ruleIdOf } from '../stored';

/** A gateway that takes longer doesn't hold up who wants to leave: its last known states count. */
const PATIENCE = 4000;

/**
 * A sensor with the value that makes it count as open; tellOpen chooses between the tilted and the
 * open picture by it.
 */
export interface OpenSensor {
  device: DeviceRecord;
  state: StateValue;
}

/**
 * Finds the sensors of the mode's rules, has their gateways read anew, and only then looks at the
 * reports. The order matters: reports made before the reading would tell of windows that have been
 * closed since.
 */
export async function openSensors(mode: AlarmMode, rules: RulesById, ids: GatewayIds): Promise<OpenSensor[]> {
  const sensors = sensorsIn(mode, rules, ids);
  // Only gateways that have a sensor in these rules are asked. The number is needed because the
  // set is searched by the index of the gateway records, and a Set doesn't match '1' with 1.
  const indexes = new Set(sensors.map(({ info }) => Number(info.gateway)));
  const gateways = uxaGateways().filter(({ index }) => indexes.has(index));
  await inTime(Promise.all(gateways.map(readStates)), PATIENCE).catch(() => {});
  const reports = new Reports();
  return sensors.flatMap((device) => {
    // The first open report is enough, so a device with several of them still gets a single row.
    const open = reports.of(device).find(isOpening);
    return open ? [{ device, state: open.value }] : [];
  });
}

/**
 * Looks at both rules of the mode, as a sensor may stand in either. One that stands in both is
 * kept once, and references to devices that this phone doesn't know are dropped.
 */
function sensorsIn(mode: AlarmMode, rules: RulesById, ids: GatewayIds): DeviceRecord[] {
  const triggers = (['prealarm', 'alarm'] as const).flatMap((kind) => rules[ruleIdOf(mode, kind)]?.trigger ?? []);
  const references = triggers.flatMap(referencesIn);
  return [...new Set(references.map((reference) => deviceOf(reference, ids)))].filter((device) => device !== undefined);
}

/**
 * Resolves with whatever the callback is given and never looks at it, so a failure told that way
 * doesn't keep the other gateways from being waited for.
 */
const readStates = (record: GatewayRecord): Promise<unknown> =>
  new Promise((resolve) => CommandHandler.readGateway(MGateway.getUXA(record)!, null, resolve));

/** It only tells: with open windows the gateway itself refuses to be armed, unless it was told not to look. */
export function tellOpen(sensors: OpenSensor[]): void {
  const rows = sensors.map(({ device: { name, room, info }, state }) => {
    const [place] = SystemData.getRooms(({ index }) => index === room);
    const kind = String(info._target ?? info.data);
    // Anything but these two kinds gets the folder window, so a sensor of another kind still has a
    // picture.
    const folder = ['windows', 'door'].includes(kind) ? kind : 'window';
    // Only the word tilted gets its own picture; any other value, such as a level of 50, is shown
    // as open.
    const icon = `icons/${folder}/${state === 'tilted' ? 'tilted' : 'open'}.png`;
    return drawRow({ text: `${name} (${place?.name ?? ''})`, icon }, { class: 'list-item' });
  });
  // Nothing waits for this dialog or gets an answer from it: arming goes its own way meanwhile.
  new MConfirmDlg({
    title: text('open_windows_doors'),
    body: el('ul', { class: 'open-sensors' }, ...rows),
    noCancel: true,
  }).show();
}
