/*
 * Leaves a page by its back button under fake timers and looks at whether it goes or a question
 * appears. Both cases use the same form and differ only in the guard that `Editor` puts behind
 * `canDestroy`. The name is changed only after the page has had time to start, so that the guard's
 * snapshot still holds "Lamp".
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { View } from '../core/view';
import { loadTexts } from '../texts';
import { MFormBuilder } from './forms';
import { Guard } from './guard';
import { MUI } from './mui';
import { MPageHandler } from './pages';
import { MViewPage } from './viewpage';

class Form extends View {
  protected readonly form = new MFormBuilder().addInputText({ name: 'name', value: 'Lamp' });
  render(container: HTMLElement): void {
    this.form.appendTo(container);
  }
  type(name: string): void {
    this.form.setValue('name', name);
  }
}
class Editor extends Form {
  private readonly guard = new Guard(() => this.form.getValue('name'));
  override canDestroy = (): boolean => this.guard.mayLeave();
  override onStart(): void {
    this.guard.begin();
  }
}

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  vi.useFakeTimers();
  MUI.init();
  // A root page lies below, so that going back has a target: "below" is the id expected once the
  // other page has gone.
  new MViewPage({ id: 'below', view: new Form(), asRoot: true });
  return () => vi.useRealTimers();
});

const leave = async (): Promise<unknown> => {
  const button = MPageHandler.current()!.view.querySelector('.nav .icon-btn')!;
  button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await vi.advanceTimersByTimeAsync(1000);
  // The id of the topmost page and whether a dialog is there: `['page', true]` means that the page
  // stayed and asks.
  return [MPageHandler.list().at(-1), document.querySelector('.dialog') !== null];
};

it.each([
  ['an editor asks before its changes are lost', Editor, ['page', true]],
  ['any other page can be left', Form, ['below', false]],
])('%s', async (_case, Screen, expected) => {
  const view = new Screen();
  new MViewPage({ id: 'page', view });
  await vi.advanceTimersByTimeAsync(1000);
  view.type('Desk lamp');
  expect(await leave()).toEqual(expected);
});
