/**
 * A detail screen that is put together from blocks, each added by one line. The screens for shades, thermostats and
 * lights are made of them; a family adds its own below.
 */
import type { DeviceCommand, StateValue } from '../../../core/records';
import { type Child, el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MStateListView, MSwitchView } from '../../../ui/widgets';
import { DeviceScreen } from '../../details/device-screen';
import { type ButtonLine, drawButtons, drawModes } from '../buttons';
import { cloudLevels, drawLevel, type Level } from '../level';
import { setAndSend } from '../send';
import { type MeasureLine, measureText } from './measures';
import type { ModeRow } from './modes';

export abstract class ControlScreen extends DeviceScreen {
  render(root: HTMLElement): void {
    root.classList.add('device-detail');
    this.renderControls(root);
    this.renderMore(root);
    this.nameControls(root);
    this._registerForStateUpdates();
    this.fetchStates(root);
  }
  protected abstract renderControls(root: HTMLElement): void;
  /** What a family has besides. */
  protected renderMore(_root: HTMLElement): void {}
  /** Screen readers call a slider or switch by the name of its line, or else of the device. */
  private nameControls(root: HTMLElement): void {
    for (const control of root.querySelectorAll('[role=slider]:not([aria-label]), [role=switch]:not([aria-label])')) {
      const line = control.closest('.device-line, .device-level');
      control.ariaLabel = line?.firstElementChild?.textContent || this._device.name;
    }
  }

  /** Devices of clouds list what they understand. All others are known by their kind. */
  protected offers(command: string): boolean {
    return this._device.info.sys !== 'cloudservice' || !!cloudLevels(this._device.info, command);
  }
  protected rangeOf(command: string, [least, most]: readonly [number, number] = [0, 100]): [number, number] {
    const { min = least, max = most } = cloudLevels(this._device.info, command) ?? {};
    return [min, max];
  }

  /** Shows what the user has set at once. It goes back when the command fails. */
  protected set(state: string, shown: StateValue, command: string, ext?: DeviceCommand['ext']): void {
    setAndSend(
      this._device,
      state,
      shown,
      ext === undefined ? { value: command } : { value: command, ext },
      () => this._commandFailed(),
      this.showWaiting,
    );
  }

  // Blocks

  /** Buttons for commands that the device doesn't offer are left out. */
  protected addButtons(container: HTMLElement, lines: readonly ButtonLine[], look = ''): HTMLElement {
    const row = el('div', { class: `device-buttons ${look}`.trim() });
    const offered = lines.filter(([, command]) => this.offers(command));
    drawButtons(row, offered, (value, ext) => this.send(value, ext));
    container.append(row);
    return row;
  }
  /** A name in front of what belongs to it. */
  protected addLine(container: HTMLElement, name: Child, ...children: Child[]): HTMLElement {
    const place = el('div', { class: 'device-line-right' }, ...children);
    container.append(el('div', { class: 'device-line' }, el('span', { class: 'device-line-name' }, name), place));
    return place;
  }
  /** On while the state reads "on"; without a state the switch stays as the user left it. */
  protected addSwitch(
    container: HTMLElement,
    state: string | null,
    turn = (on: boolean): void => this.send(on ? 'on' : 'off'),
    isOn = (value: StateValue): boolean => value === 'on',
  ): MSwitchView {
    const toggle = new MSwitchView().setCallback(turn).render(container);
    if (state) this.follow(state, (value) => toggle.setValue(isOn(value)));
    return toggle;
  }
  protected addModes<Mode extends StateValue>(container: HTMLElement, row: ModeRow<Mode>): void {
    const { name, state, lines, command, chosen } = row;
    const place = this.addLine(container, name && text(name));
    place.classList.add('device-modes');
    const choose = (mode: Mode): void =>
      command ? this.send(command, mode as DeviceCommand['ext']) : this.send(String(mode));
    const show = drawModes(place, lines, row.choose ?? choose);
    const states = typeof state === 'string' ? [state] : state;
    for (const each of states) {
      this.follow(each, (value) => show(chosen ? chosen(...states.map((name) => this._states.get(name))) : value));
    }
  }
  /** The result is the whole block, for a level that only some modes have. */
  protected addLevel(container: HTMLElement, name: Child, level: Level, set: (level: number) => void): HTMLElement {
    const block = el('div', { class: 'device-level' });
    container.append(block);
    this.follow(level.state, drawLevel(block, name, level, set));
    return block;
  }
  protected addMeasures(container: HTMLElement, lines: readonly MeasureLine[]): void {
    const place = el('div', { class: 'device-measures' });
    container.append(place);
    const list = new MStateListView()
      .stateNoUpperCase()
      .setList(lines.map(([type, name]) => ({ type, text: text(name) })))
      .render(place);
    for (const [type, , unit] of lines) {
      this.follow(type, (value) => list.updateStates([{ type, value: measureText(value, unit) }]));
    }
  }
}
