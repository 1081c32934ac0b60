/** Homematic: classic devices (HM) and those of Homematic IP, whose editors ask for HM_X by name. */
import type { AddressQuestion, Done, GatewayObject, GatewaySystem, Params, Speech } from '../../../script/core/gateway';
import type { DeviceCommand, DeviceInfo, GatewayInfo } from '../../../script/core/records';
import { SystemData } from '../../systemdata';
import { firstEight } from '../kit/addresses';
import { alike, type CommandStatusMap, type Kinds, onOff, type Treatment, upStopDownWords } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/**
 * Two generations of gateways tell the same devices by other words, which stand side by side: "{older/newer}". Records
 * of the newer one have the version "k2+".
 */
const WORDS = /\{([^}/]*)\/([^}]*)\}/g;
/** Older gateways have one state for every trouble. */
const TROUBLES = ['error=timeout|low_bat|sabotage|ok', 'timeout=true|false, lowbat=true|false'] as const;

/**
 * Doubles the table: each kind gets one entry under its plain name for older gateways and one with
 * "/k2+" behind it for newer ones. `switch` tells "switchState=on|off" and `switch/k2+` tells
 * "state=on|off", each followed by the troubles of its generation.
 */
function ofBoth(kinds: Kinds): Kinds {
  // A missing command or status becomes empty text. The rest, such as `words` and `ipevt`, goes
  // into both entries as it is, so a pair in braces would stay unresolved there.
  const versions = Object.entries(kinds).flatMap(([name, { command = '', status = '', ...more }]) =>
    ['', '/k2+'].map((version, index) => {
      // Index 0 takes the left side of a pair, index 1 the right. A side may be empty: "{/,
      // up>state=100}" adds nothing for older gateways.
      const said = (words: string): string => words.replace(WORDS, index ? '$2' : '$1');
      const told = status.includes('timeout') ? status : [status, TROUBLES[index]].filter(Boolean).join(', ');
      // A status that mentions `timeout`, even on one side of a pair, brings its own troubles and
      // gets no others. An empty status, as that of `ip_garagedoor`, becomes the troubles alone,
      // without a leading comma.
      return [name + version, { ...more, command: said(command), status: said(told) }] as const;
    }),
  );
  return Object.fromEntries(versions);
}

/**
 * The word `timeout` in it keeps `ofBoth` from adding the usual troubles to a status that contains
 * this.
 */
const OWN_TROUBLES = 'timeout=true|false, lowbat=true|false';
const METER = 'meterPower:0-3680W, meterCurrent:0-16000mA, meterEnergyCounter:Wh';
const CLIMATE = 'temp:-40-65°C, hum:0-100%';
const LIGHT = ':0-100000lx';
const WINDS = 'N|NO|O|SO|S|SW|W|NW';
/**
 * The wind is left out, because the two stations that share this name it differently: windS and
 * windD, or winS and winD.
 */
const STATION = `${CLIMATE}, rainC:mm, weatherIllu${LIGHT}, weatherSunD:min`;
const IP_STATION =
  `weatherActualTemp:-40-65°C, weatherHum:0-100%, weatherIllu${LIGHT}, weatherSunD:min, ` +
  'sun_duration_yesterday:min, weatherWindS:0-200km/h';
const RAINFALL = 'weatherRain=true|false, weatherRainC:mm, rainfall_yesterday:mm';
const LED_COLOURS = 'blue|green|torqoise|red|purple|yellow|white|off';

/**
 * The name may itself be a pair. It goes in whole and `ofBoth` picks a side later, so
 * "{switchState/state}" ends as "toggle>switchState=on|off" or "toggle>state=on|off".
 */
const switching = (state = 'state'): string => `${onOff(state)}, toggle>${state}=on|off`;
/**
 * Choosing a mode ends the boost, while the boost leaves the mode as it was. `target` is the state
 * that takes the wanted temperature.
 */
const classicHeating = (target: string): string =>
  `tempTo:5-30/0.5°C>${target}, setAuto>mode=auto&boost=false, setManu>mode=manu&boost=false, setBoost>boost=true`;
const HEATING =
  'tempTo:5-30/0.5°C>state, auto>mode=auto&boost=false, manu>mode=manu&boost=false, boostOn>boost=true, boostOff>boost=false';
/**
 * Reported targets reach half a degree further at both ends than tempTo accepts: 4.5 and 30.5 can
 * be told, but not asked for.
 */
const TARGET = ':4.5-30.5/0.5°C';
const MODES = 'mode=auto|manu, boost=true|false';
/**
 * The state names made here, such as led1Color and led1Level, must match those in the status of
 * `ip_bsl`, which are written out by hand.
 */
const led = (number: number): string =>
  `led${number}colorTo=${LED_COLOURS}>led${number}Color, led${number}dimTo:0-100%>led${number}Level`;
/** All but the oldest blinds tell how far they are open. */
const shade = (state: string): string => `${upStopDownWords(state, 100)}, moveTo:0-100%>${state}`;
/**
 * Relative to the present level: from 40, stepUp leads to 50 and stepDown to 30.
 */
const steps = (state: string): string => `stepUp>${state}+10, stepDown>${state}-10`;
/** Presses of a push-button with so many keys. Each is an event, and no state. */
const presses = (keys: number): string =>
  Array.from({ length: keys }, (_, index) => index + 1)
    .map((key) => `btn${key}pressShort=true, btn${key}pressLong=true`)
    .join(', ');
/**
 * `ofBoth` appends the troubles of each generation to `status`. It doesn't touch `ipevt`, which
 * therefore has to bring its own.
 */
const button = (keys: number) => ({ status: presses(keys), ipevt: `${presses(keys)}, ${OWN_TROUBLES}` });

/** The siren's tones in the order of their numbers. */
const TONES = (
  'DISABLE_ACOUSTIC_SIGNAL FREQUENCY_RISING FREQUENCY_FALLING FREQUENCY_RISING_AND_FALLING ' +
  'FREQUENCY_ALTERNATING_LOW_HIGH FREQUENCY_ALTERNATING_LOW_MID_HIGH FREQUENCY_HIGHON_OFF FREQUENCY_HIGHON_LONGOFF ' +
  'FREQUENCY_LOWON_OFF_HIGHON_OFF FREQUENCY_LOWON_LONGOFF_HIGHON_LONGOFF LOW_BATTERY DISARMED INTERNALLY_ARMED ' +
  'EXTERNALLY_ARMED DELAYED_INTERNALLY_ARMED DELAYED_EXTERNALLY_ARMED EVENT ERROR'
).split(' ');
const FLASHES = 'DISABLE_OPTICAL_SIGNAL|BLINKING_ALTERNATELY_REPEATING|BLINKING_BOTH_REPEATING|FLASHING_BOTH_REPEATING';

/** Their state is the temperature that is wanted. */
const IP_HEATING = { command: HEATING, words: { state: 'status_setpoint' } } as const;

/**
 * Each kind is written once for both generations, with differing words as a pair in braces, and
 * with troubles only where they depart from the usual ones. A pair can also turn the scale: in
 * `blind`, moveUp gives blindState=0 on older gateways and state=100 on newer ones.
 */
const kinds = ofBoth({
  // Heating
  ip_heater: { ...IP_HEATING, status: `state${TARGET}, temp:-40-65°C, ${MODES}` },
  ...alike('ip_wallthermo ip_wallthermo2', { ...IP_HEATING, status: `state${TARGET}, ${CLIMATE}, ${MODES}` }),
  wallthermostat: {
    command: classicHeating('{setTempState/state}'),
    status: `{setTempState/state}${TARGET}, {currentTempState/temp}:-40-65°C, hum:0-100%, ${MODES}`,
  },
  thermocontrol: {
    command: classicHeating('{setTempState/state}'),
    status: `{setTempState/state}${TARGET}, {currentTempState/temp}:-40-65°C, ${MODES}`,
  },
  thermostat: { command: classicHeating('state'), status: `state${TARGET}, act_temp:-40-65°C, ${MODES}` },
  ...alike('ip_floor_heater ip_floor_pump_heater', { status: 'valveLvl:0-100%' }),

  // Switches and dimmers
  switch: { command: switching('{switchState/state}'), status: '{switchState/state}=on|off' },
  ip_switch: { command: switching(), status: 'state=on|off' },
  ip_bsl: {
    command: `${switching()}, ${led(1)}, ${led(2)}`,
    status: `state=on|off, led1Color=${LED_COLOURS}, led1Level:0-100%, led2Color=${LED_COLOURS}, led2Level:0-100%`,
  },
  ...alike('ip_dimmer ip_dimmer2', {
    command: 'restore>dimmerLevel=100, dimTo:0-100%>dimmerLevel',
    status: 'dimmerLevel:0-100%',
  }),
  dimmer: { command: 'onTo:0-100%>{dimmerState/state}', status: '{dimmerState/state}:0-100%' },
  ...alike('ip_powerswitch ip_energyactor', {
    command: switching('switchState'),
    status: `switchState=on|off, ${METER}, timeout=true|false`,
  }),
  powerswitch: {
    command: switching('{switchState/state}'),
    status: '{switchState/state}=on|off, power:0-3680W, current:0-16000mA, {energy/energy_counter}:Wh',
  },

  // Doors, windows and shades
  ip_tormatic: {
    command:
      'open>doorState=open, stop, close>doorState=closed, partialOpen>doorState=ventilation, lightToggle>lightState=on|off',
    status: 'doorState=open|ventilation|closed, lightState=on|off',
  },
  // Each is a tap on the drive's button, which stops the door or turns it round.
  ip_garagedoor: { command: 'on~, onFor~:1-60s' },
  ip_mod_window: { command: 'open>state=tilted, stop, close>state=closed', status: 'state=open|tilted|closed' },
  // Gateways of the newer generation want other words for the same moves.
  blind: {
    command:
      'moveUp>{blindState=0/state=100}, stop, moveDown>{blindState=100/state=0}, moveTo:0-100%>{blindState/state}' +
      '{/, up>state=100, down>state=0}',
    status: '{blindState/state}:0-100%',
  },
  jalousie: {
    command: `${shade('{blindState/state}')}, ${steps('{blindState/state}')}, rotation:0-100%{/, up>state=100, down>state=0}`,
    status: '{blindState/state}:0-100%',
  },
  ip_blind: { command: `${shade('blindLevel')}, ${steps('blindLevel')}`, status: 'blindLevel:0-100%' },
  ip_jalousie: {
    command: `${shade('blindLevel')}, ${steps('blindLevel')}, lamellaTo:0-100%>lamellaLevel`,
    status: 'blindLevel:0-100%, lamellaLevel:0-100%',
  },
  ip_shading: {
    command: `${shade('blindLevel')}, ${steps('blindLevel')}, lamellaTo:0-100%>lamellaLevel`,
    status: `blindLevel:0-100%, lamellaLevel:0-100%, {error=timeout|ok, lowbat=true|false/${OWN_TROUBLES}}`,
  },

  // Alarms and contacts
  ip_siren: {
    command: `triggerAlarm(alarmAudio=${TONES.join('|')}, alarmVisual=${FLASHES}, alarmDur:0-600, alarmDurUnit=S|M|H)>state=on`,
    status: 'state=on!alarm|off',
    words: { alarmAudio: 'audio', alarmVisual: 'visual', alarmDur: 'duration', 'alarmDurUnit=S': 'S' },
    sounder: 'siren',
  },
  smoke: { command: 'smokeRst>state=ok', status: 'state=smoke|ok' },
  ip_smoke: { status: 'state=smoke|ok' },
  ...alike('contact ip_contact ip_multi_input_bat', { status: 'state=open|closed' }),
  ...alike('window ip_window', { status: 'state=open|tilted|closed' }),
  tilt: { status: 'state=open|closed' },
  motion: { status: 'state=motion|ok' },
  ...alike('ip_motion ip_motion2 ip_presence', {
    status: `state=motion|ok, illumination${LIGHT}, active=false|true, sabotage=true|false, ${OWN_TROUBLES}`,
  }),
  water: { status: 'state=wet|moist|dry' },
  ip_water: { status: 'water=true|false, moisture=true|false' },
  ip_pmfs: { status: 'powerMainsFailure=true|false' },
  capacity: { status: 'state:0-100%' },
  ip_button2: button(2),
  ip_button4: button(4),
  ip_button6: button(6),
  ip_button8: button(8),
  ip_hdrc: button(2),

  // Air and weather
  co2: { status: 'state=high|middle|low' },
  ip_co2: {
    command: `${onOff('switchState')}, dimTo:0-100%>dimmerLevel`,
    status: 'co2:0-5000ppm, temperature:-40-65°C, humidity:0-100%, switchState=on|off, dimmerLevel:0-100%',
  },
  rain: {
    command: 'heaterOn>{heaterState/heat}=on, heaterOff>{heaterState/heat}=off',
    status: '{state/rain}=rain|dry, {heaterState/heat}=on|off',
  },
  ip_rain: { status: '{state/rain}=true|false' },
  lux: { status: `state${LIGHT}, ${OWN_TROUBLES}` },
  ip_lux: { status: `illu${LIGHT}, maxIllu${LIGHT}, minIllu${LIGHT}, avgIllu${LIGHT}, ${OWN_TROUBLES}` },
  temp: { status: 'temp:-40-65°C' },
  weather: { status: CLIMATE },
  weather2: { status: `${CLIMATE}, air:bar` },
  ip_weather3: { status: 'temperature:-40-65°C, humidity:0-100%' },
  ip_ste2: { status: 'temperature:-40-65°C, temperature2:-40-65°C, temperature_delta:-105-105°C' },
  weatherstation: { status: `${STATION}, windS:0-200km/h, windD:0-360°, windDN=${WINDS}, ${OWN_TROUBLES}` },
  weather_station: { status: `${STATION}, winS:0-200km/h, winD:0-360°, ${OWN_TROUBLES}` },
  ip_weather: { status: `${IP_STATION}, ${OWN_TROUBLES}` },
  ip_weather2: { status: `${IP_STATION}, ${RAINFALL}, ${OWN_TROUBLES}` },
  ip_weather4: { status: `${IP_STATION}, ${RAINFALL}, weatherWindD:0-360°, weatherWindDN=${WINDS}, ${OWN_TROUBLES}` },
});

/** A command of several values travels as text too: "triggerAlarm:alarmAudio=FREQUENCY_RISING,alarmDur=60". */
function asText({ ext, ...command }: DeviceCommand): DeviceCommand {
  // A single value passes unchanged. So does text that was joined before, so a second pass alters
  // nothing.
  if (!Array.isArray(ext)) return { ...command, ext } as DeviceCommand;
  return { ...command, ext: ext.map((part) => `${part.value}=${part.ext}`).join(',') };
}

/** The type code of devices that have one address for all their channels. */
const ONE_ADDRESS = '00A7';

/** Gateways of the Kx generation name a channel by two digits behind the device's six. */
function storedAddress(address: string, { info, isKx, candidate }: AddressQuestion): string {
  // Only the first six characters are compared, so whichever channel speaks, a device with one
  // address is found under the address it is stored with. If none fits, the ten characters go on
  // to `firstEight`.
  if (isKx && address.length === 10) {
    const [known] = SystemData.getDevices((device) =>
      String(device.info.address ?? '').startsWith(address.slice(0, 6)),
    );
    if (known?.info.typecode === ONE_ADDRESS && known.info.address) return known.info.address;
  }
  // The keys of a push-button share the record of channel 01: "3A5F1C04" is looked up as
  // "3A5F1C01". Devices with type code 002D are exempt and go to `firstEight`.
  const isKey = isKx && address.length === 8 && candidate === 'button' && info.typecode !== '002D';
  return isKey ? `${address.slice(0, 6)}01` : firstEight(address);
}

const speech: Speech = { tellsStates: 'coded', storedAddress };
/**
 * `kindBy` brings the record's version into the choice of its kind, which is why `ofBoth` builds
 * names such as "switch/k2+".
 */
const radio = radioSystem('HM', { kinds, kindBy: ['data', '_ver'], speech, addresses: { endWithChannel: true } });

/** This remote control has other numbers printed on its keys than it tells. */
const KEY_RING = /hmip-krc/i;
/**
 * Swaps 1 with 2 and 3 with 4, but only in the texts that people read. The states keep the numbers
 * that the remote control tells, so btn1pressShort is still the name to test for.
 */
const KEY_RING_WORDS: Treatment['words'] = {
  btn1pressShort: 'status_btn2pressShort',
  btn1pressLong: 'status_btn2pressLong',
  btn2pressShort: 'status_btn1pressShort',
  btn2pressLong: 'status_btn1pressLong',
  btn3pressShort: 'status_btn4pressShort',
  btn3pressLong: 'status_btn4pressLong',
  btn4pressShort: 'status_btn3pressShort',
  btn4pressLong: 'status_btn3pressLong',
};

/** Classic shades understand other words at each generation of gateways. Editors name the gateway, and offer its own. */
const MOVES = { older: ['moveUp', 'moveDown'], newer: ['up', 'down'] };
/**
 * Starts from the map of `radio`, gives the key ring its own texts, and then drops the moves that
 * the named gateway doesn't want. Without a gateway, or without its `hwv`, both sets of moves
 * stay.
 */
function getCommandStatusMap(info: DeviceInfo, gateway?: Partial<GatewayInfo>): CommandStatusMap {
  // The key ring's words replace those of the map as a whole. For other addresses the spread of
  // `false` adds nothing.
  const map: CommandStatusMap = {
    ...radio.DM.getCommandStatusMap(info),
    ...(KEY_RING.test(info.address ?? '') && { words: KEY_RING_WORDS }),
  };
  // These are the names to leave out: "EA" counts as newer and loses moveUp and moveDown, while
  // other hardware loses up and down.
  const others = MOVES[gateway?.hwv === 'EA' ? 'older' : 'newer'];
  // Where `up` is absent there is no second set. The older `blind` has moveUp alone and must keep
  // it, or an "EA" gateway would leave it without moves up and down.
  const isTwofold = map.command?.some(({ ref }) => ref.value === 'up');
  if (!gateway?.hwv || !isTwofold) return map;
  return { ...map, command: map.command?.filter(({ ref }) => !others.includes(ref.value)) };
}

/**
 * Commands leave by three routes, and each passes `asText` first, so the siren's alarm reads the
 * same whether it is sent, built as data or put into an action code. A new route needs that step
 * too.
 */
export const HM: GatewaySystem = {
  ...radio,
  DM: { ...radio.DM, getCommandStatusMap },
  executeCommandCravlon(gateway, device, command, done) {
    radio.executeCommandCravlon?.(gateway, device, asText(command), done);
  },
  _buildData: (gateway: unknown, device: unknown, command: DeviceCommand) =>
    radio._buildData(gateway, device, asText(command)),
  generateActionCode: (command: DeviceCommand) => radio.generateActionCode(asText(command)),
};

const LEARN_TIMEOUT = 60_000;

const getHMConfig = (gateway: GatewayObject, { address }: DeviceInfo, done: Done): void =>
  gateway._executeRequest('getHMConfig', { adr: address }, { method: 'POST' }, done);
/**
 * The settings travel in a field of their own, so none of their names can overwrite `adr`.
 */
const setHMConfig = (gateway: GatewayObject, { address }: DeviceInfo, data: Params, done: Done): void =>
  gateway._executeRequest('setHMConfig', { adr: address, data }, { method: 'POST' }, done);

/** The same devices. What they keep is read and written here, each generation of gateways in a form of its own. */
export const HM_X = {
  ...HM,
  DM: { TYPE: 'HM_X', MAP: HM.DM.MAP, getCommandStatusMap: HM.DM.getCommandStatusMap },
  learn: radioSystem('HM_X').learn,
  listedAs: ['HM'],
  IP_SEIREN_ACOUSTIC_ALARM_SELECTION: TONES,
  getHMConfig,
  setHMConfig,
  getHMConfigK3: getHMConfig,
  setHMConfigK3: setHMConfig,
  /** Given the text of the QR code, or key and SGTIN. They open the device to whoever has them: never in an address. */
  learnHmIPDevice(gateway: GatewayObject, label: Params, done: Done): void {
    const options = { method: 'POST', timeout: LEARN_TIMEOUT } as const;
    // The label is spread behind `type`, so a `type` within it would replace "HmIP".
    gateway._executeRequest('LearnSC', { type: 'HmIP', ...label }, options, done);
  },
} satisfies GatewaySystem;

/**
 * Gets a type and nothing else: no kinds, speech or address rules are given here.
 */
export const HMFHT = radioSystem('HMFHT');
