/** The rows of FS20 devices. Switches and dimmers are asked for their state after a command. */
import { own } from '../../core/own';
import { MUI } from '../../ui/mui';
import {
  type ButtonLine,
  ButtonRow,
  ControlRow,
  ON_OFF,
  onOffLook,
  onOrOff,
  plainLook,
  StateRow,
  shownAs,
  stateLook,
  type ValueLine,
} from '../kit/rows';
import { AT_ONCE, NO_READS, type ReadPlan } from '../reads';

export class MFs20SwitchListItemView extends ButtonRow {
  protected readonly look = stateLook('state', 'switch');
  protected readonly buttons = ON_OFF;
  protected override readonly hasButtonsBeside = MUI.device === 'tablet';
  protected override readonly reads = AT_ONCE;
}

export class MFs20DimmerListItemView extends ControlRow {
  protected readonly look = onOffLook('state');
  private showLevel = (_level: number): void => {};

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'state', (level) => onOrOff(level) === 'on');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.showLevel = this.addLevel(container, { state: 'state', step: 10 }, (level) => this.dimTo(level));
    // So its group has switched it.
    this.follow('state', (state) => state === 'on' && this.showLevel(100));
  }
  private dimTo(level: number): void {
    this.send('dimTo', level);
  }
  /** Receivers switch first and take the level afterwards. */
  protected override turn(on: boolean): void {
    const level = on ? 100 : 0;
    this.showLevel(level);
    this._states.exec({ value: on ? 'on' : 'off' }, () => this.dimTo(level));
  }
  protected override readsAfter(command: string): ReadPlan {
    return command === 'dimTo' ? AT_ONCE : NO_READS;
  }
}

export class MFs20ShutterListItemView extends ButtonRow {
  /** The pictures show how far it is closed, the state whether it is open. */
  protected readonly look = stateLook('state', shownAs, (state) => own({ on: 'off', off: 'on' }, state) ?? state);
  protected readonly buttons: readonly ButtonLine[] = [
    ['icons/code/down.png', 'moveDown'],
    ['icons/code/up.png', 'moveUp'],
  ];
}

export class MFS20SensorListItemView extends StateRow {
  /** There is no picture for each temperature. */
  private readonly isMeasuring = this._device.info.data === 'temp';
  protected readonly look = this.isMeasuring ? plainLook() : stateLook('state');
  protected override readonly values: readonly ValueLine[] = this.isMeasuring ? [['state', '°C']] : [];
}
