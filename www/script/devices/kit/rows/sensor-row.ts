/** The row of a sensor: its state as a picture, measured values, and warnings of battery, housing and radio link. */
import { own } from '../../../core/own';
import { type DeviceInfo, isBehindCloud, isKnown, type StateValue } from '../../../core/records';
import { el } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { isTrue } from '../../state-control';
import { foundLook, type Look, stateLook } from '../looks';
import { homematicType } from '../sensor-types';
import { StateRow, type ValueLine, type WarningLine } from './state-row';

const TROUBLES: WarningLine[] = [
  ['timeout', 'icons/sensors/timeout.png', 'timeout'],
  ['lowbat', 'icons/sensors/battery.png', 'low_bat'],
  ['sabotage', 'icons/warning.png', 'sabotage'],
];

/** Only the K2+ and the cloud have a state for each trouble; the others name it in one common state. */
export function sensorWarnings(info: DeviceInfo): WarningLine[] {
  if (info._ver === 'k2+' || isBehindCloud(info)) return TROUBLES;
  return TROUBLES.map(([, picture, word]) => ['error', picture, word]);
}

const isPercentage = (value: StateValue): boolean => value !== '' && Number(value) >= 0 && Number(value) <= 100;

/** Pictures of fill levels, from the highest percentage. */
const LEVELS: [from: number, picture: string][] = [
  [60, 'full'],
  [30, 'middle'],
  [10, 'low'],
  [0, 'empty'],
];
const levelPicture = (level: StateValue): StateValue =>
  (isPercentage(level) && LEVELS.find(([from]) => Number(level) >= from)?.[1]) || level;

const plain = stateLook('state', homematicType);
const wet = foundLook('water', homematicType, 'water');
const WATER: Record<string, string> = { dry: 'ok', wet: 'water' };
const looks: Record<string, Look> = {
  water: stateLook('state', homematicType, (state) => own(WATER, state) ?? state),
  capacity: stateLook('state', homematicType, levelPicture),
  ip_pmfs: stateLook('powerMainsFailure', 'energymeter_s', (failed) => (isTrue(failed) ? 'on' : 'off')),
  ip_water: {
    states: ['water', 'moisture'],
    picture: (info, water, moist) => wet.picture(info, isTrue(moist) ? true : water!),
  },
  ip_siren: {
    states: ['state'],
    picture: (info, state) => plain.picture(info, isKnown(state) ? state : 'stateless'),
  },
  ip_multi_input_bat: {
    states: ['state'],
    picture: (info, state) => plain.picture(info, info._target === 'contact' ? state! : 'stateless'),
  },
};

const values: Record<string, ValueLine[]> = {
  capacity: [['state', '%', (level) => (isPercentage(level) ? level : '?')]],
  lux: [['state', 'lx']],
};

export class MSensorListItemView extends StateRow {
  protected readonly look: Look = own(looks, this._device.info.data) ?? plain;
  protected override readonly warnings: readonly WarningLine[] = sensorWarnings(this._device.info);
  protected override readonly values: readonly ValueLine[] = own(values, this._device.info.data) ?? [];

  protected override _hasDetailView(): boolean {
    const { data, commands } = this._device.info;
    return data === 'ip_siren' && (!this._isCloudDevice || !!commands);
  }
  /** Sensors that can be switched off tell whether they watch. */
  protected override _renderRightItem(container: HTMLElement): void {
    const mark = el('img', { class: 'device-row-mark', alt: '', hidden: true });
    container.append(mark);
    this.follow('active', (active) => {
      if (!isKnown(active)) return;
      mark.src = MUI.icon(`icons/sensors/${isTrue(active) ? 'ok' : 'error'}.png`);
      mark.hidden = false;
    });
  }
}
