/** What all settings screens of the fan share: how they ask the fan, and how one screen leads to the next. */
import type { Fan, FanAnswer, FanOperation } from '../../../../modules/lan/gealan';
import type { DeviceRecord } from '../../../core/records';
import type { Scope } from '../../../core/scope';
import { destroy, type View } from '../../../core/view';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MPageHandler } from '../../../ui/pages';
import { MViewPage } from '../../../ui/viewpage';
import { MListView, MStateListView } from '../../../ui/widgets';
import { askFan } from '../fans';
import { type FailureKey, FanView, trueOnceDone } from '../view';

export abstract class FanScreen extends FanView {
  constructor(protected readonly fan: Fan) {
    super();
  }

  render(root: HTMLElement): void {
    this.root = root;
    root.classList.add('device-settings');
    this.draw();
  }
  protected abstract draw(): void;

  protected read<O extends FanOperation>(operation: O): Promise<FanAnswer<O> | null> {
    return this.attempt('errorFanRead', () => askFan(this.fan, operation), null);
  }
  /** Without a text of its own, a failure is told in the fan's words. */
  protected async command(
    operation: FanOperation,
    values: readonly unknown[] = [],
    failure: FailureKey = 'errorFanCommand',
  ): Promise<boolean> {
    return !!(await this.attempt(failure, () => trueOnceDone(askFan(this.fan, operation, ...values))));
  }
}

export abstract class FanDeviceScreen extends FanScreen {
  constructor(
    protected readonly device: DeviceRecord,
    fan: Fan,
  ) {
    super(fan);
  }
}

// Menus

/** An entry opens a screen, or does something at once. */
export interface FanMenuEntry {
  text: TextKey;
  icon: string;
  page?: string;
  view?: () => View;
  run?: () => void;
}
export const SETTINGS_ICON = 'settings/settings.png';
export const WIFI_ICON = 'gateway_einrichten/wifi.png';

/** An entry's screen is a page of its own on a phone, and takes the place of the menu on a tablet. */
export function drawMenu(root: HTMLElement, scope: Scope, entries: readonly FanMenuEntry[]): void {
  const open = ({ text: title, icon, page = '', view, run }: FanMenuEntry): void => {
    if (!view) return run?.();
    if (MUI.device !== 'tablet') {
      if (!MPageHandler.has(page)) new MViewPage({ id: page, icon, title: text(title), view: view() });
      return;
    }
    const shown = view();
    scope.onEnd(() => destroy(shown));
    root.replaceChildren();
    shown.render(root);
  };
  new MListView()
    .setList(entries.map((entry) => ({ text: text(entry.text), icon: entry.icon, entry })))
    .setCallback(({ entry }) => open(entry as FanMenuEntry))
    .render(root);
}

// Values

export type ValueRow = readonly [name: Child, value: unknown];

/** A value that the fan didn't tell is a dash. */
export function drawValues(root: HTMLElement, rows: readonly ValueRow[]): MStateListView {
  const list = new MStateListView()
    .stateNoUpperCase()
    .setList(rows.map(([name], type) => ({ type, text: name })))
    .render(root);
  const known = rows.flatMap(([, value], type) => (value === undefined || value === null ? [] : [{ type, value }]));
  list.updateStates(known.map(({ type, value }) => ({ type, value: String(value) })));
  return list;
}
