/** The word between two conditions. */
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { link } from '../../editor/card';
import type { TaskHome } from '../home';

/** Only the K2+ also joins conditions by "or". What another gateway has stored stays, and is shown as it is. */
export function MOperatorTaskItemView(
  operator: string,
  { isKx }: TaskHome,
  changed: (operator: string) => void,
): Child {
  const shown = text(operator === 'OR' ? 'or' : 'and');
  if (isKx) return shown;
  const list = [
    { value: 'AND', text: text('and') },
    { value: 'OR', text: text('or') },
  ];
  return link(shown, async () => {
    const chosen = await askOne(list, { title: text('operator'), current: operator });
    if (chosen) changed(chosen);
  });
}
