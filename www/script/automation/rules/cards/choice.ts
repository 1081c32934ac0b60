/** Devices for the cards: which can be chosen, and the entry with which each of them begins. */
import { devicemanager } from '../../../../modules/gateway/devicemanager';
import { codesOf } from '../../../../modules/gateway/systems/code';
import type { DeviceRecord } from '../../../core/records';
import { MCodeUxaDevHandler } from '../../../services/small';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askDevice, askDevices } from '../../editor/devices';
import type { Entry } from '../../editor/entries';
import { devicesFor, getAudioDevices } from '../../model/elements';
import type { Use } from '../../model/offers';
import { kindOf } from '../../model/references';
import { addGatewayId, getDefaultCommandData } from '../../model/rule-commands';
import { getDefaultConditionData, getDefaultTriggerData } from '../../model/rule-triggers';
import { MRulesSkeletons, type RuleAction } from '../../model/rules';
import type { RulesHome } from '../home';

/** Playing a sound is an element of its own. */
type ElementType = Use | 'audio';

/** Nothing, and a notice, where there are none to choose from. */
function offered(type: ElementType, { ids, editor }: RulesHome, missing: TextKey): DeviceRecord[] | null {
  const devices = type === 'audio' ? getAudioDevices(ids) : devicesFor(type, ids, editor);
  if (devices.length) return devices;
  MNoty.warning(text(missing));
  return null;
}

/** New entries, for the devices that the user chooses. */
export async function showDeviceSelection(type: ElementType, home: RulesHome): Promise<Entry[]> {
  const missing = type === 'trigger' ? 't_info_no_supported_device_trigger' : home.noDevice;
  const devices = offered(type, home, missing);
  const chosen = devices && (await askDevices(devices, { label: text('available_devices') }));
  const entries: Entry[] = [];
  for (const device of chosen ?? []) {
    const entry = await getDataByType(type, device, home);
    if (entry) entries.push(entry);
  }
  return entries;
}

const devicePicker =
  (title: TextKey, missing: TextKey) =>
  async (type: ElementType, home: RulesHome, current?: DeviceRecord): Promise<DeviceRecord | undefined> => {
    const devices = offered(type, home, missing);
    return devices ? askDevice(devices, { title: text(title), current }) : undefined;
  };
/** Another device for an entry. */
export const MRulesTriggerDevicePickerView = devicePicker(
  'rules_select_triggerdevicedevice',
  't_error_no_trigger_device',
);
export const MRulesActionDevicePickerView = devicePicker('rules_select_actiondevice', 't_error_no_action_device');

const newSound = (device: DeviceRecord, { ids }: RulesHome): RuleAction =>
  addGatewayId(MRulesSkeletons.actions.audio(device.info.id, 'alert1.mp3', 30, 10).data, device, ids);

const DEFAULTS: Record<ElementType, (device: DeviceRecord, home: RulesHome) => Entry | null> = {
  trigger: (device, { ids }) => getDefaultTriggerData(device, ids),
  condition: (device, { ids }) => getDefaultConditionData(device, ids),
  action(device, home) {
    // In the alarm, speakers are there to be heard.
    const isHeard = home.editor === 'alarm' && devicemanager.kindOf(device.info).sounder === 'player';
    return isHeard ? newSound(device, home) : getDefaultCommandData(device, home.ids, home.editor);
  },
  audio: newSound,
};

/** The entry with which a device begins; nothing when the primary can't use it. */
export async function getDataByType(
  type: ElementType,
  device: DeviceRecord,
  home: RulesHome,
): Promise<Entry | undefined> {
  if (!(await isKnownThere(device))) return undefined;
  warnOfCloud(device, home);
  return DEFAULTS[type](device, home) ?? undefined;
}

/**
 * Whether the primary can use the device. It gets a remote control's codes only now, when something refers to them; the
 * user is told why it can't have them.
 */
async function isKnownThere(device: DeviceRecord): Promise<boolean> {
  const { info } = device;
  if (kindOf(info) !== 'code') return true;
  const hasCodes = codesOf(info).length > 0;
  if (hasCodes && (await new MCodeUxaDevHandler().refer(device)) && info.id) return true;
  MNoty.warning(text(hasCodes ? 't_error_back_ir' : 't_info_no_supported_code'));
  return false;
}

/** Without access to the cloud the gateway can't reach such a device. */
function warnOfCloud({ info }: DeviceRecord, { primary }: RulesHome): void {
  const isReached = primary.info._cloudAccessActive && primary.info._token;
  if (kindOf(info) === 'cloud' && !isReached) MNoty.warning(text('cloud_access_missing'));
}

/** The gateway of an entry's device may have been taken from the primary. */
export const warnOfLost = (isLost: boolean): void => {
  if (isLost) MNoty.info(text('t_task_extender_connection_needed'), 12_000);
};
