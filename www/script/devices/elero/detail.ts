/** An Elero shade, also one whose motor is behind an EnOcean module: its position, its steps and its two places. */
import type { DeviceCommand } from '../../core/records';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { STEP_DOWN, STEP_UP } from '../kit/buttons';
import { type ButtonLine, MBlindDetailView, type SliderKind, UP_STOP_DOWN } from '../kit/details';
import { AT_ONCE } from '../reads';
import { isMhz } from '../settings/tables';
import { commandOf } from '../state-control';
import { RADIO_MOVES, SILENT_DOWN, SILENT_UP } from './buttons';
import { DETAIL_MODES, drawMode } from './mode';
import { OutcomeRing } from './outcome';
import { positionName } from './positions';
import { CommandQueue } from './queue';

const SILENT: readonly ButtonLine[] = [SILENT_UP, SILENT_DOWN];
/** Most drives know no position to go to: they go to the nearer end. */
const HALF = 50;

/**
 * The position buttons and `moveTo` end in `send`, which hands a command to the queue; the queue
 * calls `carryOut`, and that reports to the ring. Fields are initialised from top to bottom, so
 * `kind` and `isEnOcean` must stay above the fields that read them.
 */
export class MErBlindDetailView extends MBlindDetailView {
  private readonly kind = this._device.info.data ?? '';
  private readonly isEnOcean = this.kind === 'elero_R10';
  private readonly isSilent = this.isEnOcean || this._device.info._subtype === 'silentShutter';
  private readonly outcome = new OutcomeRing(this.scope);
  private readonly queue = new CommandQueue((command, next) => this.carryOut(command, next));

  protected override readonly reads = AT_ONCE;
  protected override readonly position = this.isEnOcean ? 'position' : 'pos';
  /** The module tells how far the shade is open. */
  protected override readonly isInverted = this.isEnOcean;
  protected override readonly product = isMhz(this._device.info) || this.kind === 'awning' ? this.kind : 'shutter';
  /**
   * Slats need both the kind 'blind' and a target that is 'blind' or not set. A blind with the
   * target 'shutter' gets the shade slider.
   */
  protected override readonly slider: SliderKind =
    this.kind === 'blind' && ['blind', undefined].includes(this._device.info._target) ? 'slats' : 'shade';
  protected override readonly commands = this.isEnOcean ? UP_STOP_DOWN : RADIO_MOVES;
  protected override readonly steps = ['blind', 'flyscreen'].includes(this.kind) ? [STEP_UP, STEP_DOWN] : [];

  protected override renderControls(root: HTMLElement): void {
    // Handed to `drawMode` first but appended last, so that what it holds stands under all the
    // buttons.
    const below = el('div', { class: 'device-buttons' });
    if (!this.isEnOcean) {
      // The toggle goes straight to `carryOut`: it neither waits in the queue nor displaces a
      // command there, and it has no `next` to call.
      const toggle = (): void => this.carryOut({ value: 'toggle' });
      this.follow('mode', drawMode(root, DETAIL_MODES, toggle, below));
    }
    super.renderControls(root);
    if (this.isSilent) this.addButtons(root, SILENT, 'wide');
    this.addPositions(root);
    root.append(below);
  }
  private addPositions(root: HTMLElement): void {
    const [shadow, air] = [positionName('int', this.kind), positionName('tilt', this.kind)];
    // The two buttons come as a pair: if the kind lacks a name for either place, neither is drawn.
    if (!shadow || !air) return;
    new MFormBuilder()
      .beginInline()
      .addButton('int-pos', text(shadow), 'small', () => this.send('doubleDown'))
      .addButton('tilt-pos', text(air), 'small', () => this.send('doubleUp'))
      .endInline()
      .appendTo(root);
  }
  protected override addButtons(container: HTMLElement, lines: readonly ButtonLine[], look?: string): HTMLElement {
    const row = super.addButtons(container, lines, look);
    this.outcome.surround(row, lines);
    return row;
  }

  /**
   * Only the EnOcean module is sent the number itself. For a radio drive 49 becomes 'up', and 50
   * is already 'down'.
   */
  protected override moveTo(position: number): void {
    if (this.isEnOcean) this.send('moveTo', position);
    else this.send(position < HALF ? 'up' : 'down');
  }
  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    this.queue.take(commandOf(value, ext));
  }
  private carryOut(command: DeviceCommand, next?: () => void): void {
    this.outcome.show('sent');
    this._states.exec(command, () => {
      // Called before the check, so that waiting commands still go out when the screen is gone;
      // only the ring needs a living screen.
      next?.();
      if (this.scope.ended) return;
      this.outcome.show('taken');
    });
  }
  /** The ring around "stop" tells the failure, and the slider goes back to where the shade is. */
  protected override _commandFailed(): void {
    // Done before the check, since what waited behind the failed command must not be sent, even
    // after the screen has ended.
    this.queue.clear();
    if (this.scope.ended) return;
    this.outcome.show('failed');
    // `position` is the name of the state, 'pos' or 'position', not a number.
    this._onUpdate(this.position);
  }
}
