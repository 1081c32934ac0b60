/** How a step of an assistant looks: a picture, what there is to do, and the buttons below. */
import type { Scope } from '../../core/scope';
import type { TextKey } from '../../texts/keys';
import type { Dialog } from '../../ui/dialogs';
import { type Child, el } from '../../ui/dom';
import { join, type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MButtonView, picture } from '../../ui/widgets';

export const sheet = (...content: Child[]): HTMLElement => el('div', { class: 'sheet' }, ...content);

export const illustration = (path: string): HTMLElement =>
  el('img', { class: 'illustration', src: MUI.icon(`gateway_einrichten/${path}.png`), alt: '' });

/** The first button is what the step is for, unless it is a quiet one. */
export interface SheetButton {
  text: TextKey;
  run: () => void;
  id?: string;
  isQuiet?: boolean;
}
export function sheetButtons(...list: (SheetButton | false | undefined)[]): HTMLElement {
  const place = el('div', { class: 'sheet-buttons' });
  for (const [index, button] of list.filter((entry) => !!entry).entries()) {
    const view = new MButtonView().setText(text(button.text)).setCallback(() => {
      // What was said about the last try doesn't concern the next one.
      MNoty.clear();
      button.run();
    });
    if (button.id) view.setId(button.id);
    view.setType(index || button.isQuiet ? '' : 'blue').render(place);
  }
  return place;
}

/** Names of networks come from the air: they are text, whatever they hold. */
export const networkName = (ssid: string): HTMLElement =>
  el('div', { class: 'network-name' }, picture('gateway_einrichten/wifi.png'), el('strong', null, ssid));

export const searching = (key: TextKey = 'searching'): Markup => join(text(key), '...');

/**
 * What a wait covers: the page below its header, not the whole app. The user can leave the page meanwhile, and the wait
 * ends with it.
 */
export const areaOf = (element: HTMLElement): HTMLElement | undefined => element.closest('main') ?? undefined;

/** A dialog that goes with the screen that opened it. */
export function showFor(scope: Scope, dialog: Dialog): void {
  dialog.show();
  scope.onEnd(() => dialog.hide());
}
