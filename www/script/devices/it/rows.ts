/** The rows of IT devices. Only switches, dimmers and sensors report a state. */
import { own } from '../../core/own';
import type { StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import { type ButtonLine, ButtonRow, DimmerRow, onOrOff, plainLook, StateRow, SwitchRow, stateLook } from '../kit/rows';
import { NO_READS, type ReadPlan } from '../reads';
import { commandOf } from '../state-control';

/** Milliseconds until a dimmed lamp is read, and until it is read again: its gateway may hear late of its new level. */
const READ = 2000;

export class MItSwitchListItemView extends SwitchRow {
  protected readonly look = stateLook('switchState');
  protected override readonly state = 'switchState';
}

export class MItDimmerListItemView extends DimmerRow {
  protected readonly look = stateLook('dimmerState', 'dimmer', onOrOff);
  protected override readonly level = 'dimmerState';
  /** Lasts until a dimmed lamp is read for the second time. */
  private settling?: Scope;

  /** Receivers switch first and take the level afterwards. */
  protected override dimTo(level: number): void {
    this.settling?.end();
    const settling = this.scope.child();
    this.settling = settling;
    const settle = (): void => void settling.after(2 * READ, () => settling.end());
    this._states.exec({ value: level ? 'on' : 'off' }, () => this._states.exec(commandOf('dimTo', level), settle));
  }
  /** A lamp that is switched on tells its full level first. The slider stays where it was let go. */
  protected override follow(state: string, draw: (value: StateValue) => void): void {
    super.follow(state, (value) => {
      if (value !== 100 || this.settling?.ended !== false) draw(value);
      else this._refreshIcon();
    });
  }
  protected override _commandFailed(): void {
    this.settling?.end();
    super._commandFailed();
  }
  protected override readsAfter(command: string): ReadPlan {
    return command === 'dimTo' ? { waits: [READ, READ] } : NO_READS;
  }
}

export class MItBlindListItemView extends ButtonRow {
  protected readonly look = plainLook('shutter');
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_up', 'on'],
    ['btn_down', 'off'],
  ];
}

export class MItThermoListItemView extends ButtonRow {
  protected readonly look = plainLook('heater', 'heater');
  protected override readonly hasButtonsBeside = true;
  protected readonly buttons: readonly ButtonLine[] = [
    ['icons/brightness/on.png', 'on'],
    ['icons/brightness/off.png', 'off'],
  ];
}

/** Bells and buttons look the same whatever they report. */
const sensorLooks: Record<string, ReturnType<typeof plainLook>> = {
  bell: plainLook('bell', 'bell'),
  button: plainLook(),
  door: stateLook('doorState'),
  window: stateLook('windowState'),
  motion: stateLook('motionState'),
};

export class MItSensorListItemView extends StateRow {
  protected readonly look = own(sensorLooks, this._device.info.data) ?? stateLook('state');
}
