/** The detail screens of blinds and heaters behind a JUNG HOME hub. */
import { DialScreen, MBlindDetailView, modeLines, type ReadPlan, untilChanged } from '../kit/details';
import { NO_READS } from '../reads';
import { numberIn } from '../state-control';

export class MJungHomeBlindDetailView extends MBlindDetailView {
  /**
   * What the user says the drive moves comes before the stored type. The field is read while the
   * object is built, so the base constructor must have set the device by then.
   */
  protected override readonly product = this._device.info._target ?? this._device.info.type ?? 'shutter';
  protected override readonly position = 'state';
  /**
   * Shutters have no slats, so for them null stands in place of a state.
   */
  protected override readonly tilt = this._device.info.type === 'blind' ? 'lamella' : null;
  protected override readonly tiltCommand = 'lamella';
  protected override readonly commands = [];

  protected override readsAfter(command: string): ReadPlan {
    return untilChanged(command === 'lamella' ? 'lamella' : 'state');
  }
  protected override moveTo(position: number): void {
    // A move to where the blind already is would change nothing, and the reads after it wait for
    // "state" to change. With a state of 40, choosing 40 sends nothing.
    if (position !== numberIn(this._states.get('state'))) this.send('position', position);
  }
}

/**
 * Where a picture has another name than its mode, the map gives it: "manual" uses
 * icons/heater/manu.png and manu_active.png, while "auto" uses its own name.
 */
const MODES = [
  {
    name: 'mode',
    state: 'mode',
    command: 'mode',
    lines: modeLines('icons/heater', ['auto', 'manual'], { pictures: { manual: 'manu' } }),
  },
  {
    name: 'presetMode',
    state: 'presetMode',
    command: 'presetMode',
    lines: modeLines('icons/heater', ['eco', 'frost', 'comfort'], {
      pictures: { frost: 'heat-cool', comfort: 'heat' },
    }),
  },
] as const;

export class MJungHomeHeaterDetailView extends DialScreen {
  protected override readonly failure = 'error_ip_device_not_reachable';
  protected override readonly measured = null;
  protected override readonly scale = { range: [5, 30], step: 1 } as const;
  protected override readonly modes = MODES;

  /** A new temperature is shown at once; what a mode does to it shows after a while. */
  protected override readsAfter(command: string): ReadPlan {
    return command === 'temperature' ? NO_READS : { waits: [1000, 2000, 4000, 8000] };
  }
  protected override heatTo(degrees: number): void {
    // The temperature is shown under "state", yet the command is called "temperature".
    this.set('state', degrees, 'temperature', String(degrees));
  }
}
