/** The card for a request to a web address. */
import type { TaskElement } from '../../../../modules/taskmanager';
import { type AddressRecord, MUrlParser } from '../../../core/addresses';
import { MValidator } from '../../../core/validator';
import { text } from '../../../ui/markup';
import { inputDlg } from '../../editor/ask';
import { type CardKind, link, shortened } from '../../editor/card';
import { PLACEHOLDER_HOST } from '../../model/tasks';

const SHOWN = 30;

/**
 * The task itself holds the address in parts. It is joined to one text for showing and editing,
 * and taken apart again for storing.
 */
export const MHttpActionTaskItemView: CardKind<TaskElement & AddressRecord> = {
  matches: ({ subtype }) => subtype === 'http.action',
  icon: 'http',
  title: 'task_http',
  // The placeholder host counts as no address, so a new task can't pass before the user has
  // entered one.
  validateData: ({ hostname }) => (hostname && hostname !== PLACEHOLDER_HOST ? [] : [text('invalid_http')]),
  renderBody(entry, card) {
    const address = MUrlParser.objToUrl(entry);
    const change = async (): Promise<void> => {
      const refuse = (typed: string) => !MValidator.validateHTTP(typed.trim()) && text('invalid_http');
      const typed = await inputDlg(address, { label: text('link'), refuse });
      // Text that wasn't touched is never parsed, so the stored parts stay exactly as they were.
      if (typed === undefined || typed === address) return;
      // The element is built from the new address alone, so a part that only the old one had can't
      // linger. Type and subtype come last because the parser's result must not override them, and
      // `matches` needs the subtype.
      card.replace({ ...MUrlParser.urlToObj(typed.trim()), type: 'action', subtype: 'http.action' });
    };
    return [[text('link'), link(shortened(address, SHOWN), change)]];
  },
};
