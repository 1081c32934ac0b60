/** The panels of what can be switched, moved, dimmed and heated. */
import { devicemanager } from '../../../../../modules/gateway';
import type { CommandStatusMap } from '../../../../../modules/gateway/kit/kinds';
import type { DeviceInfo, StateValue } from '../../../../core/records';
import { text } from '../../../../ui/markup';
import { type ButtonLine, ON_OFF, plainLook, stateLook } from '../../../kit/details';
import { type Look, onOffLook, withUnknown } from '../../../kit/looks';
import { isTrue, numberIn } from '../../../state-control';
import { MEltakoBaseTestView, stateText, type ToldLine } from './base';

/**
 * Each class fills in what the base panel leaves open: look gives the picture in the box, told the
 * states put into words beside it, and addControls the buttons or the slider. The base follows
 * every state named in look or told and redraws the box when one changes. State names that depend
 * on the device are worked out once, while the panel is made, so drawing and sending agree on
 * them. A blind has no told lines, so its box holds a picture without words.
 */
export class MEltakoBlindTestView extends MEltakoBaseTestView {
  override readonly look = plainLook('blind', 'middle');

  protected override addControls(root: HTMLElement): void {
    this.addButtons(root, [
      ['high', 'up'],
      ['stop', 'stop'],
      ['downwards', 'down'],
    ]);
  }
}

export class MEltakoSwitchTestView extends MEltakoBaseTestView {
  override readonly look: Look = withUnknown(stateLook('state', 'switch'));
  override readonly told: readonly ToldLine[] = [['state', stateText]];

  protected override addControls(root: HTMLElement): void {
    this.addButtons(root, ON_OFF);
  }
}

/** A switch that measures what it feeds. */
export class MEltakoEnergySwitchTestView extends MEltakoSwitchTestView {
  /**
   * Only the name of the state differs from the plain switch, so both fields are replaced and the
   * buttons are inherited.
   */
  override readonly look = withUnknown(stateLook('switchState', 'energymeter'));
  override readonly told = [['switchState', stateText]] as const;
}

/** Dimmers tell their level under one of these names. */
const LEVELS = ['dimmerLevel', 'brightness', 'level'];
/**
 * The order of LEVELS decides if a device lists several: with "level" and "brightness" in its map,
 * "brightness" is used. Without a system, a map or a match the answer is "level".
 */
function levelOf(info: DeviceInfo): string {
  const { status = [] }: CommandStatusMap = devicemanager.getSystem(info)?.DM.getCommandStatusMap(info) ?? {};
  return LEVELS.find((name) => status.some(({ ref }) => ref.value === name)) ?? 'level';
}
/**
 * The value is written as it was told; numberIn only decides whether it counts as a whole number.
 */
const asLevel = (value: StateValue): string =>
  Number.isInteger(numberIn(value)) ? `${value} %` : text('unknown').toString();

export class MEltakoDimmerTestView extends MEltakoBaseTestView {
  /**
   * Has to stand above look and told, which read it while the fields are set from top to bottom.
   */
  private readonly level = levelOf(this._device.info);
  override readonly look = onOffLook(this.level, 'dimmer');
  override readonly told = [[this.level, asLevel]] as const;

  protected override addControls(root: HTMLElement): void {
    const { level: state } = this;
    this.addLevel(root, text('brightness'), { state, unit: '%' }, (level) => this.set(state, level, 'dimTo', level));
  }
}

/** Thermostats by the states and commands of their kind. */
const ACTUAL = ['fhk', 'fhk_old', 'pl_samtemp', 'futh', 'futh_old', 'buth', 'buth_old', 'ftaf'].map(
  (kind) => `eltako_${kind}`,
);

export class MEltakoHeaterTestView extends MEltakoBaseTestView {
  private readonly isActual = ACTUAL.includes(this._device.info.data ?? '');
  private readonly setpoint = this.isActual ? 'actualSetPoint' : 'setpoint';
  override readonly look = plainLook('heater', 'thermo');
  override readonly told = [
    ['temperature', '°C'],
    [this.setpoint, '°C'],
  ] as const;

  /**
   * Mind the case: "eltako_fhk" takes "tempto", "ot_rtronic_rt_b" takes "tempTo", and a kind in
   * neither group, such as "a5-20-04", takes "setTo".
   */
  private get command(): string {
    if (this.isActual) return 'tempto';
    return this._device.info.data === 'ot_rtronic_rt_b' ? 'tempTo' : 'setTo';
  }
  protected override addControls(root: HTMLElement): void {
    const { setpoint: state } = this;
    // Half degrees from 10 to 30 make 41 settings.
    const scale = { state, range: [10, 30], step: 0.5, unit: '°C' } as const;
    this.addLevel(root, text('setpoint'), scale, (degrees) => this.set(state, degrees, this.command, degrees));
  }
}

const SIREN: readonly ButtonLine[] = [
  ['on', 'alertOn'],
  ['off', 'alertOff'],
];
const ALARM: readonly ButtonLine[] = [
  ['activate', 'activate'],
  ['deactivate', 'deactivate'],
  ['alarm', 'triggerAlarm'],
];
/**
 * An unknown state stays "?", so that it isn't told as deactivated.
 */
const asActive = (value: StateValue): ReturnType<typeof stateText> =>
  value === '?' ? '?' : text(isTrue(value) ? 'activated' : 'deactivated');

export class MEltakoAlarmTestView extends MEltakoBaseTestView {
  private readonly isSiren = this._device.info.data === 'eltako_siren';
  override readonly look = withUnknown(stateLook('alarm', 'siren'), 'stateless');
  /**
   * A siren gets no words, only the picture; this needs isSiren to be set first.
   */
  override readonly told: readonly ToldLine[] = this.isSiren ? [] : [['active', asActive]];

  protected override addControls(root: HTMLElement): void {
    this.addButtons(root, this.isSiren ? SIREN : ALARM);
  }
}
