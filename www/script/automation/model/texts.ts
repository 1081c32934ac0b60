/** What a device reports and can do, in words: on the cards and in the pickers of tasks, scenes, rules and the alarm. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { lookup } from '../../texts';
import type { TextKey } from '../../texts/keys';
import type { Offer } from './offers';
import { commandParts, isColour, isNumber, type Part, rangeOf } from './values';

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
  level: 'dimmerLevel',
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
/** What window drives have to report. */
const WINDOW_ERRORS = /^(close|tilt|connection|overcurrent|timeout|failure|reserved)_error$/;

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

const UNITS: [unit: string, names: string][] = [
  ['', 'colorTemperature gotoP move_to moveTo moveto profile saveP setProfile alarmDur weekday weekend level'],
  ['mA', 'current meterCurrent'],
  ['Wh', 'energy_counter meterEnergyCounter'],
  ['Hz', 'frequency meterFrequency'],
  ['%', 'hum humidity lamella'],
  ['W', 'meterPower power'],
  ['Volt', 'meterVoltage voltage'],
  ['Sek.', 'onFor'],
  ['mm', 'rain rainC weatherRainC rainfall_yesterday'],
  ['°C', 'target_temp temp tempDown temperature temperature2 temperature_delta tempHighTo tempLowTo tempTo tempUp'],
  ['m/s', 'wind wind_speed'],
  ['km/h', 'windS weatherWindS'],
  ['lx', 'illumination weatherIllu'],
  ['kLx', 's1 s2 s3'],
  ['ppm', 'co2'],
  ['min', 'weatherSunD sun_duration_yesterday'],
  ['Min.', 'set_do_not_disturb'],
  ['Min', 'run pause'],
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
const WORDS: Readonly<Record<string, TextKey>> = { rain_last_day: 'mm/day', rain_last_hour: 'mm/hour' };
/** Rules show them in seconds, as they are told. */
const IN_MINUTES = ['remaining_time', 'functionDuration'];

// Names

/** "Switch(12.3.4.5)": what a Z-Wave device calls its data point, and where that is. */
const POINT = /^([a-z ]+@*)\(\d+.\d+.\d+.*\)/i;

/** "toggle@3.0.37": where a device has it, or what its radio says. Only the name beside it is for people. */
const CODE = /[.@]/;

function nameOf({ name, ref }: Descriptor): string {
  const isPoint = POINT.test(name);
  const plain = isPoint ? name.slice(0, name.indexOf('(')) + name.slice(name.lastIndexOf(')') + 1) : name;
  return (isPoint || CODE.test(ref.value) ? plain : ref.value).trim().replace(/\s/g, '_');
}

/** Lamps have steps where shades move. */
const commandName = (offer: Descriptor, { type = '' }: Info): string =>
  (/light/i.test(type) && own({ up: 'dimUp', down: 'dimDown' }, nameOf(offer))) || nameOf(offer);

/** Names that are no keys, such as those of a device's own channels, show as they are. */
const say = (key: unknown): string => lookup(String(key));

/** What the device's family calls a command or state, or one value of it; nothing where the usual words do. */
export function wordOf(info: Info, name: string, value?: unknown): string | undefined {
  const word = own(devicemanager.kindOf(info).words ?? {}, value === undefined ? name : `${name}=${value}`);
  return word && [word].flat().map(say).join(' ');
}

// Texts

/** Rules and tasks say the same, but for a few words. */
class SensorTexts {
  constructor(private readonly editor: 'task' | 'rule') {}

  private get isRule(): boolean {
    return this.editor === 'rule';
  }

  /** The name of an event or state. The plain "state" is only named when asked for. */
  channel(offer: Offer, showState = false, info?: Info): string {
    const name = nameOf(offer);
    if (name === 'timeout' || name === 'lowbat') return say(`status_${name}`);
    // The keys of a remote control have the names that its user gave them.
    if (info?.type === 'CODE') return say(offer.name);
    const word = info && wordOf(info, name);
    if (word) return word;
    const channel = own(CHANNELS, name) ?? (this.isRule && name === 'state_event' ? 'state' : name);
    if (channel === 'state') return showState ? say('state') : '';
    // A device's own channels have names, and no texts.
    return offer.cloud ? this.cloudChannel(channel) : lookup(`status_${channel}`, say(channel));
  }

  private cloudChannel(name: string): string {
    const [, plain, scale] = SCALED.exec(name) ?? [];
    if (plain) return scale === 'f' ? `${say(plain)} (°F)` : say(plain);
    return say(own(CLOUD_CHANNELS, name) ?? name);
  }

  /** A value of an event, state or command. */
  event(offer: Offer | null | undefined, value: unknown, info: Info = {}): string {
    if (!offer?.ref) return '';
    const word = wordOf(info, offer.ref.value, value);
    if (word) return word;
    if (isNumber(value)) return `${value} ${this.unit(offer, value)}`.trimEnd();
    const name = String(value);
    const [, state, told] = NAMED_WORD.exec(name) ?? [];
    if (state) {
      const channel = this.channel({ ...offer, name: state, ref: { value: state } }, true, info);
      return told === 'true' ? channel : `${channel}: ${this.event(offer, told, info)}`;
    }
    return say(WINDOW_ERRORS.test(name) ? `roto_${name}` : (own(VALUES, name) ?? name));
  }

  /** The word between a channel and its value. */
  connector(value: unknown, operator: string | null | undefined, isTrigger = false): string {
    const isShown = this.isRule ? operator : operator && isNumber(value);
    return say(isShown ? operator : isTrigger ? 'isgoingtobe' : 'is');
  }

  /** A command, with its value when one is given. Lists of commands also name the plain "state". */
  action(offer: Offer | null | undefined, value?: unknown, info: Info = {}, isInList = false): string {
    if (!offer?.ref) return '';
    const name = commandName(offer, info);
    const label = name === 'state' && !isInList ? '' : this.label(name, info);
    if (value === undefined || value === null || value === '') return label;
    if (Array.isArray(value)) return [label, ...this.several(commandParts(offer), value, info)].join(' \n');
    if (name === 'gotoP') return label;
    const word = wordOf(info, name, value);
    if (word) return `${label} ${word}`;
    // A colour may be all digits, and has no unit. The texts of those with names have small letters.
    if (isColour(name)) return `${label} ${lookup(String(value).toLowerCase(), String(value))}`;
    return `${label} ${isNumber(value) ? `${value} ${this.unit(offer, value)}` : say(value)}`.trim();
  }

  /** The unit behind a number; a rule's is the same for every value. */
  unit(offer: Offer | null | undefined, value?: unknown): string {
    if (!offer || (!this.isRule && !isNumber(value))) return '';
    const { name, ref } = offer;
    const channel = this.isRule ? ref.value : nameOf(offer);
    if (channel === 'lamella' && ref.extMeta === '1-16') return '';
    if (!this.isRule && channel === 'state' && ref.extMeta === '0-100000') return 'lx';
    const [, , scale] = SCALED.exec(name) ?? [];
    // Each service measures in units of its own.
    if (offer.cloud && ref.unit && !own(WORDS, channel)) return ref.unit === 'kph' ? 'km/h' : ref.unit;
    const usual = this.unitNamed(channel) ?? this.unitNamed(name) ?? (scale && `°${scale.toUpperCase()}`) ?? ref.unit;
    return usual ?? (ref.options?.every(isNumber) || (this.isRule && Array.isArray(ref.extMeta)) ? '' : '%');
  }

  private unitNamed(name: string): string | undefined {
    if (name === 'tempto') return this.isRule ? undefined : '°C';
    if (name === 'color') return this.isRule ? '' : undefined;
    if (IN_MINUTES.includes(name)) return this.isRule ? undefined : say('minutes');
    const word = own(WORDS, name);
    return word ? say(word) : own(UNIT_OF, name);
  }

  private label(name: string, info: Info): string {
    return wordOf(info, name) ?? say(own(LABELS, name) ?? name);
  }

  /** A line for each value. That of "alarmDurUnit" stands behind the one of "alarmDur". */
  private several(parts: readonly Offer[], values: readonly unknown[], info: Info): string[] {
    const lines: string[] = [];
    for (const [index, value] of values.entries()) {
      const { value: name, ext } = Object(value) as Partial<Part>;
      const part = parts.find(({ ref }) => ref.value === name) ?? parts[index];
      const unit = part && rangeOf(part.ref.extMeta) ? this.unit(part, ext) : '';
      const said = isNumber(ext) ? `${ext} ${unit}`.trimEnd() : say(ext);
      if (name === undefined) lines.push(say(value));
      else if (name.endsWith('Unit') && lines.length) lines.push(`${lines.pop()} ${said}`);
      else lines.push(`${wordOf(info, name) ?? say(name)}: ${said}`.trimEnd());
    }
    return lines;
  }
}

/** For tasks and app scenes. */
export const MSensorTexts = new SensorTexts('task');
/** For rules, action scenes and the alarm. */
export const MRulesSensorTexts = new SensorTexts('rule');

/** The press of a key, by the number that is printed on it. */
export const pressName = (status: string, info?: Info): string =>
  MRulesSensorTexts.channel({ type: 'enum', name: status, ref: { value: status } }, true, info);
