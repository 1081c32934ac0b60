/** What a list shows while there is nothing in it: why, and how to begin. */
import { type Child, el } from '../dom';
import { text } from '../markup';
import { tap } from '../touch';
import { picture } from './rows';

/**
 * Collects texts, an icon and a callback, and builds the whole block from them in render. Nothing
 * is kept of what was drawn, so setters called afterwards don't change it. Title and description
 * are left out when they are not set.
 */
export class MEmptyListView {
  private title?: Child;
  private description?: Child;
  private actionIcon = 'icons/add.png';
  private actionText: Child;
  private callback?: () => void;

  setTitle(title: Child): this {
    this.title = title;
    return this;
  }
  setDescription(description: Child): this {
    this.description = description;
    return this;
  }
  setActionIcon(icon: string): this {
    this.actionIcon = icon;
    return this;
  }
  setActionText(label: Child): this {
    this.actionText = label;
    return this;
  }
  /** Without a callback no action is offered. */
  setCallback(callback: () => void): this {
    this.callback = callback;
    return this;
  }

  render(container: HTMLElement): void {
    const { title, description, callback } = this;
    const view = el(
      'div',
      { class: 'empty-list-view' },
      title && el('h2', { class: 'caps' }, title),
      description && el('p', null, description),
    );
    if (callback) {
      // The general "add" label steps in only for null or undefined.
      const label = el('span', { class: 'caps' }, this.actionText ?? text('add'));
      const button = el('button', { type: 'button', class: 'btn blue' }, picture(this.actionIcon), label);
      // The callback was read when render began, so the button keeps that one even if another is
      // set later.
      view.append(tap(button, callback));
      container.classList.add('scrolls');
    }
    container.append(view);
  }
}
