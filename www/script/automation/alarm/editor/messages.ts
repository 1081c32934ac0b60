/** The card for a message that the gateway keeps and sends itself. Those of the account service are as in rules. */
import { CFG } from '../../../core/config';
import { own } from '../../../core/own';
import { MGateway } from '../../../services/gateway';
import { join, text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { MRulesSkeletons, type RuleAction } from '../../model/rules';
import { listed, messageCard } from '../../rules/cards/listed';
import type { RulesHome } from '../../rules/home';
import { gatewayMessages } from '../messages/gateway';
import type { Listed } from '../messages/messages';

const keepsMessages = ({ primary }: RulesHome): boolean =>
  !!CFG.defaults.storesTaskManagerMessagesOnGateway && MGateway.isK3(primary);

export const newMessage = (home: RulesHome): RuleAction =>
  keepsMessages(home) ? MRulesSkeletons.gatewayNotification().data : MRulesSkeletons.actions.legacyCloud().data;

/** A stored entry of the other form is shown as one for which no message was chosen yet. */
export const messageCardFor = (home: RulesHome): CardKind<RuleAction> =>
  keepsMessages(home) ? gatewayMessageCard(home) : messageCard(home);

const TYPES = { EMAIL: 'mail', PUSH: 'push' } as const;
const WORDS: Record<string, 'email' | 'push'> = { mail: 'email', push: 'push' };

function gatewayMessageCard(home: RulesHome): CardKind<RuleAction> {
  const store = gatewayMessages(home.primary);
  /** Nothing until the gateway has told once. */
  let known: Listed[] | undefined;
  const load = async (): Promise<Listed[]> => {
    known = [];
    known = await store.list();
    return known;
  };
  const nameOf = (action: unknown) => known?.find(({ id }) => id === String(action))?.name ?? text('unknown_message');
  const asked = text('select_message');
  return {
    matches: messageCard(home).matches,
    icon: 'push',
    title: 'message',
    look({ type }) {
      const word = own(WORDS, type);
      return word ? { icon: String(type), title: join(text(word), ' ', text('message')) } : {};
    },
    problems: ({ action }) => (action ? [] : [asked]),
    start(card) {
      const redraw = (): void => card.redraw();
      if (card.entry.action) void card.busy(load).then(redraw, redraw);
    },
    lines({ action }, card) {
      const change = async (): Promise<void> => {
        const list = known?.length
          ? known
          : await listed(card, load, 't_error_fetching_message', 'no_messages_account');
        const entries = list?.map((message) => ({ value: message, text: message.name }));
        const current = list?.find(({ id }) => id === String(action));
        const chosen = entries && (await askOne(entries, { title: text('rules_select_actionmessage'), current }));
        if (chosen) card.change({ legacycloudaction: undefined, action: chosen.id, type: TYPES[chosen.kind] });
      };
      return [[link(action && (known ? nameOf(action) : '…'), change, asked)]];
    },
  };
}
