/** The rows of Z-Wave devices. Their states and commands are named by the device's own data points. */
import { alarmOf, channelOf, type Point } from '../../../modules/gateway/systems/zwave';
import { MUI } from '../../ui/mui';
import {
  type ButtonLine,
  ControlRow,
  type Look,
  onOffLook,
  onOrOff,
  plainLook,
  shadingLook,
  stateLook,
  stepButton,
  type ValueLine,
} from '../kit/rows';
import { pollNode } from './poll';

/**
 * Base of the rows below. It turns a data point into the name of the device's own channel, and has
 * the node polled for its states each time a row has been rendered.
 */
abstract class ZwaveRow extends ControlRow {
  /**
   * Address, instance and data point joined by dots, such as 5.0.37 for a switch. A device without
   * a fitting data point yields a name that ends in a dot, such as 5.0., and no error. Field
   * initialisers call this, so _device has to be set by the base constructor.
   */
  protected channel(point: Point): string {
    return channelOf(this._device.info, point);
  }
  protected override _onRendered(): void {
    super._onRendered();
    pollNode(this._device, this.scope);
  }
}

export class MZwaveSensorListItemView extends ZwaveRow {
  private readonly alarm = alarmOf(this._device.info);
  /**
   * Must stay below alarm, since fields are initialised in order and this one reads it. With a
   * known kind, the state on shows that kind and any other state shows ok. Without one, a fixed
   * picture is shown.
   */
  protected readonly look: Look = this.alarm.kind
    ? stateLook(this.alarm.channel, this.alarm.kind, (state) => (state === 'on' ? this.alarm.kind! : 'ok'))
    : { states: [this.alarm.channel], picture: () => 'icons/undefined.png' };
  protected override readonly values: readonly ValueLine[] = [[this.channel('temperature'), '°C']];
}

export class MZwavePowerListItemView extends ZwaveRow {
  private readonly state = this.channel('switch');
  protected readonly look = onOffLook(this.state, 'energymeter');
  protected override readonly values: readonly ValueLine[] = [[this.channel('power'), 'W', undefined, '']];

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, this.state);
  }
  /**
   * A toggle needs no knowledge of the present state, which may be stale until the node has been
   * polled.
   */
  protected override turn(): void {
    this.send(`toggle@${this.state}`);
  }
}

export class MZwaveDimmerListItemView extends ZwaveRow {
  private readonly level = this.channel('level');
  protected readonly look = onOffLook(this.level, 'dimmer');

  /**
   * The channel holds a level and not on or off, so the switch is told how to read it.
   */
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, this.level, (level) => onOrOff(level) === 'on');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addLevel(container, { state: this.level }, (level) => this.send(`valueTo@${this.level}`, level));
  }
  protected override turn(): void {
    this.send(`toggle@${this.level}`);
  }
}

export class MZwaveShutterListItemView extends ZwaveRow {
  private readonly level = this.channel('level');
  /** A Z-Wave shutter tells how far it is open. */
  protected readonly look = shadingLook(this.level, 'shutter', ['on', 'middle', 'off', 'on']);

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    // Only a tablet gets the two step buttons in the row. Elsewhere they are left to the detail
    // view, which has its own.
    const steps: ButtonLine[] = [
      stepButton('btn_stepup', `stepUp@${this.level}`),
      stepButton('btn_stepdown', `stepDown@${this.level}`),
    ];
    this.addButtons(container, [
      ...(MUI.device === 'tablet' ? steps : []),
      ['btn_up', `up@${this.level}`],
      ['btn_stop', `off@${this.level}`],
      ['btn_down', `down@${this.level}`],
    ]);
  }
}

export class MZwaveThermoListItemView extends ZwaveRow {
  private readonly mode = this.channel('mode');
  private readonly target = this.channel('target');
  protected readonly look = plainLook('heater');

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, this.mode, (mode) => mode !== 'off');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addLevel(container, { state: this.target, range: [10, 30], unit: '°C' }, (target) =>
      this.send(`setTo@${this.target}`, target),
    );
  }
  /**
   * Uses the same test as the switch above: off leads to heating, and every other mode, an unknown
   * one included, leads to off.
   */
  protected override turn(): void {
    const command = this._states.get(this.mode) === 'off' ? 'thermoModeHeat' : 'thermoModeOff';
    this.send(`${command}@${this.mode}`);
  }
}
