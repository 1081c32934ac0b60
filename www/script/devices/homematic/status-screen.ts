/** A detail screen that lists what was known of a device or a group of devices when it opened. The values stay live. */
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
  /** Listed only when there is trouble, or also when it isn't known; others when they are known. */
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

  protected renderControls(root: HTMLElement): void {
    const place = el('div', { class: 'device-measures' });
    root.append(place);
    const lines = this.lines.filter((line) => this.isListed(line));
    if (!lines.length) return void new MFormBuilder().addInfo(text('no_data'), undefined, true).appendTo(place);
    const items = lines.map(({ state, label, icon }) => ({
      type: state,
      text: wordFor(label),
      ...(icon && { icon }),
    }));
    const list = new MStateListView().stateNoUpperCase().setLabel(this.caption).setList(items).render(place);
    for (const line of lines) {
      this.follow(line.state, (value) => list.updateStates([{ type: line.state, value: written(line, value) }]));
    }
  }
  private isListed({ state, isTrouble, isAlways }: StatusLine): boolean {
    const value = this._states.get(state);
    return isTrouble ? saysYes(value) : isAlways || (isKnown(value) && value !== '');
  }
}
