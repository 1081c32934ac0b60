/** Screens that take the whole page stack. */
import { View } from '../core/view';
import { MEulaPage } from '../pages/eula';
import { openLogin } from '../pages/login';
import { el } from '../ui/dom';
import { MUI } from '../ui/mui';
import { tap } from '../ui/touch';
import { MViewPage } from '../ui/viewpage';
import { MButtonView } from '../ui/widgets';
import type { Example } from './example';

/** Rows with a button at their end, as editors have them. */
class Rows extends View {
  render(container: HTMLElement): void {
    // Twenty rows of 120px make 2400px, more than the tallest screen size of the gallery, so the
    // page has to scroll and the floating button can be seen over moving content.
    for (let row = 0; row < 20; row++) {
      // The tap does nothing; the button is there to show whether the end of a row stays within
      // reach.
      const button = tap(el('div', { class: 'icon-btn', 'aria-label': 'Delete' }, '×'), () => {});
      const style = 'display: flex; justify-content: space-between; align-items: start; height: 120px';
      container.append(el('div', { style }, `Row ${row}`, button));
    }
    new MButtonView().setText('Save').setType('blue wide').render(container);
  }
}

export const screens: Example[] = [
  [
    'eula',
    () => {
      // Hidden, so the answer can be read from the document without changing the look of the page.
      const said = el('output', { class: 'said', hidden: true });
      new MEulaPage({ onAccept: () => said.append('accepted'), onDecline: () => said.append('declined') });
      // The page isn't drawn into the container of the example, so the output goes into the main
      // element as well.
      MUI.main.append(said);
    },
  ],
  [
    'floating button',
    () => void new MViewPage({ id: 'rows', view: new Rows(), asRoot: true, floatingActionButton: true }),
  ],
  ['login', () => openLogin({ isSetup: true, asRoot: true })],
];
