/** The card for what a device is to do. */
import { devicemanager } from '../../../../modules/gateway/devicemanager';
import { sameContent } from '../../../core/format';
import type { DeviceRecord } from '../../../core/records';
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { type Card, type CardKind, colourSample, link } from '../../editor/card';
import { deviceText } from '../../editor/devices';
import { askCommand } from '../../editor/events';
import { devicesFor } from '../../model/elements';
import { getActionFromValue, offersOf } from '../../model/offers';
import { isDisconnected } from '../../model/references';
import { getDeviceFromData, newAction, readAction, writeAction } from '../../model/rule-commands';
import type { RuleAction } from '../../model/rules';
import { MRulesSensorTexts } from '../../model/texts';
import { isColour } from '../../model/values';
import type { RulesHome } from '../home';
import { changeDevice, chooseDevices, isKnownThere, warnOfCloud, warnOfLost } from './choice';
import { newSound } from './sound';

async function commandOf(device: DeviceRecord, home: RulesHome): Promise<RuleAction | null> {
  if (!(await isKnownThere(device))) return null;
  warnOfCloud(device, home);
  // In the alarm, speakers are there to be heard.
  if (home.editor === 'alarm' && devicemanager.kindOf(device.info).sounder === 'player') return newSound(device, home);
  return newAction(device, home.ids, home.editor);
}

export async function newCommands(home: RulesHome): Promise<RuleAction[]> {
  const chosen = await chooseDevices(devicesFor('action', home.ids, home.editor), home.noDevice);
  const actions: RuleAction[] = [];
  for (const device of chosen) {
    const action = await commandOf(device, home);
    if (action) actions.push(action);
  }
  return actions;
}

/** Each kind of command has some of these fields: what is written in their place clears the others. */
const FORM: RuleAction = { device: undefined, id: undefined, group: undefined, value: undefined, gateway: undefined };

/** Also for commands whose device this app doesn't have: they stay as they are. */
export const commandCard = (home: RulesHome): CardKind<RuleAction> => ({
  matches: ({ command }) => !!command,
  icon: 'device',
  title: 'action_devices',
  start: ({ entry: { gateway } }) => warnOfLost(isDisconnected({ gateway }, home.ids)),
  lines(entry, card) {
    const device = getDeviceFromData(entry, home.ids);
    if (!device && !entry.device) return [[text('unknown_device')]];
    const change = async (): Promise<void> => {
      const devices = devicesFor('action', home.ids, home.editor);
      const chosen = await changeDevice(devices, device, 'rules_select_actiondevice', 't_error_no_action_device');
      if (chosen) card.replace((await commandOf(chosen, home)) ?? undefined);
    };
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], commanded(home, device, card)];
  },
});

function commanded({ ids, editor }: RulesHome, device: DeviceRecord, card: Card<RuleAction>): Child[] {
  const { info } = device;
  const chosen = readAction(card.entry, device);
  const offer = chosen && getActionFromValue(device, ids.primary, chosen.value);
  const shown = offer ? MRulesSensorTexts.action(offer, chosen.ext, info) : text('unknown_action');
  const hasPriority = !!devicemanager.speechOf(info).knowsPriority;
  const change = async (): Promise<void> => {
    const offers = offersOf(device, 'action', { for: editor, gateway: ids.primary });
    if (!offers.length) return;
    const choosing = { offers, info, texts: MRulesSensorTexts, hasPriority };
    const picked = await askCommand(chosen ?? { value: '' }, choosing);
    // Reading may round: what was left alone stays as it is stored.
    const written = picked && !sameContent(picked, chosen) && writeAction(device, picked, ids);
    if (written) card.change({ ...FORM, ...written });
  };
  return [
    link(shown, change),
    hasPriority && chosen?.priority && `(${text('priority')})`,
    isColour(chosen?.value) && colourSample(chosen?.ext),
  ];
}
