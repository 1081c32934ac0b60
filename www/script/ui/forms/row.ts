/** The one row of every form field: a label, the field, and what is told below it. */
import { type Child, el } from '../dom';
import { tap } from '../touch';

export interface RowOptions {
  label?: Child;
  subLabel?: Child;
  /**
   * Adds a star to the label and does nothing without one; whether the field is filled is not
   * checked here.
   */
  required?: boolean;
  /** A line below the field that can be tapped. */
  footer?: { text: Child; callback: () => void };
  legend?: Child;
}

/**
 * The number 0 counts as a label, which a plain test for truth would drop.
 */
const hasLabel = (label: Child): boolean => label !== undefined && label !== null && label !== false && label !== '';

export function fieldRow(options: RowOptions, field: HTMLElement): HTMLElement {
  const { label, subLabel, required, footer, legend } = options;
  // Hidden inputs can't take the focus. A select or dropdown has no other, so a click on its
  // caption does nothing, and it names itself.
  const input = field.querySelector<HTMLElement>('input:not([type=hidden]), textarea');
  const row = el('div', { class: 'field' });
  if (hasLabel(label)) {
    const caption = el('label', null, label, required && '*');
    if (input) caption.addEventListener('click', () => input.focus());
    const named = input ?? field.querySelector('[role=radiogroup]');
    // The star of a required field is part of the name that is read out.
    named?.setAttribute('aria-label', caption.textContent ?? '');
    row.append(caption);
  }
  if (subLabel) row.append(el('label', { class: 'sub' }, subLabel));
  row.append(field);
  if (footer) row.append(tap(el('div', { class: 'footer inactive' }, footer.text), footer.callback));
  if (legend) row.append(el('div', { class: 'hint' }, legend));
  return row;
}

export const hiddenField = (name: string, value: unknown): HTMLInputElement => {
  const field = el('input', { type: 'hidden', name });
  field.value = String(value ?? '');
  return field;
};
