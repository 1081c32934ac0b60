/** A row with controls. Families add each by one line, beside the name or below it. */
import { type DeviceCommand, isKnown, type StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { MSliderView } from '../../../ui/controls';
import { el } from '../../../ui/dom';
import { MSwitchView } from '../../../ui/widgets';
import type { ReadPlan } from '../../reads';
import { commandOf, numberIn } from '../../state-control';
import { type ButtonLine, drawButtons, drawModes, type ModeLine } from '../buttons';
import type { Level } from '../level';
import { StateRow } from './state-row';

export abstract class ControlRow extends StateRow {
  /** How the device is read after a command, where that isn't as usual: see `reads.ts`. */
  protected readonly reads?: ReadPlan;
  protected override readonly untold: TextKey = this._isCloudDevice ? 'no_connection' : 'device_offline';
  /** While the row goes back to what was before a failed command. */
  private isRefused = false;

  /** On while the state reads "on"; without a state the switch stays as the user left it. */
  protected addSwitch(
    container: HTMLElement,
    state: string | null,
    isOn = (value: StateValue): boolean => value === 'on',
  ): MSwitchView {
    const toggle = new MSwitchView().setCallback((on) => this.turn(on)).render(container);
    if (state) this.follow(state, (value) => toggle.setValue(isOn(value)));
    return toggle;
  }
  protected addButtons(container: HTMLElement, lines: readonly ButtonLine[]): void {
    drawButtons(container, lines, (value, ext) => this.send(value, ext));
  }
  protected addModes(
    container: HTMLElement,
    state: string,
    lines: readonly ModeLine[],
    choose = (value: string): void => this.send(value),
  ): void {
    this.follow(state, drawModes(container, lines, choose));
  }
  /** The level as text over its slider, whose thumb `placeOf` may put elsewhere. What comes back shows another one. */
  protected addLevel(
    container: HTMLElement,
    { state, range: [least, most] = [0, 100], step = 1, unit = '%' }: Level,
    set: (level: number) => void,
    placeOf = (level: number): number => level,
  ): (level: number) => void {
    const write = (level: StateValue): void => this._refreshDimmingText(level, unit);
    const place = el('div', { class: 'device-row-slider' });
    this._renderDimmingState(container);
    container.append(place);
    const slider = new MSliderView().setRange(least, most).setStep(step).render(place);
    let shown: number | null = null;
    // The last level that came from the device, or that it has confirmed by a word such as "on".
    // A refused command leads back to it.
    let confirmed: number | null = null;
    const show = (level: number | null): void => {
      if (slider.held) return;
      shown = level;
      write(level ?? '?');
      slider.setValue(level === null ? least : placeOf(level));
    };
    slider.setCallback((level) => {
      shown = level;
      write(level);
      set(level);
    }, write);
    this.follow(state, (value) => {
      const level = levelIn(value);
      const isWord = level === null && isKnown(value);
      if (isWord && this.isRefused) return show(confirmed);
      confirmed = isWord ? shown : level;
      if (!isWord) show(level);
    });
    if (shown === null) write('?');
    return show;
  }

  protected turn(on: boolean): void {
    this.send(on ? 'on' : 'off');
  }
  protected send(value: string, ext?: DeviceCommand['ext']): void {
    this._states.exec(commandOf(value, ext));
  }
  protected override _commandFailed(): void {
    this.isRefused = true;
    super._commandFailed();
    this.isRefused = false;
  }
  /** Where the command decides how long the device takes. */
  protected override readsAfter(_command: string): ReadPlan | undefined {
    return this.reads;
  }
}

/** Some devices say "on" and "off" beside levels. "On" tells no level, so the one that is shown stays. */
const levelIn = (value: StateValue): number | null => (value === 'off' ? 0 : numberIn(value));
