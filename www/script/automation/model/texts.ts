/** What a device reports and can do, in words: on the cards and in the pickers of tasks, scenes, rules and the alarm. */
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { isTrue } from '../../devices/state-control';
import { lookup } from '../../texts';
import type { TextKey } from '../../texts/keys';
import type { Offer } from './offers';
import { isMeter } from './units';
import { isColour, isNumber, type Part, partsOf, rangeOf } from './values';

type Info = Partial<DeviceInfo>;
type Names = Readonly<Record<string, string>>;

// Tables

/** Commands whose name is not the key of their text. */
const LABELS: Readonly<Record<string, TextKey>> = {
  '3sDown': 'elero_3sDown',
  '3sUp': 'elero_3sUp',
  alertOff: 'disable_alarm',
  alertOn: 'enable_alarm',
  alertToggle: 'toggle_alarm',
  auto: 'setAuto',
  boostOff: 'action_boost_off',
  boostOn: 'action_boost_on',
  closeAS: 'elero_closeAS',
  delInterPos: 'elero_delInterPos',
  delTiltPos: 'elero_delTiltPos',
  dim_to: 'dimTo',
  doubleDown: 'elero_doubleDown',
  doubleUp: 'elero_doubleUp',
  gotoP: 'blind_goto_pos_itec',
  heat_cool: 'heat-cool',
  heaterOff: 'off',
  heaterOn: 'on',
  heaterToggle: 'toggle',
  intrusionAlarmOn: 'alarm_on',
  intrusionAlarmOff: 'alarm_off',
  lamella: 'lamella_position',
  manu: 'setManu',
  move_to: 'moveto',
  moveAS: 'elero_moveAS',
  moveDown: 'movedown',
  moveTo: 'moveto',
  moveUp: 'moveup',
  onoff: 'state',
  partial: 'elero_pos_tilt_shutter',
  preAlarmToggle: 'toggle_prealarm',
  preAlarmOff: 'disable_prealarm',
  preAlarmOn: 'enable_prealarm',
  pulseDown: 'elero_pulseDown',
  pulseUp: 'elero_pulseUp',
  resetPreAlarm: 'reset_prealarm',
  resetAlarm: 'reset_alarm',
  saveP: 'blind_save_pos_itec',
  setBoost: 'action_boost_on',
  setAutomatic: 'setAuto',
  setNextLevel: 'levelUp',
  setPreviousLevel: 'levelDown',
  setColorTemp: 'colorTemperature',
  setInterPos: 'elero_setInterPos',
  setProfile: 'heaterChangeProfile',
  setRGB: 'color',
  setTiltPos: 'elero_setTiltPos',
  setValve: 'valveTo',
  step_down: 'stepDown',
  step_up: 'stepUp',
  stepDown: 'action_stepdown',
  stepUp: 'action_stepup',
  tempDown: 'temperatureDown',
  tempTo: 'temperatureTo',
  tempto: 'temperatureTo',
  tempUp: 'temperatureUp',
  turbo: 'setTurbo',
  winClose: 'action_window_mode_close',
  winOpen: 'action_window_mode_open',
  rotation: 'lamella_position',
  in: 'move_in',
  out: 'move_out',
  silentUp: 'action_silent_up',
  silentDown: 'action_silent_down',
  colorTemp: 'colorTemperature',
  bri: 'dimTo',
  StepUp: 'action_stepup',
  StepDown: 'action_stepdown',
};
const FAN: Names = { up: 'levelUp', down: 'levelDown', level: 'status_fanlevel' };

interface LabelRow {
  of: (info: Info) => boolean;
  labels: Names;
  /** In rules alone, or in tasks and scenes alone. */
  in?: 'rule';
}
/** The first row that fits the device changes the labels. */
const DEVICE_LABELS: LabelRow[] = [
  { of: ({ type }) => type === 'IN', labels: { turbo: 'turbo_1' } },
  {
    of: ({ mod, type }) => mod === 'hautau' && type === 'fan',
    labels: { ...FAN, enableKeys: 'enable_keys', disableKeys: 'disable_keys' },
  },
  {
    of: ({ mod, type }) => mod === 'hautau' && type === 'hscdi',
    labels: { lock: 'parental_control_enable', unlock: 'parental_control_disable' },
  },
  { of: ({ mod, type }) => mod === 'gealan' && type === 'fan', labels: FAN },
  { of: ({ mod }) => !!mod, labels: {} },
  { of: ({ type, data }) => type === 'ER' && data === 'blind', labels: { doubleUp: 'elero_pos_tilt_blind' } },
  { of: ({ type, data }) => type === 'ER' && data === 'awning', labels: { doubleUp: 'elero_pos_tilt_awning' } },
  {
    of: ({ data }) => ['eltako_fsr14', 'eltako_switch', 'eltako_dimmer', 'eltako_blind'].includes(String(data)),
    labels: { lock: 'priority on', unlock: 'priority off' },
    in: 'rule',
  },
];

/** Values whose text has another key. */
const VALUES: Names = {
  true: 'activated',
  false: 'deactivated',
  open: 'opened',
  partly_open: 'partly_opened',
  pulled: 'unlatched',
  state_event: 'state',
  ...Object.fromEntries(
    'N S O W NO NW SO SW'.split(' ').map((wind) => [wind, `compass_direction_${wind.toLowerCase()}`]),
  ),
  no_message: 'no_gardena_message',
};
const DRIVE_VALUES: Names = { partly_open: 'partly_opened', open: 'completely_opened' };
const ROTO_ERRORS = /^(close|tilt|connection|overcurrent|timeout|failure|reserved)_error$/;

/** Channels that read like another one. */
const CHANNELS: Names = {
  switchState: 'state',
  motionState: 'state',
  windowState: 'state',
  onoff: 'state',
  ring: 'status_ring',
  setTempState: 'setpoint',
  currentTempState: 'temp',
  dimmerState: 'level',
  bri: 'level',
  colorTemp: 'colorTemperature',
  blindState: 'position',
  positionState: 'position',
  lamellaState: 'lamella_position',
  heaterState: 'heating',
  winS: 'windS',
  winD: 'wind_direction',
  windD: 'wind_direction',
  windDN: 'wind_direction',
  air: 'pressure',
  muted: 'mute',
  Switch_state: 'state',
  Power_state: 'power',
  Battery_state: 'batterie',
  Temperature_state: 'temp',
  temp_state: 'temp',
  Smoke_state: 'smoke',
  Smoke_Alarm_Test_state: 'smoke_test',
  Tampering_state: 'sabotage',
};
/** States of outside clouds whose name is not the key of their text. */
const CLOUD_CHANNELS: Readonly<Record<string, TextKey>> = {
  co: 'carbonmonoxide',
  voc: 'volatile_organic_compounds',
  dust: 'finedust_25',
  no2: 'nitrogen_dioxide',
  rotation: 'lamella_position',
};
/** Every temperature is told in both scales. */
const SCALED = /^(.*temp.*)_([cf])$/;
/** "lowbat=true": a telegram that would say too little without the state's name. */
const NAMED_WORD = /^(\w+)=(true|false)$/;
const HAUTAU_CHANNELS: Record<string, Names> = {
  fan: { level: 'fanlevel', keys: 'keylock', change: 'filter_change' },
  temperature: { state: 'temp' },
  hscdi: { locked: 'parental_control' },
};
/** The remote control counts its keys the other way round. */
const KRC_KEYS: Names = { 1: '2', 2: '1', 3: '4', 4: '3' };

const UNITS: [unit: string, names: string][] = [
  ['', 'colorTemperature gotoP move_to moveTo moveto profile saveP setProfile alarmDur weekday weekend level'],
  ['mA', 'current meterCurrent'],
  ['Wh', 'energy_counter meterEnergyCounter'],
  ['Hz', 'frequency meterFrequency'],
  ['%', 'hum humidity lamella'],
  ['W', 'meterPower power'],
  ['Volt', 'meterVoltage voltage'],
  ['s', 'onFor'],
  ['mm', 'rain rainC weatherRainC rainfall_yesterday'],
  ['°C', 'target_temp temp tempDown temperature temperature2 temperature_delta tempHighTo tempLowTo tempTo tempUp'],
  ['m/s', 'wind wind_speed'],
  ['km/h', 'windS weatherWindS'],
  ['lx', 'illumination weatherIllu'],
  ['kLx', 's1 s2 s3'],
  ['ppm', 'co2'],
  ['min', 'weatherSunD sun_duration_yesterday set_do_not_disturb run pause'],
  ['°', 'weatherWindD'],
];
const UNIT_OF: Names = {
  ...Object.fromEntries(UNITS.flatMap(([unit, names]) => names.split(' ').map((name) => [name, unit]))),
  'sound index': '',
  'number of blinks': '',
  'illumination raw': 'lx',
  'set temperature': '°C',
};
/** Units that are words. */
const WORDS: Readonly<Record<string, TextKey>> = {
  rain_last_day: 'mm/day',
  rain_last_hour: 'mm/hour',
  remaining_time: 'minutes',
  functionDuration: 'minutes',
};

// Names

/** "Switch(12.3.4.5)": what a Z-Wave device calls its data point, and where that is. */
const POINT = /^([a-z ]+@*)\(\d+.\d+.\d+.*\)/i;
/** "3.0.37", and the commands for it: "toggle@3.0.37". */
const BARE_POINT = /^(?:[a-z ]+@)?\d+\W\d+\W\d+/i;
const keyOf = (name: string): string => name.trim().replace(/\s/g, '_');

const withoutPoint = (name: string): string | null =>
  POINT.test(name) ? name.slice(0, name.indexOf('(')) + name.slice(name.lastIndexOf(')') + 1) : null;

/** Data points have no words of their own, but a name. */
function plainName({ name, ref }: Descriptor): string {
  const plain = withoutPoint(name) ?? ref.value;
  return BARE_POINT.test(plain) ? name : plain;
}

const USES_NAME: ((info: Info, value: string) => boolean)[] = [
  ({ type }) => type === 'FX3',
  ({ type, data }) => type === 'IT' && data === 'shutter',
  // Sockets and lamps with the radio of a shade: "up" switches them on.
  ({ type, data }) => (type === 'RT' || type === 'BK') && (data === 'switch' || data === 'light'),
  ({ type, data = '' }, value) =>
    type === 'ER' && ['switch', 'heater', 'dimmer'].includes(data) && (value === 'toggle' || value === 'stop'),
];

function extractChannel(offer: Descriptor, info?: Info): string {
  const { name } = offer;
  const value = plainName(offer);
  if (!info) return keyOf(value);
  if (USES_NAME.some((uses) => uses(info, value))) return keyOf(name);
  const valve =
    info.type === 'ENOCEAN' && info.data === 'a5-20-04' && own({ open: 'openValve', close: 'closeValve' }, value);
  const light = /light/i.test(info.type ?? '') && own({ up: 'dimUp', down: 'dimDown' }, value);
  return keyOf(valve || light || value);
}

/** Names that are no keys, such as those of a device's own channels, show as they are. */
const say = (key: unknown): string => lookup(String(key));
const levelLabel = ({ data, mod }: Info): string =>
  data === 'd2-20-00' || mod === 'siegenia' ? 'level' : 'dimmerLevel';

// Texts

/** Rules and tasks say the same, but for a few words. */
class SensorTexts {
  constructor(private readonly editor: 'task' | 'rule') {}

  private get isRule(): boolean {
    return this.editor === 'rule';
  }

  /** The name of an event or state. The plain "state" is only named when asked for. */
  channel(offer: Offer, showState = false, info?: Info): string {
    const point = withoutPoint(offer.name);
    const name = point ? keyOf(point) : this.isRule ? extractChannel(offer, info) : keyOf(plainName(offer));
    if (name === 'timeout' || name === 'lowbat') return say(`status_${name}`);
    if (this.isRule && info?.type === 'CODE' && info.mod !== 'hautau') return say(offer.name);
    const renamed = own(CHANNELS, name) ?? (this.isRule && name === 'state_event' ? 'state' : name);
    const channel = (info?.mod === 'hautau' && own(own(HAUTAU_CHANNELS, info.type) ?? {}, renamed)) || renamed;
    if (channel === 'state') return showState ? say('state') : '';
    if (info?.data === 'eltako_weather' && channel === 'illumination') return say('brightness');
    if (info && isMeter(info) && channel === 'energy') return say('status_energy_eltako');
    const isKrc = /hmip-krc/i.test(info?.address ?? '');
    const key = isKrc
      ? channel.replace(/^btn(\d)/, (all, digit) => (own(KRC_KEYS, digit) ? `btn${own(KRC_KEYS, digit)}` : all))
      : channel;
    // A device's own channels have names, and no texts.
    return offer.cloud ? this.cloudChannel(key) : lookup(`status_${key}`, say(key));
  }

  private cloudChannel(name: string): string {
    const [, plain, scale] = SCALED.exec(name) ?? [];
    if (plain) return scale === 'f' ? `${say(plain)} (°F)` : say(plain);
    return say(own(CLOUD_CHANNELS, name) ?? name);
  }

  /** A value of an event, state or command. */
  event(offer: Offer | null | undefined, value: unknown, info: Info = {}): string {
    if (!offer?.ref) return '';
    if (isNumber(value)) return `${value} ${this.unit(offer, value)}`.trimEnd();
    if (info.data === 'ip_siren' && value === 'S') return 'S';
    if (info.data === 'eltako_motion' && offer.ref.value === 'state')
      return say(value === 'on' || value === 'motion' ? 'motion' : 'no_motion');
    // The fan tells whether its keys work.
    if (info.mod === 'hautau' && offer.ref.value === 'keys') return say(isTrue(value) ? 'deactivated' : 'activated');
    const isDrive = info.mod === 'hautau' && info.type === 'drive';
    const isRoto = info.vendor === 'roto' && !(this.isRule && info.mod === 'hautau');
    const name = String(value);
    const [, state, told] = NAMED_WORD.exec(name) ?? [];
    if (state) {
      const channel = this.channel({ ...offer, name: state, ref: { value: state } }, true, info);
      return told === 'true' ? channel : `${channel}: ${this.event(offer, told, info)}`;
    }
    if (isRoto && ROTO_ERRORS.test(name)) return say(`roto_${name}`);
    if (ROTO_ERRORS.test(name)) return lookup(name, say(`roto_${name}`));
    return say((isDrive && own(DRIVE_VALUES, name)) || (own(VALUES, name) ?? name));
  }

  /** The word between a channel and its value. */
  connector(value: unknown, operator: string | null | undefined, isTrigger = false): string {
    const isShown = this.isRule ? operator : operator && isNumber(value);
    return say(isShown ? operator : isTrigger ? 'isgoingtobe' : 'is');
  }

  /** A command, with its value when one is given. Lists of commands also name the plain "state". */
  action(offer: Offer | null | undefined, value?: unknown, info: Info = {}, isInList = false): string {
    if (!offer?.ref) return '';
    const name = extractChannel(offer, info);
    const label = name === 'state' && !isInList ? '' : this.label(name, info);
    if (value === undefined || value === null || value === '') return label;
    if (Array.isArray(value)) return value.length ? this.several(offer, label, value, info) : label;
    if (name === 'gotoP') return label;
    const isStandby = info.sys === 'gealan' && info.type === 'fan' && name === 'setLevel' && Number(value) === 0;
    if (isStandby) return `${label} ${say('standby')}`;
    // A colour may be all digits, and has no unit.
    if (isColour(name)) return `${label} ${this.colour(value, info)}`;
    return `${label} ${isNumber(value) ? `${value} ${this.unit(offer, value)}` : say(value)}`.trim();
  }

  /** The unit behind a number, where there is one; a rule's is the same for every value. */
  unit(offer: Offer | null | undefined, value?: unknown): string {
    if (!offer || (!this.isRule && !isNumber(value))) return '';
    const { name, ref } = offer;
    const channel = this.isRule ? ref.value : extractChannel(offer);
    if (channel === 'lamella' && ref.extMeta === '1-16') return '';
    if (!this.isRule && channel === 'state' && ref.extMeta === '0-100000') return 'lx';
    const [, , scale] = SCALED.exec(name) ?? [];
    // Each service measures in units of its own.
    const told = offer.cloud && !own(WORDS, channel) ? ref.unit : undefined;
    const usual = this.unitNamed(channel) ?? this.unitNamed(name) ?? ref.unit;
    return told ?? usual ?? (scale ? `°${scale.toUpperCase()}` : '');
  }

  private unitNamed(name: string): string | undefined {
    if (name === 'tempto') return this.isRule ? undefined : '°C';
    if (name === 'color') return this.isRule ? '' : undefined;
    const word = own(WORDS, name);
    return word ? say(word) : own(UNIT_OF, name);
  }

  private label(name: string, info: Info): string {
    const row = DEVICE_LABELS.find(({ of, in: editor }) => (!editor || editor === this.editor) && of(info));
    const given = row && own(row.labels, name);
    if (given?.startsWith('priority ')) return given.split(' ').map(say).join(' ');
    if (given) return say(given);
    if (name === 'level') return say(levelLabel(info));
    return say(own(LABELS, name) ?? name);
  }

  /** The names of this device's colours have texts in small letters. */
  private colour(value: unknown, info: Info): string {
    const isNamed = !this.isRule && info.module === 'homematic' && info.model === 'HmIP-BSL';
    return say(isNamed ? String(value).toLowerCase() : value);
  }

  private several(offer: Offer, label: string, values: unknown[], info: Info): string {
    const plain = values.map((value) => ((value as Part | null)?.ext !== undefined ? (value as Part).ext : value));
    if (info.data === 'ip_siren') {
      const [sound, light, time, unit] = plain;
      const lines = [`${say('audio')}: ${say(sound)}`, `${say('visual')}: ${say(light)}`];
      return [label, ...lines, `${say('duration')}: ${time} ${say(unit)}`].join(' \n');
    }
    if (info.data === 'd2-20-00') return `${label} ${plain.join(',')}`;
    const parts = partsOf(offer);
    const lines = values.map((value, index) => {
      const { value: name, ext } = Object(value) as Partial<Part>;
      if (name === undefined) return say(value);
      const part = parts.find(({ ref }) => ref.value === name) ?? parts[index];
      const unit = part && rangeOf(part.ref.extMeta) ? ` ${this.unit(part, ext)}` : '';
      return `${say(name)}: ${isNumber(ext) ? `${ext}${unit}` : say(ext)}`.trimEnd();
    });
    return [label, ...lines].join(' \n');
  }
}

/** For tasks and app scenes. */
export const MSensorTexts = new SensorTexts('task');
/** For rules, action scenes and the alarm. */
export const MRulesSensorTexts = new SensorTexts('rule');

/** The press of a key, by the number that is printed on it. */
export const pressName = (status: string, info?: Info): string =>
  MRulesSensorTexts.channel({ type: 'enum', name: status, ref: { value: status } }, true, info);
