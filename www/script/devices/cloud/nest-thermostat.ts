/** The row of a Nest thermostat: what it measures, its mode, and one or two set points that move by half degrees. */
import { isTooLate } from '../../core/patience';
import type { StateValue } from '../../core/records';
import type { MImageBtnView } from '../../ui/buttons';
import { type Child, el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { tap } from '../../ui/touch';
import { imageButton } from '../buttons';
import { plainLook, type ReadPlan, StateRow, setAndSend } from '../kit/rows';
import { HEATING, NO_READS } from '../reads';
import {
  inUnit,
  MODES,
  movedTargets,
  NEST_STATES,
  scaleOf,
  type TargetEnd,
  type Targets,
  targetState,
} from './nest-targets';

/** A series of taps becomes one command. */
const QUIET = 1500;
const COMMANDS: Record<TargetEnd, string> = { low: 'tempLowTo', high: 'tempHighTo' };
const SIDES: readonly TargetEnd[] = ['low', 'high'];

/** Over each set point: what the thermostat does, or would do. */
function labelsFor(mode: StateValue, doing: StateValue): Record<TargetEnd, Child> {
  const now = doing === 'heating' ? text('to_heat') : doing === 'cooling' ? text('cool') : null;
  if (mode === 'heat') return { low: now ?? text('heat_set_to'), high: null };
  if (mode === 'cool') return { low: now ?? text('cool_set_to'), high: null };
  if (mode !== 'heat-cool') return { low: null, high: null };
  return now ? { low: now, high: null } : { low: text('to_heat'), high: text('cool') };
}

interface SetPoint {
  button: HTMLElement;
  label: HTMLElement;
  value: HTMLElement;
}

export class MNestThermostatListItemView extends StateRow {
  protected readonly look = plainLook(() => 'nest', 'thermostat');
  protected override readonly untold = 'no_connection';
  /** The set point goes back to the one that the cloud has. */
  protected override readonly failure = null;
  private readonly read = (state: string): StateValue => this._states.get(state);

  private readonly climate = el('span', { class: 'device-row-value' });
  private readonly points = { low: this.setPoint('low'), high: this.setPoint('high') };
  private readonly mode = el('img', { class: 'device-row-mark', alt: '' });
  private readonly lock = el('img', { class: 'device-row-mark', src: MUI.icon('icons/nest/locked.png'), alt: '' });
  private readonly steps: MImageBtnView[] = ([-1, 1] as const).map((direction) =>
    imageButton(direction === 1 ? 'icons/nest/up.png' : 'icons/nest/down.png')
      .countEachTap()
      .setCallback(() => this.step(direction)),
  );

  private chosen: TargetEnd = 'low';
  /** What the user has set and the cloud hasn't got yet. Whatever comes in meanwhile doesn't change it. */
  private change?: { targets: Targets; side: TargetEnd; state: string; at: number; cancel(): void };

  protected override _hasDetailView(): boolean {
    return true;
  }
  /** The row isn't covered: it says "offline" in place of the temperature. */
  protected override isOffline(): boolean {
    return false;
  }

  protected override _renderBottomRow(container: HTMLElement): void {
    const controls = el('div', { class: 'nest-controls' }, this.mode);
    for (const button of this.steps) button.render(controls);
    controls.append(this.lock);
    const targets = el('div', { class: 'nest-targets' }, this.points.low.button, this.points.high.button);
    container.append(this.climate, targets, controls);
    this.followAll(NEST_STATES, () => this.draw());
    // A change made just before the list is left still goes out.
    this.scope.onEnd(() => this.sendChange());
  }
  private setPoint(side: TargetEnd): SetPoint {
    const [label, value] = [el('small'), el('span')];
    const button = tap(el('div', { class: 'nest-target' }, value, label), () => {
      this.chosen = side;
      this.draw();
    });
    return { button, label, value };
  }

  /** The cloud answers before the thermostat has told its new set point. What the row sends itself, it shows already. */
  protected override readsAfter(): ReadPlan {
    return this.change ? NO_READS : HEATING;
  }
  /** Only "heat-cool" has two set points. */
  private get side(): TargetEnd {
    return this.read('hvac_mode') === 'heat-cool' ? this.chosen : 'low';
  }
  private get targets(): Targets {
    const read = (side: TargetEnd): number => Number(this.read(targetState(this.read, side) ?? ''));
    return this.change?.targets ?? { low: read('low'), high: read('high') };
  }

  private draw(): void {
    const { read, side, targets } = this;
    const mode = read('mode');
    const isOffline = read('online') === false;
    fill(this.climate, isOffline ? text('offline') : this.measured());
    this.mode.hidden = !MODES.includes(String(mode));
    if (!this.mode.hidden) this.mode.src = MUI.icon(`icons/nest/${mode}.png`);
    this.lock.hidden = read('is_locked') !== true;
    const isMovable = !isOffline && mode !== 'off' && mode !== 'eco' && !Number.isNaN(targets[side]);
    for (const button of this.steps) button[isMovable ? 'enable' : 'disable']();
    const labels = labelsFor(mode, read('hvac_state'));
    for (const each of SIDES) {
      const { button, label, value } = this.points[each];
      button.hidden = isOffline || (mode !== 'off' && !targetState(read, each));
      button.classList.toggle('active', isMovable && each === side);
      fill(label, labels[each]);
      fill(value, Number.isNaN(targets[each]) ? '-' : targets[each]);
    }
  }
  private measured(): string {
    const { read } = this;
    const unit = scaleOf(read) === 'F' ? 'F' : '°C';
    return `${read(inUnit(read, 'ambient_temperature'))} ${unit}, ${read('humidity')} %`;
  }

  private step(direction: 1 | -1): void {
    const { read, side, change } = this;
    const state = targetState(read, side);
    if (change && change.side !== side) this.sendChange();
    else change?.cancel();
    if (!state) return;
    const targets = movedTargets(read, this.targets, side, direction);
    const at = Date.now();
    this.change = { targets, side, state, at, cancel: this.scope.after(QUIET, () => this.sendChange()) };
    this.draw();
  }
  private sendChange(): void {
    const { change } = this;
    if (!change) return;
    change.cancel();
    const value = change.targets[change.side];
    const command = { value: COMMANDS[change.side], ext: value };
    if (!isTooLate(change.at)) setAndSend(this._device, change.state, value, command, () => this._commandFailed());
    this.change = undefined;
    this.draw();
  }
}
