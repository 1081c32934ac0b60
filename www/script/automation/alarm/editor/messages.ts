/** The card for a message that the gateway keeps and sends itself. Those of the account service are as in rules. */
import { CFG } from '../../../core/config';
import { own } from '../../../core/own';
import { MGateway } from '../../../services/gateway';
import { join, text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { MAlarmSkeletons, type RuleAction } from '../../model/rules';
import { loadList, MRulesMessageActionItemView as MMessageActionAlarmItemView } from '../../rules/cards/listed';
import type { RulesHome } from '../../rules/home';
import { gatewayMessages } from '../messages/gateway';
import type { ListedMessage } from '../messages/messages';

/**
 * Both must hold: the setting of the app and the kind of the primary gateway. New actions and
 * their card ask this same question, so a new entry has the form that its card can show.
 */
const keepsMessages = ({ primary }: RulesHome): boolean =>
  !!CFG.defaults.storesTaskManagerMessagesOnGateway && MGateway.isK3(primary);

export const newMessageAction = (home: RulesHome): RuleAction =>
  keepsMessages(home) ? MAlarmSkeletons.gatewayNotification().data : MAlarmSkeletons.actions.legacyCloud().data;

/** A stored entry of the other form is shown as one for which no message was chosen yet. */
export const messageCardFor = (home: RulesHome): CardKind<RuleAction> =>
  keepsMessages(home) ? MGatewayMessageActionAlarmItemView(home) : MMessageActionAlarmItemView(home);

const TYPES = { EMAIL: 'mail', PUSH: 'push' } as const;
/**
 * Leads from the stored type to the key of its text. A message of kind EMAIL is stored as mail by
 * TYPES and titled with the text email.
 */
const WORDS: Record<string, 'email' | 'push'> = { mail: 'email', push: 'push' };

function MGatewayMessageActionAlarmItemView(home: RulesHome): CardKind<RuleAction> {
  const store = gatewayMessages(home.primary);
  /** Nothing until the gateway has told once. */
  let known: ListedMessage[] | undefined;
  const load = async (): Promise<ListedMessage[]> => {
    // Set before the request, so that a failed one leaves an empty list. The card then says that
    // the message is unknown instead of waiting on, and the next tap loads again.
    known = [];
    known = await store.list();
    return known;
  };
  const nameOf = (action: unknown) => known?.find(({ id }) => id === String(action))?.name ?? text('unknown_message');
  const asked = text('select_message');
  return {
    matches: MMessageActionAlarmItemView(home).matches,
    icon: 'push',
    title: 'message',
    look({ type }) {
      const word = own(WORDS, type);
      return word ? { icon: String(type), title: join(text(word), ' ', text('message')) } : {};
    },
    validateData: ({ action }) => (action ? [] : [asked]),
    start(card) {
      const redraw = (): void => card.redraw();
      // Without a chosen message there is no name to look up. The card is redrawn after a failure
      // too, to replace the dots.
      if (card.entry.action) void card.busy(load).then(redraw, redraw);
    },
    renderBody({ action }, card) {
      const change = async (): Promise<void> => {
        // A list with messages is used again without asking the gateway. An empty one is fetched
        // anew, with a text for failure and one for no messages.
        const list = known?.length
          ? known
          : await loadList(card, load, 't_error_fetching_message', 'no_messages_account');
        const entries = list?.map((message) => ({ value: message, text: message.name }));
        const current = list?.find(({ id }) => id === String(action));
        const chosen = entries && (await askOne(entries, { title: text('rules_select_actionmessage'), current }));
        // Clears the field of the account service's form, so the entry doesn't name two messages.
        if (chosen) card.change({ legacycloudaction: undefined, action: chosen.id, type: TYPES[chosen.kind] });
      };
      return [[link(action && (known ? nameOf(action) : '…'), change, asked)]];
    },
  };
}
