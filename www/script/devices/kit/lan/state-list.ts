/** What a device tells of itself, as a list whose rows end in a value. Some rows change their picture with it. */
import type { StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MStateListView } from '../../../ui/widgets';

export interface StateLine {
  state: string;
  name: TextKey;
  picture: string;
  write: (value: StateValue) => Child;
  pictureFor?: (value: StateValue) => string;
  /** Another state that shows in the picture. */
  besides?: string;
}

export function addStateList(
  container: HTMLElement,
  lines: readonly StateLine[],
  follow: (state: string, draw: (value: StateValue) => void) => void,
  label?: TextKey,
): void {
  const place = el('div', { class: 'device-measures' });
  container.append(place);
  const list = new MStateListView().stateNoUpperCase();
  if (label) list.setLabel(text(label));
  list.setList(lines.map(({ name, picture }, type) => ({ type, text: text(name), icon: picture }))).render(place);
  for (const [type, { state, write, pictureFor, besides }] of lines.entries()) {
    let told: StateValue = '?';
    const draw = (): void => void list.updateStates([{ type, value: write(told), icon: pictureFor?.(told) }]);
    follow(state, (value) => {
      told = value;
      draw();
    });
    if (besides) follow(besides, draw);
  }
}
