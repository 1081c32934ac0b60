/** Cards for what is chosen from a list that has to be loaded: scenes, other rules, and messages. */
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askOne } from '../../editor/ask';
import { type CardKind, link, type MBaseTaskItemView } from '../../editor/card';
import { messageBy } from '../../model/messages';
import type { RuleAction } from '../../model/rules';
import { isSet } from '../../model/values';
import type { RulesHome } from '../home';

/** Nothing, and a notice, when the list can't be loaded or is empty. */
export async function loadList<T>(
  card: Pick<MBaseTaskItemView, 'busy' | 'scope'>,
  load: () => Promise<T[]>,
  failed: TextKey,
  none: TextKey,
): Promise<T[] | null> {
  try {
    const list = await card.busy(load);
    // The card may have gone while the list was loading. Then there is no notice and no list, so
    // the caller opens no question for it.
    if (card.scope.ended) return null;
    if (list.length) return list;
    MNoty.warning(text(none));
  } catch {
    MNoty.warning(text(failed));
  }
  // An empty list and a failed load end here alike, so callers need just one test for null.
  return null;
}

export const MRulesActionRuleSceneItemView = (home: RulesHome): CardKind<RuleAction> => ({
  matches: (entry) => 'action' in entry,
  icon: 'scenes',
  title: 'execute_scene',
  // The returned texts are the entry's problems; an empty array means that it is complete.
  validateData: ({ action }) => (isSet(action) ? [] : [text('select_scene')]),
  renderBody: ({ action }, card) => [
    [
      link(
        isSet(action) && home.nameOfScene(action),
        async () => {
          const list = await loadList(card, home.scenes, 'errorgettingscenes2', 't_warning_no_scenes_yet_gw');
          // The stored scene may be text, so it is made a number to be compared with the values in
          // the list.
          const chosen = list && (await askOne(list, { title: text('select_scene'), current: Number(action) }));
          if (chosen) card.change({ action: chosen });
        },
        text('select_scene'),
      ),
    ],
  ],
});

const SWITCHING = ['activate', 'deactivate'] as const;

export const MRulesActionRuleActivateDeactivateItemView = (home: RulesHome): CardKind<RuleAction> => ({
  matches: (entry) => 'rule' in entry,
  icon: 'task',
  title: 'action_rule_activate_deactivate',
  validateData: ({ rule }) => (isSet(rule) ? [] : [text('select_task')]),
  renderBody({ rule, name, command }, card) {
    const changeRule = async (): Promise<void> => {
      const list = await loadList(card, home.otherRules, 'errorgettingtasks2', 't_warning_no_tasks_yet');
      const chosen = list && (await askOne(list, { title: text('select_task'), current: Number(rule) }));
      // The name is stored along with the rule's number, and renderBody hands both to
      // nameOfRule().
      if (chosen) card.change({ rule: chosen, name: list.find(({ value }) => value === chosen)?.text });
    };
    const changeCommand = async (): Promise<void> => {
      const list = SWITCHING.map((value) => ({ value, text: text(value) }));
      const chosen = await askOne(list, { title: text('rules_select_actiontype'), current: String(command) });
      if (chosen) card.change({ command: chosen });
    };
    return [
      [text('task'), link(home.nameOfRule(rule, name), changeRule, text('select_task'))],
      [link(text(command === 'activate' ? 'activate' : 'deactivate'), changeCommand)],
    ];
  },
});

/** Also for messages that the gateway itself keeps: they stay what they are until another is chosen. */
export const MRulesMessageActionItemView = (home: RulesHome): CardKind<RuleAction> => {
  // Names by message id, kept outside the cards so that a redraw finds what was loaded before.
  // Cards made from the same kind share them.
  const names = new Map<string, string>();
  const asked = text('select_message');
  return {
    // An entry with both action and type also passes the test of the scene card above, so the
    // order in which the two kinds are tried matters.
    matches: (entry) => 'legacycloudaction' in entry || ('action' in entry && 'type' in entry),
    icon: 'push',
    title: 'message',
    // Either field will do: legacycloudaction for a chosen message, action for one that the
    // gateway keeps.
    validateData: (entry) => (isSet(entry.legacycloudaction ?? entry.action) ? [] : [asked]),
    start(card) {
      const aid = card.entry.legacycloudaction;
      // Messages kept by the gateway have no such id, so there is no name to fetch.
      if (!aid) return;
      // Each outcome becomes a text: the message's name, an error text if it has none or the
      // request fails, or "unknown" if no message was found. As both handlers return a string, the
      // step below needs no handling of failed requests.
      const shown = card
        .busy(() => messageBy(home.primary, aid))
        .then(
          (message) => String(message?.name ?? text(message ? 't_error_fetching_message' : 'unknown_message')),
          () => String(text('t_error_fetching_message')),
        );
      void shown.then((name) => {
        // Stored under the id that was asked for. If the user has chosen another message in the
        // meantime, a late answer can't put the wrong name on it.
        names.set(aid, name);
        card.redraw();
      });
    },
    renderBody: ({ legacycloudaction: aid }, card) => [
      [
        link(
          aid && (names.get(aid) ?? '…'),
          async () => {
            const list = await loadList(card, home.messages, 't_error_fetching_message', 'no_messages_account');
            const entries = list?.map((message) => ({ value: message.aid, text: message.name }));
            const question = { title: text('rules_select_actionmessage'), current: aid ?? undefined };
            const chosen = entries && (await askOne(entries, question));
            if (!chosen) return;
            // Set before the entry changes, so that the new message has its name at once instead
            // of the dots.
            names.set(chosen, entries.find(({ value }) => value === chosen)!.text);
            card.change({ legacycloudaction: chosen });
          },
          asked,
        ),
      ],
    ],
  };
};
