/** The rows of Elero devices. They tell nothing by themselves, so each command is followed by a read. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceCommand } from '../../core/records';
import { type ButtonLine, ControlRow, type Look, onOffLook, shadingLook, stateLook, stepButton } from '../kit/rows';
import { AT_ONCE, NO_READS, type ReadPlan } from '../reads';
import { commandOf } from '../state-control';
import { LEVELS, RADIO_MOVES, SILENT_DOWN, SILENT_UP, STOP } from './buttons';
import { drawMode, ROW_MODES } from './mode';
import { OutcomeRing } from './outcome';
import { CommandQueue } from './queue';

const SILENT: readonly ButtonLine[] = [SILENT_UP, STOP, SILENT_DOWN];
const DIMMING: readonly ButtonLine[] = [...LEVELS, stepButton('btn_up', 'stepUp'), stepButton('btn_down', 'stepDown')];
/** Kinds of shade with buttons; others have only the line for the automatic mode. */
const WITH_BUTTONS = ['shutter', 'silentShutter', 'awning', 'blind', 'roller', 'flyscreen'];

/**
 * Base of the rows: it reads at once after a command, and can add the line for the automatic mode.
 */
abstract class EleroRow extends ControlRow {
  protected override readonly reads = AT_ONCE;

  protected addMode(container: HTMLElement): void {
    // `drawMode` hands back the function that shows a mode, and `follow` ties it to the state
    // 'mode'.
    this.follow(
      'mode',
      drawMode(container, ROW_MODES, () => this.toggleMode()),
    );
  }
  protected toggleMode(): void {
    // Goes to the inherited `send`, past what a subclass makes of it. In the dimmer's queue a
    // toggle would take the place of the steps that still wait.
    super.send('toggle');
  }
}

export class MErBlindListItemView extends EleroRow {
  /** A motor behind an EnOcean module: it tells how far it is open, has no modes and always travels silently. */
  private readonly isEnOcean = this._device.info.data === 'elero_R10';
  /**
   * Needs `isEnOcean`, which therefore stands above it: fields are set in the order in which they
   * are written.
   */
  protected readonly look: Look = this.isEnOcean
    ? shadingLook('position', ({ _target }) => _target || 'shutter', ['on', 'middle', 'off'])
    : shadingLook('pos', ({ _target, data }) => _target || (data === 'silentShutter' ? 'shutter' : data));
  private readonly outcome = new OutcomeRing(this.scope);
  private readonly queue = new CommandQueue((command, next) => this.carryOut(command, next));

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const { data = '', _subtype } = this._device.info;
    const lines = this.isEnOcean || _subtype === 'silentShutter' ? SILENT : RADIO_MOVES;
    // 'elero_R10' isn't among the kinds with buttons, so the EnOcean motor is let through by its
    // own check.
    if (this.isEnOcean || WITH_BUTTONS.includes(data)) {
      this.addButtons(container, lines);
      // Must come right after the buttons and before the mode line, because the ring counts back
      // from the end of the container. With four children, three of them buttons and "stop" the
      // second, it takes index 4 - 3 + 1 = 2. One more child behind them would move the ring to
      // the button after "stop".
      this.outcome.surround(container, lines);
    }
    if (!this.isEnOcean) this.addMode(container);
  }

  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    this.queue.take(commandOf(value, ext));
  }
  protected override toggleMode(): void {
    // Past the queue, but with the ring. There is no `next`, so the answer to a toggle doesn't set
    // the queue going.
    this.carryOut({ value: 'toggle' });
  }
  private carryOut(command: DeviceCommand, next?: () => void): void {
    this.outcome.show('sent');
    this._states.exec(command, () => {
      next?.();
      this.outcome.show('taken');
    });
  }
  /** The ring around "stop" tells the failure; there is no notice. */
  protected override _commandFailed(): void {
    // Also marks the queue as idle. Without that, the next tap would wait for an answer that never
    // comes, unless it is "stop".
    this.queue.clear();
    // The failure may arrive when the row is already gone.
    if (!this.scope.ended) this.outcome.show('failed');
  }
}

export class MErDimmerListItemView extends EleroRow {
  protected readonly look = onOffLook('pos', 'dimmer');
  /**
   * Three quick taps on 'stepUp' send the first at once and keep two waiting. Each answer sends
   * the next one, and the third answer finds the queue empty and asks for the states.
   */
  private readonly queue = new CommandQueue(
    (command, next) => this._states.exec(command, next),
    () => CommandHandler.getStatesForDevice(this._device),
  );

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addButtons(container, DIMMING);
    this.addMode(container);
  }
  protected override send(value: string): void {
    this.queue.take({ value });
  }
  /** The queue reads once, when its last command has been taken. */
  protected override readsAfter(command: string): ReadPlan {
    // A toggle doesn't pass through the queue, so it has to bring its own read.
    return command === 'toggle' ? this.reads : NO_READS;
  }
  protected override _commandFailed(): void {
    // Empties the queue first, then leaves the failure to the inherited handling. Clearing doesn't
    // count as the queue's end, so it starts no read.
    this.queue.clear();
    super._commandFailed();
  }
}

export class MErHeaterListItemView extends EleroRow {
  /**
   * `Number` lets 50 and "50" both become 'middle'. Other levels are handed on as they are.
   */
  protected readonly look = stateLook('pos', 'heater_er', (level) => (Number(level) === 50 ? 'middle' : level));

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addButtons(container, LEVELS);
    this.addMode(container);
  }
}

export class MErSwitchListItemView extends EleroRow {
  protected readonly look = onOffLook('pos', ({ _target }) => _target || 'switch');

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'pos');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addMode(container);
  }
  protected override turn(on: boolean): void {
    // Off is sent as 'stop', just as the test buttons in the settings do it.
    this.send(on ? 'on' : 'stop');
  }
}
