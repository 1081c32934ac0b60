/** Cards for what devices report: triggers, and conditions. */
import type { DeviceRecord } from '../../../core/records';
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { type CardKind, link, type MBaseTaskItemView } from '../../editor/card';
import { deviceText } from '../../editor/devices';
import { askWatch } from '../../editor/events';
import {
  getDeviceFromTrigger,
  getEventFromTrigger,
  getStatusFromTrigger,
  hasLostGateway,
  readWatch,
  type Watch,
  watchable,
  writeWatch,
} from '../../model/rule-triggers';
import type { RuleEntry } from '../../model/rules';
import { MRulesSensorTexts } from '../../model/texts';
import { isSet } from '../../model/values';
import type { RulesHome } from '../home';
import { getDataByType, MRulesTriggerDevicePickerView, warnOfLost } from './choice';

type Use = 'trigger' | 'condition';

/**
 * Triggers and conditions share this card. `use` is handed on to whatever reads, offers or writes
 * the entry, so both ends of a change have to get the same one.
 */
const watchCard = (home: RulesHome, use: Use): CardKind<RuleEntry> => ({
  matches: ({ state, event }) => !!(state || event),
  icon: 'sensor',
  title: 'device_trigger',
  start: ({ entry }) => warnOfLost(hasLostGateway(entry, home.ids)),
  // Reports an entry whose watch can be read but lacks its value. When the device or the watch
  // can't be read there is no complaint, so an entry that this editor doesn't understand doesn't
  // keep the rule from being saved.
  validateData(entry) {
    const device = getDeviceFromTrigger(entry, home.ids);
    const watch = device && readWatch(entry, device, home.ids, use);
    return watch && !isWhole(watch, entry) ? [text('add_trigger')] : [];
  },
  renderBody(entry, card) {
    const device = getDeviceFromTrigger(entry, home.ids);
    // Without a device there is nothing to read a watch from, so the card ends here and offers no
    // link.
    if (!device) return [[text('unknown_device')]];
    const change = async (): Promise<void> => {
      const chosen = await MRulesTriggerDevicePickerView(use, home, device);
      // What the old device reported may mean nothing for the new one, so the entry is replaced by
      // one made for the chosen device. A dismissed picker leaves it alone.
      if (chosen) card.replace(await getDataByType(use, chosen, home));
    };
    return [[link(deviceText(device), change)], watched(home, use, device, card)];
  },
});
export const MRulesTriggerDeviceItemView = (home: RulesHome): CardKind<RuleEntry> => watchCard(home, 'trigger');
export const MRulesConditionDeviceItemView = (home: RulesHome): CardKind<RuleEntry> => watchCard(home, 'condition');

/** Without a value it would never come true; only keys have none. */
const isWhole = ({ value }: Watch, { event }: RuleEntry): boolean => event?.data.type === 'IR' || isSet(value);

/**
 * The dialog offers what this device can report for this use. Hysteresis is passed for triggers
 * alone; for conditions the key is absent, not undefined.
 */
const MRulesTriggerEventPickerView = (device: DeviceRecord, watch: Watch, use: Use, { ids }: RulesHome) =>
  askWatch(watch, use, {
    offers: watchable(device, use, ids.primary),
    info: device.info,
    texts: MRulesSensorTexts,
    ...(use === 'trigger' && { hysteresis: 1 }),
  });

/** "Temperature is greater than 21 °C". Nothing when the device doesn't report that any more. */
function watched(home: RulesHome, use: Use, device: DeviceRecord, card: MBaseTaskItemView<RuleEntry>): Child[] {
  const { ids } = home;
  const { entry } = card;
  const { info } = device;
  const watch = readWatch(entry, device, ids, use);
  // Triggers look their offer up among events, conditions among states. Both the offer and the
  // watch are needed below: one names the channel, the other holds operator and value.
  const offer = (use === 'trigger' ? getEventFromTrigger : getStatusFromTrigger)(entry, device, ids);
  if (!watch || !offer) return [];
  const change = async (): Promise<void> => {
    const picked = await MRulesTriggerEventPickerView(device, watch, use, home);
    // The old entry goes in with the picked watch, and a null result is handed to the card as
    // undefined.
    if (picked) card.change(writeWatch(device, picked, ids, entry, use) ?? undefined);
  };
  const { value, operator } = watch;
  const channel = link(MRulesSensorTexts.channel(offer, true, info), change);
  // A key is pressed or not, so the sentence ends after its name, with neither operator nor value
  // to show.
  if (entry.event?.data.type === 'IR') return [channel, text('is_executed')];
  // Equality is passed as null, so the connector gets an operator only for other comparisons such
  // as ">=".
  const connector = MRulesSensorTexts.connector(value, operator === '=' ? null : operator, use === 'trigger');
  // Without a value the link gets `false` in place of a text, yet it stays there to open the
  // dialog. Both links lead to the same dialog, since channel and value are chosen together.
  return [channel, connector, link(value !== undefined && MRulesSensorTexts.event(offer, value, info), change)];
}
