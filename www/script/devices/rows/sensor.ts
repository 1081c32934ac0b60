/** The row of a sensor: its state as a picture, measured values, and warnings of battery, housing and radio link. */
import { type DeviceInfo, type DeviceRecord, isKnown, type StateValue } from '../../core/records';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { type Look, plainLook, stateLook } from '../kit/looks';
import { StateRow, type ValueLine, type WarningLine } from '../kit/rows/state-row';
import { isTrue } from '../state-control';

const TROUBLES: WarningLine[] = [
  ['timeout', 'icons/sensors/timeout.png', 'timeout'],
  ['lowbat', 'icons/sensors/battery.png', 'low_bat'],
  ['sabotage', 'icons/warning.png', 'sabotage'],
];

/** Only the K2+ and the cloud have a state for each trouble; the others name it in one common state. */
export function sensorWarnings(info: DeviceInfo): WarningLine[] {
  if (info._ver === 'k2+' || info.sys === 'cloudservice') return TROUBLES;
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

type SensorLook = (folder: string) => Look;
const looks: Record<string, SensorLook> = {
  water: (folder) => stateLook('state', folder, (state) => (state === 'dry' ? 'ok' : state)),
  capacity: (folder) => stateLook('state', folder, levelPicture),
  ip_pmfs: () => stateLook('powerMainsFailure', 'energymeter_s', (failed) => (isTrue(failed) ? 'on' : 'off')),
  ip_water: (folder) => {
    const { picture } = stateLook('water', folder, (wet) => (isTrue(wet) ? 'water' : 'ok'));
    const states = ['water', 'moisture'];
    return { states, picture: (info, water, moist) => picture(info, isTrue(moist) ? true : water!) };
  },
  ip_siren: (folder) => ({
    states: ['state'],
    picture: (info, state) => stateLook('state', folder).picture(info, isKnown(state) ? state : 'stateless'),
  }),
  ip_multi_input_bat: (folder) => ({
    states: ['state'],
    picture: (info, state) =>
      (info._target === 'contact' ? stateLook('state', folder) : plainLook(folder)).picture(info, state!),
  }),
};

const values: Record<string, ValueLine[]> = {
  capacity: [['state', '%', (level) => (isPercentage(level) ? level : '?')]],
  lux: [['state', 'lx']],
};

export class MSensorListItemView extends StateRow {
  protected readonly look: Look;
  protected override readonly warnings: readonly WarningLine[] = sensorWarnings(this._device.info);
  protected override readonly values: readonly ValueLine[] = values[this._device.info.data ?? ''] ?? [];

  /** The sensor type names the folder of the row's pictures. A stateless row shows no live state in them. */
  constructor(device: DeviceRecord, sensorType = '', isStateless = false, addLocation = false) {
    super(device, addLocation);
    const lookOf = isStateless ? plainLook : looks[device.info.data ?? ''];
    this.look = lookOf?.(sensorType) ?? stateLook('state', sensorType);
  }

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
