/** A detail screen that lists what a device or a group of devices tells of itself, as far as it is known. */
import { isKnown, type StateValue } from '../../core/records';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MStateListView } from '../../ui/widgets';
import { ControlScreen } from '../kit/details';
import { saysYes } from '../state-control';
import { rounded } from './values';

export interface StatusLine {
  state: string;
  /** The last part of the text's key, such as "weatherHum" of "status_weatherHum". */
  label: string;
  unit?: string;
  icon?: string;
  /** In place of the number with its unit, or of the state's own word. */
  write?(value: StateValue): string;
  /** Listed only while there is trouble, or also while nothing is known; others as soon as they are known. */
  isTrouble?: boolean;
  isAlways?: boolean;
}

/** Services send words of their own. What no table has is shown as it came, in capitals. */
export function wordFor(value: string): string {
  const capitals = value.toUpperCase();
  return MUI.text(`status_${value}`, MUI.text(value, MUI.text(capitals, capitals)));
}
export const yesOrNo = (value: StateValue): string => MUI.text(saysYes(value) ? 'yes' : 'no');

export const LOW_BATTERY: StatusLine = { state: 'lowbat', label: 'battery_empty', write: yesOrNo, isTrouble: true };
export const TIMEOUT: StatusLine = { state: 'timeout', label: 'timeout', write: yesOrNo, isTrouble: true };
export const SABOTAGE: StatusLine = { state: 'sabotage', label: 'sabotage', write: yesOrNo, isTrouble: true };

function written({ unit, write }: StatusLine, value: StateValue): string {
  if (!isKnown(value) || value === '') return '?';
  if (typeof value === 'boolean') return yesOrNo(value);
  if (write) return write(value);
  const shown = rounded(value);
  if (unit) return `${shown} ${unit}`;
  return typeof shown === 'number' ? String(shown) : wordFor(String(shown));
}

export abstract class StatusScreen extends ControlScreen {
  protected abstract readonly lines: readonly StatusLine[];
  protected readonly caption?: Markup;
  private place!: HTMLElement;
  private list?: MStateListView;
  private listed = '';

  protected renderControls(root: HTMLElement): void {
    this.place = el('div', { class: 'device-measures' });
    root.append(this.place);
    for (const line of this.lines) {
      this.follow(line.state, (value) => {
        // What was not there when the screen opened comes with the answer of the device.
        if (!this.redraw()) this.list?.updateStates([{ type: line.state, value: written(line, value) }]);
      });
    }
  }

  private isListed({ state, isTrouble, isAlways }: StatusLine): boolean {
    const value = this._states.get(state);
    return isTrouble ? saysYes(value) : isAlways || (isKnown(value) && value !== '');
  }
  /** False when the list has the right lines already. */
  private redraw(): boolean {
    const lines = this.lines.filter((line) => this.isListed(line));
    const listed = lines.map(({ state }) => state).join(' ') || 'nothing';
    if (listed === this.listed) return false;
    this.listed = listed;
    this.place.replaceChildren();
    if (!lines.length) {
      new MFormBuilder().addInfo(text('no_data'), undefined, true).appendTo(this.place);
      return true;
    }
    const items = lines.map(({ state, label, icon }) => ({
      type: state,
      text: wordFor(label),
      ...(icon && { icon }),
    }));
    this.list = new MStateListView().stateNoUpperCase().setLabel(this.caption).setList(items).render(this.place);
    this.list.updateStates(
      lines.map((line) => ({ type: line.state, value: written(line, this._states.get(line.state)) })),
    );
    return true;
  }
}
