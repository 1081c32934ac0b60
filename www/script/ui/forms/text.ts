/** Fields that are typed into: one line, a password, several lines. */
import { type Child, el } from '../dom';
import { text } from '../markup';
import { tap } from '../touch';
import { picture, pictureOf } from '../widgets/rows';
import { fieldRow, type RowOptions } from './row';

interface Typed {
  value: string;
  $input: HTMLInputElement;
  $wrapper: HTMLElement;
}
interface TypedOptions extends RowOptions {
  name: string;
  type?: string;
  value?: string | number | null;
  placeholder?: string;
  enterCb?: (typed: Typed) => void;
  blurCb?: (typed: Typed) => void;
}
export interface TextOptions extends TypedOptions {
  maxlength?: number;
  min?: number;
  max?: number;
  disabled?: boolean;
  hideDelete?: boolean;
  centerText?: boolean;
  editCallback?: (field: HTMLInputElement) => void;
  focusCb?: (typed: Typed) => void;
  unit?: Child;
}
export interface PasswordOptions extends TypedOptions {
  showStrength?: boolean;
}

/** The focus has to wait until the browser has dealt with the tap or the key that moves it. */
const FOCUS_AFTER_TAP = 1;
const FOCUS_AFTER_ENTER = 50;

/** With a placeholder, even a blank one, the styles know whether a field is empty. */
const BLANK = ' ';

export function textField(options: TextOptions): HTMLElement {
  const { type = 'text', disabled, hideDelete, centerText, unit, editCallback } = options;
  const isNumber = type === 'number';
  const input = el('input', {
    type,
    name: options.name,
    placeholder: options.placeholder || BLANK,
    autocomplete: 'off',
    maxlength: options.maxlength,
    min: isNumber && options.min,
    max: isNumber && options.max,
    disabled,
  });
  input.value = String(options.value ?? '');
  const box = el('div', { class: 'text' }, input, unit !== undefined && el('span', { class: 'unit' }, unit));
  box.classList.toggle('center', !!centerText);
  box.classList.toggle('balanced', !!centerText && !!hideDelete);
  if (!disabled && !hideDelete) input.after(clearButton(input));
  input.addEventListener('input', () => editCallback?.(input));
  listen(input, box, options);
  if (options.focusCb) input.addEventListener('focus', () => options.focusCb?.(typedIn(input, box)));
  return fieldRow(options, box);
}

export function passwordField(options: PasswordOptions): HTMLElement {
  const input = el('input', {
    type: 'password',
    name: options.name,
    placeholder: options.placeholder || BLANK,
    autocomplete: 'new-password',
  });
  input.value = String(options.value ?? '');
  const eye = icon('eye.png', text('show_password').toString(), () => {
    const shown = input.type === 'text';
    input.type = shown ? 'password' : 'text';
    (eye.firstElementChild as HTMLImageElement).src = pictureOf(shown ? 'eye.png' : 'eye_off.png');
  });
  const box = el('div', { class: 'text' }, input, clearButton(input), eye);
  if (options.type === 'number') takeDigitsOnly(input);
  listen(input, box, options);
  const row = fieldRow(options, box);
  if (options.showStrength) box.after(strengthMeter(input));
  return row;
}

export interface AreaOptions extends RowOptions {
  name: string;
  value?: string;
  placeholder?: string;
  resetText?: Child;
  inputCallback?: (area: HTMLTextAreaElement) => void;
  enterCallback?: (typed: { value: string; el: HTMLTextAreaElement }) => void;
}

export function textArea(options: AreaOptions): HTMLElement {
  const area = el('textarea', { name: options.name, placeholder: options.placeholder, rows: 4 });
  area.value = options.value ?? '';
  const reset = el(
    'div',
    { class: 'area-reset' },
    options.resetText || text('text_reset'),
    picture('icons/delete.png'),
  );
  tap(reset, () => empty(area), { preventDefault: true, stopPropagation: true });
  area.addEventListener('input', () => options.inputCallback?.(area));
  onEnter(area, () => options.enterCallback?.({ value: area.value, el: area }));
  return fieldRow(options, el('div', { class: 'area' }, area, reset));
}

const typedIn = ($input: HTMLInputElement, $wrapper: HTMLElement): Typed => ({ value: $input.value, $input, $wrapper });

function listen(input: HTMLInputElement, box: HTMLElement, { enterCb, blurCb }: TypedOptions): void {
  onEnter(input, () => (enterCb ? enterCb(typedIn(input, box)) : focusNext(input)));
  if (blurCb) input.addEventListener('blur', () => blurCb(typedIn(input, box)));
}

/** Told when the key is released. The one that opened a dialog goes up in its field, and must not answer it. */
function onEnter(field: HTMLElement, told: () => void): void {
  let pressed = false;
  field.addEventListener('keydown', ({ key, repeat }) => {
    if (!repeat) pressed = key === 'Enter';
  });
  field.addEventListener('keyup', ({ key }) => {
    if (key !== 'Enter' || !pressed) return;
    pressed = false;
    told();
  });
}

/** Enter leads to the next field that can be typed into. */
function focusNext(input: HTMLInputElement): void {
  let group = input.closest('.form-group')?.nextElementSibling;
  for (; group; group = group.nextElementSibling) {
    const fields = group.querySelectorAll<HTMLInputElement>(
      'input:not([type=hidden], [readonly], :disabled), textarea',
    );
    const next = [...fields].find((field) => field.checkVisibility?.() ?? true);
    if (!next) continue;
    setTimeout(() => next.focus(), FOCUS_AFTER_ENTER);
    return;
  }
}

/** Whoever listens to the field hears of it as if the user had deleted the text. */
function empty(field: HTMLInputElement | HTMLTextAreaElement): void {
  field.value = '';
  field.dispatchEvent(new Event('input', { bubbles: true }));
  setTimeout(() => field.focus(), FOCUS_AFTER_TAP);
}

function clearButton(input: HTMLInputElement): HTMLElement {
  const button = icon('icons/delete.png', text('text_reset').toString(), () => empty(input));
  button.classList.add('clear');
  return button;
}

/**
 * A picture inside a field. Its tap must not take the focus, or the keyboard would close and open again: neither the
 * browser nor the app, which does so on iOS, hears of it. Tab leads to the next field.
 */
function icon(path: string, label: string, run: () => void): HTMLElement {
  const button = el('div', { class: 'field-icon', 'aria-label': label }, picture(path));
  tap(button, run, { preventDefault: true, stopPropagation: true, noDoubleTap: false });
  button.tabIndex = -1;
  return button;
}

function takeDigitsOnly(input: HTMLInputElement): void {
  input.pattern = '[0-9]*';
  input.inputMode = 'numeric';
  input.addEventListener('keydown', (event) => {
    if (event.key.length === 1 && !/\d/.test(event.key) && !event.ctrlKey && !event.metaKey) event.preventDefault();
  });
  input.addEventListener('input', () => {
    const digits = input.value.replace(/\D/g, '');
    if (digits !== input.value) input.value = digits;
  });
}

/** Each of them makes a password stronger by one bar. */
const STRENGTHS = [/.{9}/s, /[A-Z]/, /[0-9]/, /[!#$%^&*()_+\-£ﬁ”¬˜·¯˚’˙§=[\]{};':|,.<>/?@"\\]/];

function strengthMeter(input: HTMLInputElement): HTMLElement {
  const bar = el('img', { alt: '' });
  const measure = (): void => {
    const points = STRENGTHS.filter((rule) => rule.test(input.value)).length;
    bar.src = pictureOf(`password_bar_${points}.png`);
    bar.alt = `${points} / ${STRENGTHS.length}`;
  };
  input.addEventListener('input', measure);
  measure();
  return el('div', { class: 'password-strength' }, el('span', null, text('password_strength')), bar);
}
