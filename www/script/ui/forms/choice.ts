/** Fields with a fixed set of values: select, dropdown, radio group and switch. */

import { cutLastRow } from '../cut';
import { MSelectDlg } from '../dialogs/select';
import { type Child, el, fill } from '../dom';
import { type EventHandle, MEvents } from '../events';
import { revealing } from '../reveal';
import { settle } from '../settle';
import { onTapOutside, tap } from '../touch';
import { drawRow, picture, pictureOf, sameValue } from '../widgets/rows';
import { MSwitchView } from '../widgets/switch';
import { fieldRow, hiddenField, type RowOptions } from './row';

export interface Choice {
  value: unknown;
  text: Child;
  icon?: string;
}
export interface SelectOptions extends RowOptions {
  name: string;
  list: Choice[];
  value?: unknown;
  // biome-ignore lint/suspicious/noExplicitAny: the value is the chosen entry's own.
  callback?: (value: any) => void;
  disabled?: boolean;
}

/** A select or dropdown field is tapped more strictly than a button: beyond this many pixels the finger scrolls. */
export const STRICT = { travel: 8, preventDefault: true };
const DROPDOWN_MARGIN = 20;

/** The part that select and dropdown share: the chosen entry's icon and text over a hidden value. */
class ChosenField {
  readonly box: HTMLElement;
  private readonly shown = el('span', { class: 'chosen' });
  private readonly stored: HTMLInputElement;
  private readonly label: string;

  constructor(private readonly options: SelectOptions) {
    this.label = el('span', null, options.label).textContent ?? '';
    this.stored = hiddenField(options.name, options.value);
    const arrow = !options.disabled && picture('icons/arrow_down.png', 'arrow');
    this.box = el('div', { class: 'select' }, this.shown, this.stored, arrow);
    this.box.classList.toggle('inactive-background', !!options.disabled);
    this.show(options.list.find((entry) => sameValue(entry.value, options.value)));
  }
  get value(): string {
    return this.stored.value;
  }
  choose(entry: Choice): void {
    this.show(entry);
    this.stored.value = String(entry.value ?? '');
    revealing(this.box, () => this.options.callback?.(entry.value));
  }
  private show(entry?: Choice): void {
    fill(this.shown, entry?.icon && picture(entry.icon), el('span', null, entry?.text));
    // Read out alone, a value doesn't tell what it is, and nothing is read where none is chosen yet.
    this.box.ariaLabel = `${this.label} ${this.shown.textContent}`.trim() || null;
  }
}

export function selectField(options: SelectOptions): HTMLElement {
  const field = new ChosenField(options);
  if (!options.disabled) {
    tap(field.box, () => openSelect(field, options), STRICT);
    field.box.setAttribute('aria-haspopup', 'dialog');
  }
  return fieldRow(options, field.box);
}

function openSelect(field: ChosenField, { list, label }: SelectOptions): void {
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && focused.matches('input, textarea')) focused.blur();
  new MSelectDlg(list, field.value)
    .setTitle(label)
    .setActiveItem(true)
    .setCallback((value) => {
      const entry = list.find((candidate) => candidate.value === value);
      if (entry) field.choose(entry);
    })
    .show();
}

/** A select whose entries open below the field. */
export function dropdownField(options: SelectOptions): HTMLElement {
  const field = new ChosenField(options);
  const list = el('ul', { class: `dropdown dropdown-${options.name.split('_')[0]}`, hidden: true });
  const holder = el('div', { class: 'dropdown-holder' }, field.box, list);
  let opened: { events: EventHandle; ignoreTaps: () => void } | null = null;

  const hide = (): void => {
    if (opened) settle();
    list.hidden = true;
    opened?.events.off();
    opened?.ignoreTaps();
    opened = null;
  };
  // Listening only while the list is open, so that nothing is left of a form that has gone.
  const open = (): void => {
    MEvents.trigger(MEvents.DROPDOWN_OPENED);
    opened = { events: MEvents.on(MEvents.DROPDOWN_OPENED, hide), ignoreTaps: onTapOutside(holder, hide) };
    list.hidden = false;
    list.style.maxHeight = '';
    // A dialog grows with it, and the field moves away under the finger.
    if (list.closest('.dialog')) settle();
    list.scrollIntoView?.({ block: 'nearest' });
    const { top, bottom } = list.getBoundingClientRect();
    const { innerHeight } = window;
    if (bottom > innerHeight) list.style.maxHeight = `${innerHeight - top - DROPDOWN_MARGIN}px`;
    const rows = [...list.children] as HTMLElement[];
    const chosen = rows[options.list.findIndex(({ value }) => sameValue(value, field.value))];
    // A long list opens where the value is, in the middle.
    if (chosen) list.scrollTop = chosen.offsetTop - rows[0]!.offsetTop - (list.clientHeight - chosen.offsetHeight) / 2;
    cutLastRow(list, rows);
  };
  for (const entry of options.list) {
    const row = drawRow({ ...entry }, { class: 'dropdown-item' });
    list.append(
      tap(row, () => {
        // The list goes first: the choice may open something in its place.
        hide();
        field.choose(entry);
      }),
    );
  }
  tap(field.box, () => (list.hidden ? open() : hide()), { ...STRICT, noDoubleTap: false });
  return fieldRow(options, holder);
}

export interface RadioOptions extends RowOptions {
  name: string;
  value?: unknown;
  list: { value: unknown; name: Child }[];
  callback?: (value: string) => void;
}

export function radioGroup(options: RadioOptions): HTMLElement {
  const stored = hiddenField(options.name, options.value);
  const group = el('ul', { class: 'radio-group', role: 'radiogroup' });
  const rows = options.list.map((entry) => {
    const row = drawRow({ text: entry.name }, { class: 'radio-item', after: [el('img', { alt: '' })] });
    tap(row, () => {
      if (row.ariaChecked === 'true') return;
      mark(row);
      stored.value = String(entry.value);
      revealing(row, () => options.callback?.(stored.value));
    });
    row.setAttribute('role', 'radio');
    return row;
  });
  const mark = (chosen?: HTMLElement): void => {
    for (const row of rows) {
      row.ariaChecked = String(row === chosen);
      row.querySelector('img')?.setAttribute('src', pictureOf(`radio/switch_${row === chosen ? 'on' : 'off'}.png`));
    }
  };
  mark(rows[options.list.findIndex((entry) => entry.value === options.value)]);
  group.append(...rows);
  return fieldRow(options, el('div', null, stored, group));
}

export interface SwitchOptions {
  name: string;
  value?: boolean;
  label?: Child;
  callback?: (value: boolean) => void;
  /** Whether it can't become so, of which the user is told. */
  refuses?: (value: boolean) => boolean;
  removeBorderTop?: boolean;
}

/** The whole row flips the switch. */
export function switchField(options: SwitchOptions): HTMLElement {
  const value = !!options.value;
  const stored = hiddenField(options.name, value);
  const row = el('div', { class: 'switch row-box' }, stored, el('span', { class: 'texts' }, options.label));
  const widget = new MSwitchView().disableUserControl().setValue(value).render(row);
  const flip = (): void => {
    if (options.refuses?.(!widget.getValue())) return;
    widget.toggle();
    stored.value = String(widget.getValue());
    row.ariaChecked = stored.value;
    revealing(row, () => options.callback?.(widget.getValue()));
  };
  tap(row, flip, { stopPropagation: true, noDoubleTap: false });
  row.setAttribute('role', 'switch');
  row.ariaChecked = String(value);
  return row;
}
