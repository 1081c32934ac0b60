/** The rows of the FRITZ!Box's devices. They are read again after each command. */
import { own } from '../../core/own';
import { MUI } from '../../ui/mui';
import { ThermostatRow } from '../kit/lan/thermostat-row';
import { ButtonRow, DimmerRow, MIpListItem, onOffLook, shadingLook } from '../kit/rows';
import { numberIn } from '../state-control';
import { LATER, SHUTTER_MOVES, tellsOpening } from './position';

export class MFritzSwitchListItem extends MIpListItem {
  protected readonly look = onOffLook('state', ({ _target }) => _target || 'switch');

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'state');
  }
  /** The box has one command for on and off. */
  protected override turn(): void {
    this.send('toggle');
  }
}

const LEAST = 5;
const MOST = 28.5;
/** A valve that stays closed or open tells a word for its temperature: where the slider stands then, and its text. */
const ENDS = { off: [LEAST, 'heat_off'], on: [MOST, 'heat_max'] } as const;

export class MFritzThermoListItem extends ThermostatRow {
  protected override readonly failure = 'error_ip_device_not_reachable';
  protected override readonly reads = LATER;
  protected override readonly target = { state: 'state', range: [LEAST, MOST], step: 0.5 } as const;

  protected override followTarget(show: (degrees: number) => void): void {
    this.follow('state', (value) => {
      if (numberIn(value) !== null) return;
      const [degrees, name] = own(ENDS, value) ?? [LEAST, null];
      show(degrees);
      if (name) this._refreshDimmingText(MUI.text(name), '');
      else this._refreshDimmingText('?', '°C');
    });
  }
  protected override heatTo(degrees: number): void {
    this.set(degrees, 'temperature', degrees);
  }
}

export class MFritzShutterListItem extends ButtonRow {
  /** Boxes count how far a shutter is open, unless its record says otherwise. */
  protected readonly look = shadingLook(
    'state',
    ({ _target }) => _target || 'shutter',
    tellsOpening(this._device.info) ? ['on', 'middle', 'off'] : undefined,
  );
  protected override readonly failure = 'error_ip_device_not_reachable';
  protected readonly buttons = SHUTTER_MOVES;
  protected override readonly reads = LATER;

  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MFritzColorlightListItem extends DimmerRow {
  protected readonly look = onOffLook('state', 'dimmer');
  protected override readonly level = 'brightness';
  protected override readonly reads = { waits: [0, 1500] };

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override dimTo(level: number): void {
    this.send('brightness', level);
  }
  protected override turn(on: boolean): void {
    if (!on) this.showLevel?.(0);
    this.send(on ? 'on' : 'off');
  }
  /** Tablets have the switch on the detail screen. */
  protected override _renderRightItem(): void {}
}
