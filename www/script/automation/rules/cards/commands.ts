/** The cards for what a device is to do, one for each kind of device. */
import { devicemanager } from '../../../../modules/gateway/devicemanager';
import { sameContent } from '../../../core/format';
import type { DeviceRecord } from '../../../core/records';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { type CardKind, colourSample, link, type MBaseTaskItemView } from '../../editor/card';
import { deviceText } from '../../editor/devices';
import { askCommand } from '../../editor/events';
import type { Chosen } from '../../model/command-values';
import { getActionFromValue, offersOf } from '../../model/offers';
import { isDisconnected, kindOf, type ReferenceKind } from '../../model/references';
import { getDeviceFromData, readAction, writeAction } from '../../model/rule-commands';
import type { RuleAction } from '../../model/rules';
import { MRulesSensorTexts } from '../../model/texts';
import { isColour } from '../../model/values';
import type { RulesHome } from '../home';
import { getDataByType, MRulesActionDevicePickerView, warnOfLost } from './choice';

/** Each kind of command has some of these fields: what is written in their place clears the others. */
const FORM: RuleAction = { device: undefined, id: undefined, group: undefined, value: undefined, gateway: undefined };

const deviceCard = (home: RulesHome, ...kinds: readonly ReferenceKind[]): CardKind<RuleAction> => ({
  matches(entry) {
    const device = entry.command && getDeviceFromData(entry, home.ids);
    // Where the entry says which kind of device it was, another can take its place.
    return device ? kinds.includes(kindOf(device.info)) : !!entry.device && kinds.includes('cloud');
  },
  icon: 'device',
  title: 'action_devices',
  start: ({ entry: { gateway } }) => warnOfLost(isDisconnected({ gateway }, home.ids)),
  renderBody(entry, card) {
    const device = getDeviceFromData(entry, home.ids);
    const change = async (): Promise<void> => {
      const chosen = await MRulesActionDevicePickerView('action', home, device);
      if (chosen) card.replace(await getDataByType('action', chosen, home));
    };
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], commanded(home, device, card)];
  },
});
export const MRulesActionDeviceItemView = (home: RulesHome) => deviceCard(home, 'radio');
export const MRulesActionIPItemView = (home: RulesHome) => deviceCard(home, 'lan', 'group');
export const MRulesActionIRItemView = (home: RulesHome) => deviceCard(home, 'code');
export const MRulesActionCloudItemView = (home: RulesHome) => deviceCard(home, 'cloud');
/** Whatever no other card shows, such as commands to a device that this app doesn't have, stays as it is. */
export const MRulesUnknownItemView = (home: RulesHome): CardKind<RuleAction> => ({
  ...deviceCard(home),
  matches: () => true,
  renderBody: () => [[text('unknown_device')]],
  staysInPlace: true,
});

const hasPriority = ({ info }: DeviceRecord): boolean => !!devicemanager.speechOf(info).knowsPriority;

/** Nothing opens for a device without commands. */
async function MRulesActionCommandPickerView(
  device: DeviceRecord,
  chosen: Chosen | null,
  { ids, editor }: RulesHome,
): Promise<Chosen | undefined> {
  const offers = offersOf(device, 'action', { for: editor, gateway: ids.primary });
  const choosing = { offers, info: device.info, texts: MRulesSensorTexts, hasPriority: hasPriority(device) };
  return offers.length ? askCommand(chosen ?? { value: '' }, choosing) : undefined;
}

function commanded(home: RulesHome, device: DeviceRecord, card: MBaseTaskItemView<RuleAction>): Child[] {
  const { ids } = home;
  const chosen = readAction(card.entry, device);
  const offer = chosen && getActionFromValue(device, ids.primary, chosen.value);
  const named = offer ? MRulesSensorTexts.action(offer, chosen.ext, device.info) : '';
  const shown = kindOf(device.info) === 'code' ? join(text('key'), ': ', named) : named || text('unknown_action');
  const change = async (): Promise<void> => {
    const picked = await MRulesActionCommandPickerView(device, chosen, home);
    // Reading may round: what was left alone stays as it is stored.
    const written = picked && !sameContent(picked, chosen) && writeAction(device, picked, ids);
    if (written) card.change({ ...FORM, ...written });
  };
  return [
    link(shown, change),
    hasPriority(device) && chosen?.priority && `(${text('priority')})`,
    isColour(chosen?.value) && colourSample(chosen?.ext),
  ];
}
