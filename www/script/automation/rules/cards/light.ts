/** The card for a gateway's own light. */
import { uxaGateways } from '../../../services/gateway';
import type { SelectEntry } from '../../../ui/dialogs';
import { text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { ActionHelper, commandRecordOf } from '../../model/rule-commands';
import { MRulesSkeletons, type RuleAction } from '../../model/rules';
import type { RulesHome } from '../home';

/**
 * Keys are the data as stored in the command, values are text keys: '0103' is shown as the text
 * for red. With their leading zeros the keys aren't integer keys, so Object.entries keeps the
 * order written here, which is the order of the choice.
 */
const COLOURS = {
  '0100': 'off',
  '0105': 'white',
  '0101': 'green',
  '0103': 'red',
  '0102': 'blue',
  '0104': 'yellow',
  '0107': 'cyan',
  '0106': 'purple',
} as const;
type Colour = keyof typeof COLOURS;
const colours = (): SelectEntry<string>[] =>
  Object.entries(COLOURS).map(([value, key]) => ({ value, text: text(key) }));

export const newLight = (): RuleAction =>
  ActionHelper.getDispatchObject(MRulesSkeletons.actions.led().data as RuleAction);

export const MRulesActionLedItemView = ({ ids }: RulesHome): CardKind<RuleAction> => ({
  // An entry without a command record yields the string UNDEFINED and doesn't match; the case of
  // the type is ignored.
  matches: (entry) => String(commandRecordOf(entry)?.type).toUpperCase() === 'RGB',
  icon: 'led',
  title: 'action_rgb',
  renderBody(entry, card) {
    // The gateway can be in the entry or inside the record, and the entry's own goes first. It is
    // taken out so that write() can spread the rest of the record unchanged.
    const { gateway: inside, ...record } = commandRecordOf(entry)!;
    const gateway = entry.gateway ?? inside;
    // A light whose gateway was taken from the primary is shown as the primary's own.
    const at = ids.has(gateway) ? uxaGateways().find(({ index }) => index === ids.indexOf(gateway)) : ids.primary;
    // Keeps the record's other fields and replaces only the data. A falsy gateway is written as
    // undefined, which clears the field.
    const write = (data: unknown, where: string | number | undefined): void =>
      card.change({ ...ActionHelper.cmdToGetObject({ ...record, data }), gateway: where || undefined });
    const connected = [ids.primary, ...uxaGateways().filter(({ index }) => ids.idOf(index))];
    // The primary may know gateways that this phone lacks.
    const others = ids.secondaries.filter(({ id, type }) => type === 'uxa' && ids.indexOf(id) === undefined);
    const gateways = [
      ...connected.map((known) => ({ value: ids.idOf(known.index)!, text: known.name })),
      ...others.map(({ id }) => ({ value: id, text: text('unknown_device') })),
    ];
    const changeGateway = async (): Promise<void> => {
      // If the primary knows the gateway but the phone doesn't, there is no "at", and the raw id
      // marks the current choice among the others.
      const current = at ? ids.idOf(at.index)! : String(gateway);
      const chosen = await askOne(gateways, { title: text('select_device'), current });
      // Compared with undefined, so that even a falsy id counts as a choice; write() then clears
      // the gateway.
      if (chosen !== undefined) write(record.data, chosen);
    };
    const changeColour = async (): Promise<void> => {
      const chosen = await askOne(colours(), { title: text('rgb_led'), current: String(record.data) });
      if (chosen) write(chosen, gateway);
    };
    const name = at?.name ?? text('unknown_device');
    const colour = COLOURS[record.data as Colour];
    // With a single gateway there is nothing to choose, so its name is plain text.
    return [
      [gateways.length > 1 ? link(name, changeGateway) : name, text('led'), link(colour && text(colour), changeColour)],
    ];
  },
});
