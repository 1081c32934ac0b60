/** The two kinds of fan under one set of words: what their states are called, and what they are told. */
import { type DeviceCommand, type DeviceInfo, type DeviceRecord, isKnown, type StateValue } from '../../core/records';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import type { ReadPlan } from '../reads';
import { MStateControl, numberIn } from '../state-control';
import { isAtGateway, reasonOf } from './fans';

interface Words {
  temperature: string;
  humidity: string;
  supplyHumidity: string;
  level: string;
  manual: string;
  automatic: string;
  standby: string;
  toLevel(level: number): DeviceCommand;
  toAutomatic: DeviceCommand;
  up: DeviceCommand;
  down: DeviceCommand;
}

const DIRECT: Words = {
  temperature: 'tempOut',
  humidity: 'humIn',
  supplyHumidity: 'humOut',
  level: 'level',
  manual: 'MANUAL',
  automatic: 'AUTOMATIC',
  standby: 'STANDBY',
  toLevel: (level) => ({ value: 'setLevel', ext: level }),
  toAutomatic: { value: 'setAutomatic' },
  up: { value: 'setNextLevel' },
  down: { value: 'setPreviousLevel' },
};
const AT_GATEWAY: Words = {
  temperature: 'temperature2',
  humidity: 'humidity',
  supplyHumidity: 'humidity2',
  level: 'state',
  manual: 'manu',
  automatic: 'auto',
  standby: 'standby',
  toLevel: (level) => ({ value: 'level', ext: level ? String(level) : 0 }),
  toAutomatic: { value: 'mode', ext: 'auto' },
  up: { value: 'up' },
  down: { value: 'down' },
};

export const wordsOf = (info: DeviceInfo): Words => (isAtGateway(info) ? AT_GATEWAY : DIRECT);

/** Standby, which is 0, and five more. Above the last comes the first. */
const LEVELS = 6;
/** By then the fan has changed its speed, and says so. */
export const AFTER_COMMAND: ReadPlan = { waits: [1000] };

export class FanControl {
  private readonly words: Words;
  private readonly states: MStateControl;
  /** The level to which the commands that are under way will lead. */
  private aim = 0;
  private isUnderWay = false;

  constructor(
    private readonly device: DeviceRecord,
    waiting: (isWaiting: boolean) => void,
  ) {
    this.words = wordsOf(device.info);
    this.states = new MStateControl(
      device,
      (error) => this.failed(error),
      (isWaiting) => {
        this.isUnderWay = isWaiting;
        waiting(isWaiting);
      },
    );
  }

  toLevel(level: number): void {
    this.send(this.words.toLevel(level), level);
  }
  toAutomatic(): void {
    this.send(this.words.toAutomatic);
  }
  /** Quick fingers tap again before the fan has answered. */
  step(by: 1 | -1): void {
    const from = this.isUnderWay ? this.aim : this.level;
    this.send(by > 0 ? this.words.up : this.words.down, (from + by + LEVELS) % LEVELS);
  }
  private get level(): number {
    return numberIn(this.states.get(this.words.level)) ?? 0;
  }

  /** What the fan has taken is shown before it tells so itself. */
  private send(command: DeviceCommand, level?: number): void {
    const { words, states } = this;
    this.aim = level ?? this.level;
    states.exec(command, () => {
      states.set('mode', level === undefined ? words.automatic : level ? words.manual : words.standby);
      if (level !== undefined) states.set(words.level, level);
    });
  }
  private failed(error: unknown): void {
    const { index, info } = this.device;
    if (isAtGateway(info)) MNoty.about(index).warning(text('error_ip_device_not_reachable'));
    else MNoty.about(index).error(text('errorFanCommand', reasonOf(error)));
  }
}

/** What the fan's six lamps show: a mode that has a pattern of its own, or else the level. */
export function lampsFor(mode: StateValue, level: StateValue): [kind: 'mode' | 'level' | '', value?: StateValue] {
  if (/^(auto(matic)?|frost_protection|night_(in|out)|flap_closed|error)$/i.test(String(mode))) return ['mode', mode];
  return isKnown(level) && level !== '' ? ['level', level] : [''];
}

export const isAutomatic = (mode: StateValue): boolean => /^auto(matic)?$/i.test(String(mode));
/** A level that has not come in yet is none. */
export const isStandby = (mode: StateValue, level: StateValue): boolean =>
  !isAutomatic(mode) && isKnown(level) && !Number(level);
export const fanPicture = (mode: StateValue, level: StateValue): string =>
  `icons/ventilation/fan${isAutomatic(mode) || Number(level) >= 1 ? '_on' : ''}.png`;

export function valueWithUnit(value: StateValue, unit: string): string {
  if (numberIn(value) === null) return '-';
  return `${MUI.getLang() === 'de' ? String(value).replace('.', ',') : value} ${unit}`;
}
