/** The rows of IT devices. Only switches, dimmers and sensors report a state. */
import { own } from '../../core/own';
import type { StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import { type ButtonLine, ButtonRow, DimmerRow, onOrOff, plainLook, StateRow, SwitchRow, stateLook } from '../kit/rows';
import { NO_READS, type ReadPlan } from '../reads';
import { commandOf } from '../state-control';

/** Milliseconds until a dimmed lamp is read. */
const READ = 2000;

export class MItSwitchListItemView extends SwitchRow {
  protected readonly look = stateLook('switchState');
  protected override readonly state = 'switchState';
}

export class MItDimmerListItemView extends DimmerRow {
  protected readonly look = stateLook('dimmerState', 'dimmer', onOrOff);
  protected override readonly level = 'dimmerState';
  /** Lasts until a dimmed lamp was read. */
  private settling?: Scope;
  /** Whether what it has told last is its full level, which isn't drawn meanwhile. */
  private isFull = false;

  /** Receivers switch first and take the level afterwards. */
  protected override dimTo(level: number): void {
    this.settling?.end();
    const settling = this.scope.child();
    this.settling = settling;
    const settle = (): void => {
      // What it has told before was that it was switched on. Its own level may still be on its way when the time is over.
      settling.after(READ, () => {
        this.isFull = false;
      });
      settling.after(2 * READ, () => {
        settling.end();
        if (this.isFull) this._onUpdate(this.level);
      });
    };
    this._states.exec({ value: level ? 'on' : 'off' }, () => this._states.exec(commandOf('dimTo', level), settle));
  }
  /** A lamp that is switched on tells its full level first. The slider stays where it was let go. */
  protected override follow(state: string, draw: (value: StateValue) => void): void {
    super.follow(state, (value) => {
      this.isFull = value === 100 && this.settling?.ended === false;
      if (this.isFull) this._refreshIcon();
      else draw(value);
    });
  }
  protected override _commandFailed(): void {
    this.settling?.end();
    super._commandFailed();
  }
  protected override readsAfter(command: string): ReadPlan {
    return command === 'dimTo' ? { waits: [READ] } : NO_READS;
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
