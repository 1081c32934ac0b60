/** Builds a form row by row; its fields are read and written by name. */
import { XC } from '../../core/host';
import { type Child, el, fill } from '../dom';
import { tap } from '../touch';
import { MButtonView } from '../widgets/button';
import type { Renders } from '../widgets/grid';
import { picture } from '../widgets/rows';
import {
  type Choice,
  dropdownField,
  type RadioOptions,
  radioGroup,
  type SelectOptions,
  STRICT,
  type SwitchOptions,
  selectField,
  switchField,
} from './choice';
import { fieldRow } from './row';
import { type RangeOptions, Stepper } from './stepper';
import { type AreaOptions, type PasswordOptions, passwordField, type TextOptions, textArea, textField } from './text';

type Styles = Record<string, string>;
interface TextRowOptions {
  text?: Child;
  css?: Styles;
  cssClasses?: string;
  id?: string;
}
interface LinkOptions {
  label?: Child;
  name?: string;
  value?: Child;
  data?: unknown;
  removeBorderTop?: boolean;
  removeBorderBottom?: boolean;
  center?: boolean;
  css?: Styles;
  callback?: () => void;
}

/**
 * The form's own elements are the store: no list of values is kept, so a value is looked up by
 * name in the rows each time. The form exists from the start, apart from the page, and can be
 * filled before or after `appendTo`.
 */
export class MFormBuilder {
  private readonly form = el('div', { class: 'form' });
  /**
   * Kept besides their rows, as typed numbers must be taken before a read and bounds can change
   * later.
   */
  private readonly steppers: Stepper[] = [];
  /**
   * The line that rows share between `beginInline` and `endInline`; null while each row gets a
   * group of its own.
   */
  private inline: HTMLElement | null = null;

  // Values

  getValue(name: string): string {
    // A number just typed may still be raw text while its field has the focus. With an upper bound
    // of 300, a typed 350 is read as 300. Each stepper is settled, not just the one asked for.
    for (const stepper of this.steppers) stepper.takeTyped();
    return this.field(name)?.value ?? '';
  }
  /** Changes the stored value only: neither the field's callback nor a select's shown text follows. */
  setValue(name: string, value: unknown): this {
    const field = this.field(name);
    // Null and undefined empty the field, while 0 and false are stored as "0" and "false". An
    // unknown name changes nothing.
    if (field) field.value = String(value ?? '');
    return this;
  }
  getLinkText(name: string): string {
    return this.link(name)?.textContent ?? '';
  }
  setLinkText(name: string, text: Child): this {
    const link = this.link(name);
    if (link) fill(link, el('span', null, text));
    return this;
  }
  getLinkData(name: string): string | null {
    // Data comes back as text, so 7 is read as "7". Null means that there is no such link or that
    // it was given no data.
    return this.link(name)?.getAttribute('data-val') ?? null;
  }
  setLinkData(name: string, data: unknown): this {
    this.link(name)?.setAttribute('data-val', String(data));
    return this;
  }

  private field(name: string): HTMLInputElement | undefined {
    // Selects, radio groups and switches keep their value in a hidden input, so they are found
    // here just like typed fields.
    return this.named('input, textarea, select', name) as HTMLInputElement | undefined;
  }
  private link(name: string): HTMLElement | undefined {
    return this.named('.link-text', name);
  }
  private named(selector: string, name: string): HTMLElement | undefined {
    // Comparing the attribute here, instead of putting the name into the selector, spares escaping
    // quotes or brackets in it. If two fields share a name, the first in the form wins.
    return [...this.form.querySelectorAll<HTMLElement>(selector)].find((found) => found.getAttribute('name') === name);
  }

  // Structure

  build(): HTMLElement {
    // The live element, not a copy: rows added later appear in it too.
    return this.form;
  }
  appendTo(container: HTMLElement): this {
    container.append(this.form);
    return this;
  }
  clear(): this {
    // Takes the form off the page but keeps its rows and values, so it can be appended again.
    this.form.remove();
    return this;
  }
  /** Rows share one line from here on. */
  beginInline(cssClass = ''): this {
    // The line enters the form with its first row, so an inline part without rows leaves nothing
    // behind.
    this.inline = el('div', { class: `form-group inline-group ${cssClass}`.trim() });
    return this;
  }
  endInline(): this {
    this.inline = null;
    return this;
  }

  private add(row: Child, css?: Styles): this {
    const group = this.inline ?? el('div', { class: 'form-group' });
    // Inside an inline part these styles fall on the shared line, and so on the other rows in it.
    if (css) Object.assign(group.style, css);
    if (row instanceof Node) group.append(row);
    // From its second row on, an inline line is in the form already. Appending it again would move
    // it to the end, for example behind a heading added in between.
    if (!group.parentElement) this.form.append(group);
    return this;
  }

  // Rows without a value

  addView(view: Renders, css?: Styles): this {
    const place = el('div', { class: 'form-view' });
    // The place joins the form before the view draws, so the view renders into an element that
    // already has its surroundings.
    this.add(place, css);
    view.render(place);
    return this;
  }
  addCustom(element: HTMLElement): this {
    return this.add(element);
  }
  addCustomElement(element: HTMLElement): this {
    return this.add(el('div', { class: 'centered' }, element));
  }
  addInfo(content: Child, label?: Child, noBorder = false, alignLeft = false, id?: string): this {
    const info = el('div', { class: 'info-wrapper', id }, content);
    info.classList.toggle('plain', noBorder);
    info.classList.toggle('left', alignLeft);
    return this.add(fieldRow({ label }, info));
  }
  addText({ text, css, cssClasses, id }: TextRowOptions): this {
    return this.add(el('div', { class: `form-text ${cssClasses ?? ''}`.trim(), id }, text), css);
  }
  addHeading({ text, css, cssClasses, id }: TextRowOptions): this {
    const heading = el('h2', { class: cssClasses, id }, text);
    Object.assign(heading.style, css);
    // Goes straight into the form without a group, even while an inline part is open.
    this.form.append(heading);
    return this;
  }
  addCaption(text: Child, extraClass = ''): this {
    return this.add(el('div', { class: `fs-1 text-center ${extraClass}`.trim() }, text));
  }
  addDivider(): this {
    return this.add(el('div', { class: 'divider' }));
  }
  addButton(id: string, text: Child, cssClass?: string | null, callback?: () => void): this {
    const place = el('div', { class: 'centered' });
    const button = new MButtonView()
      .setId(id)
      .setText(text)
      .setCallback(() => callback?.());
    button.setCssClass(cssClass ?? '').render(place);
    return this.add(place);
  }
  addImgAction(image: string, text: Child, callback: () => void): this {
    return this.add(tap(el('div', { class: 'img-action' }, picture(image), el('span', null, text)), callback, STRICT));
  }
  addLink(options: LinkOptions): this {
    const { label, name, value, data, css, callback } = options;
    const link = el('span', { class: 'link-text', name }, value);
    // Compared with null and undefined instead of tested for truth, so that 0, false or an empty
    // text are kept as data.
    if (data !== undefined && data !== null) link.setAttribute('data-val', String(data));
    // A centred link shows its value alone, even if a label is given.
    const hasText = label !== undefined && !options.center;
    const row = el('div', { class: 'link-item row-box' }, hasText && el('span', { class: 'texts' }, label), link);
    row.classList.toggle('open-bottom', !!options.removeBorderBottom);
    row.classList.toggle('center', !!options.center);
    Object.assign(row.style, css);
    tap(row, () => callback?.(), { stopPropagation: true });
    return this.join(row, options.removeBorderTop);
  }

  // Rows with a value

  addSwitch(options: SwitchOptions): this {
    return this.join(switchField(options), options.removeBorderTop);
  }
  addSelect(options: SelectOptions): this {
    // Without entries there is no row at all, and `getValue` then gives an empty text for that
    // name.
    return options.list?.length ? this.add(selectField(options)) : this;
  }
  /** @deprecated Use `addSelect`. */
  addImgSelect(
    name: string,
    label: Child,
    list: Choice[],
    value?: unknown,
    callback?: SelectOptions['callback'],
  ): this {
    warn('addImgSelect', 'addSelect');
    return this.addSelect({ name, label, list, value, callback });
  }
  addDropdown(name: string, label: Child, list: Choice[], value?: unknown, callback?: SelectOptions['callback']): this {
    return this.add(dropdownField({ name, label, list, value, callback }));
  }
  addRadioGroup(
    name: string,
    label: Child,
    value: unknown,
    list: RadioOptions['list'],
    callback?: RadioOptions['callback'],
  ): this {
    return this.add(radioGroup({ name, label, value, list, callback }));
  }
  addTextArea(
    name: string,
    label?: Child,
    value?: string,
    resetText?: Child,
    placeholder?: string,
    inputCallback?: AreaOptions['inputCallback'],
    enterCallback?: AreaOptions['enterCallback'],
  ): this {
    return this.add(textArea({ name, label, value, resetText, placeholder, inputCallback, enterCallback }));
  }
  addInputText(options: TextOptions): this {
    return this.add(textField(options));
  }
  /** @deprecated Use `addInputText`. */
  addTextInput(
    name: string,
    label?: Child,
    value?: TextOptions['value'],
    placeholder?: string,
    enterCb?: TextOptions['enterCb'],
    type?: string,
  ): this {
    warn('addTextInput', 'addInputText');
    return this.addInputText({ name, label, value, placeholder, enterCb, type });
  }
  addPasswordInput(options: PasswordOptions): this {
    return this.add(passwordField(options));
  }
  addInputRange(options: RangeOptions): this {
    const stepper = new Stepper(options);
    this.steppers.push(stepper);
    this.add(stepper.row);
    // The group is known once the row has been added, so the class has to come after `add`. In an
    // inline part it marks the whole shared line.
    stepper.row.parentElement?.classList.add('hysteresis');
    return this;
  }
  /** New bounds for every number of the form. */
  updateInputRange(lower?: number, upper?: number): this {
    // Replaces the bounds that each stepper was created with: a field from 0 to 2 can reach 101
    // after a call with 0 and 101.
    for (const stepper of this.steppers) stepper.setBounds(lower, upper);
    return this;
  }

  /** Adds a row that may stand directly under the one before it. */
  private join(row: HTMLElement, joined = false): this {
    // The class belongs to the group around the row, which exists for it after this call.
    this.add(row);
    if (joined) row.parentElement?.classList.add('joined-top');
    return this;
  }
}

const warn = (old: string, current: string): void => XC.debugf(`${old} is deprecated, use ${current}`, 'warn');
