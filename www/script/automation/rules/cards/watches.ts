/** Cards for what devices report: triggers, and conditions. */
import type { DeviceRecord } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { type Card, type CardKind, link } from '../../editor/card';
import { deviceText } from '../../editor/devices';
import { askWatch } from '../../editor/events';
import { devicesFor } from '../../model/elements';
import {
  getDeviceFromTrigger,
  getEventFromTrigger,
  hasLostGateway,
  newWatch,
  readWatch,
  type Watch,
  watchable,
  writeWatch,
} from '../../model/rule-triggers';
import type { RuleEntry } from '../../model/rules';
import { MRulesSensorTexts } from '../../model/texts';
import { isSet } from '../../model/values';
import type { RulesHome } from '../home';
import { changeDevice, chooseDevices, isKnownThere, warnOfCloud, warnOfLost } from './choice';

type Use = 'trigger' | 'condition';

const MISSING: Record<Use, TextKey> = {
  trigger: 't_info_no_supported_device_trigger',
  condition: 't_info_no_supported_device',
};

async function watchOf(device: DeviceRecord, home: RulesHome, use: Use): Promise<RuleEntry | null> {
  if (!(await isKnownThere(device))) return null;
  warnOfCloud(device, home);
  return newWatch(device, use, home.ids);
}

export async function newWatches(home: RulesHome, use: Use): Promise<RuleEntry[]> {
  const entries: RuleEntry[] = [];
  for (const device of await chooseDevices(devicesFor(use, home.ids), MISSING[use])) {
    const entry = await watchOf(device, home, use);
    if (entry) entries.push(entry);
  }
  return entries;
}

export const watchCard = (home: RulesHome, use: Use): CardKind<RuleEntry> => ({
  matches: ({ state, event }) => !!(state || event),
  icon: 'sensor',
  title: 'device_trigger',
  start: ({ entry }) => warnOfLost(hasLostGateway(entry, home.ids)),
  problems(entry) {
    const device = getDeviceFromTrigger(entry, home.ids);
    const watch = device && readWatch(entry, device, home.ids, use);
    return watch && !isWhole(watch, entry) ? [text('add_trigger')] : [];
  },
  lines(entry, card) {
    const device = getDeviceFromTrigger(entry, home.ids);
    const change = async (): Promise<void> => {
      const devices = devicesFor(use, home.ids);
      const chosen = await changeDevice(
        devices,
        device,
        'rules_select_triggerdevicedevice',
        't_error_no_trigger_device',
      );
      if (chosen) card.replace((await watchOf(chosen, home, use)) ?? undefined);
    };
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], watched(home, use, device, card)];
  },
});

/** Without a value it would never come true; only keys have none. */
const isWhole = ({ value }: Watch, { event }: RuleEntry): boolean => event?.data.type === 'IR' || isSet(value);

/** "Temperature is greater than 21 °C". Nothing when the device doesn't report that any more. */
function watched({ ids }: RulesHome, use: Use, device: DeviceRecord, card: Card<RuleEntry>): Child[] {
  const { entry } = card;
  const { info } = device;
  const watch = readWatch(entry, device, ids, use);
  const offer = getEventFromTrigger(entry, device, ids, use);
  if (!watch || !offer) return [];
  const change = async (): Promise<void> => {
    const offers = watchable(device, use, ids.primary);
    const hysteresis = use === 'trigger' ? { hysteresis: 1 } : {};
    const picked = await askWatch(watch, use, { offers, info, texts: MRulesSensorTexts, ...hysteresis });
    if (picked) card.change(writeWatch(device, picked, ids, entry, use) ?? undefined);
  };
  const { value, operator } = watch;
  const channel = link(MRulesSensorTexts.channel(offer, true, info), change);
  if (entry.event?.data.type === 'IR') return [channel, text('is_executed')];
  const connector = MRulesSensorTexts.connector(value, operator === '=' ? null : operator, use === 'trigger');
  return [channel, connector, link(value !== undefined && MRulesSensorTexts.event(offer, value, info), change)];
}
