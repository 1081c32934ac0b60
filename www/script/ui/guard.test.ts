import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { View } from '../core/view';
import { loadTexts } from '../texts';
import { MFormBuilder } from './forms';
import { MUI } from './mui';
import { MNoty } from './noty';
import { MPageHandler } from './pages';
import { MSortableListView } from './sortable';
import { MViewPage } from './viewpage';

class Settings extends View {
  readonly form = new MFormBuilder();
  constructor(private readonly save: (() => void) | null) {
    super();
  }
  render(container: HTMLElement): void {
    this.form.addInputText({ name: 'name', value: 'Lamp' });
    this.form.addView(new MSortableListView().setList(['Hall', 'Kitchen'].map((text) => ({ text, value: text }))));
    if (this.save) this.form.addButton('save-btn', 'Save', 'blue', this.save).addButton('try-btn', 'Try', '', () => {});
    this.form.appendTo(container);
  }
}

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  vi.useFakeTimers();
  MUI.init();
  new MViewPage({ id: 'below', view: new Settings(null), asRoot: true });
  return () => vi.useRealTimers();
});

const press = async (element: Element | null | undefined): Promise<void> => {
  element!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await vi.advanceTimersByTimeAsync(1000);
};
const leave = () => press(MPageHandler.current()!.view.querySelector('.nav .icon-btn'));
const answer = (which: 'first' | 'last') => press(document.querySelector(`.dialog footer button:${which}-child`));

async function opened(save: (() => void) | null): Promise<Settings> {
  const view = new Settings(save);
  new MViewPage({ id: 'settings', view });
  await vi.advanceTimersByTimeAsync(1000);
  return view;
}
function type(name: string): void {
  const field = MPageHandler.current()!.view.querySelector<HTMLInputElement>('input[name=name]')!;
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'x', bubbles: true }));
  field.value = name;
}

it.each([
  ['field', () => type('Desk lamp')],
  ['order', () => press(MPageHandler.current()!.view.querySelector('[aria-label="Move down"]'))],
])('a page asks before a changed %s in its form is lost', async (_what, change) => {
  await opened(() => {});
  await change();
  await leave();
  expect(document.querySelector('.dialog')?.textContent).toContain('changes will be lost');
  await answer('first');
  expect(MPageHandler.list()).toEqual(['below', 'settings']);
  await leave();
  await answer('last');
  expect(MPageHandler.list()).toEqual(['below']);
});

it('asks for what was typed when only something else has succeeded', async () => {
  await opened(() => MNoty.warning('no name'));
  type('Desk lamp');
  await press(document.querySelector('#save-btn'));
  await press(document.querySelector('#try-btn'));
  MNoty.success('tried');
  await leave();
  expect(document.querySelector('.dialog')).not.toBeNull();
});

it('asks for what another form would have saved, but not because somebody has tapped while he waited', async () => {
  const view = await opened(() => {});
  const other = new MFormBuilder().addInputText({ name: 'pin' }).addButton('pin-btn', 'Save PIN', 'blue');
  const overlay = Object.assign(document.createElement('div'), { className: 'inactive-overlay' });
  view.form.addCustom(other.build()).addCustom(overlay);
  type('Desk lamp');
  await press(document.querySelector('#save-btn'));
  await press(overlay);
  MNoty.success('saved');
  type('Floor lamp');
  await press(document.querySelector('#pin-btn'));
  MNoty.success('PIN saved');
  await leave();
  await answer('first');
  type('Desk lamp');
  await leave();
  expect(MPageHandler.list()).toEqual(['below']);
});

let saved: Settings;
it.each<[string, (() => void) | null, (view: Settings) => unknown]>([
  ['nothing was changed', () => {}, () => type('Lamp')],
  ['it was filled late', () => {}, ({ form }) => form.setValue('name', 'of the device')],
  ['its changes count at once', null, () => type('Desk lamp')],
  [
    'the device has told the value meanwhile',
    () => {},
    ({ form }) => {
      type('Lamp');
      form.setValue('name', 'of the device').markStored('name');
    },
  ],
  [
    'they were saved with success',
    () => MNoty.success('saved'),
    async () => {
      type('Desk lamp');
      await press(document.querySelector('#save-btn'));
      // Another button tells nothing of it.
      await press(document.querySelector('#try-btn'));
    },
  ],
  [
    'the app has emptied a field that was saved',
    () => {
      MPageHandler.current()!.view.querySelector<HTMLInputElement>('input[name=name]')!.value = '';
      saved.form.markStored('name');
      MNoty.success('saved');
    },
    async (view) => {
      saved = view;
      type('Desk lamp');
      await press(document.querySelector('#save-btn'));
    },
  ],
])('it asks nothing when %s', async (_case, save, act) => {
  await act(await opened(save));
  await leave();
  expect(MPageHandler.list()).toEqual(['below']);
});

it('a screen that has saved goes without a question', async () => {
  await opened(() => MPageHandler.back());
  type('Desk lamp');
  await press(document.querySelector('#save-btn'));
  expect(MPageHandler.list()).toEqual(['below']);
});

it('a page that was still saving takes its question along when it goes', async () => {
  await opened(() => {});
  type('Desk lamp');
  await leave();
  expect(document.querySelector('.dialog')).not.toBeNull();
  MPageHandler.back();
  await vi.advanceTimersByTimeAsync(1000);
  expect([MPageHandler.list(), document.querySelector('.dialog')]).toEqual([['below'], null]);
});
