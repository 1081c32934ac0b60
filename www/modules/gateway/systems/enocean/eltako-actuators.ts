/** What Eltako's EnOcean actuators can do: relays, dimmers, shades, heating and alarm. */
import { alike, type Kinds, type Treatment } from '../../kit/kinds';

/** "off" has to name the value that it sets: rows with a time for "onFor" send that time along with it. */
const switching = (state: string): string =>
  `on>${state}=on, off>${state}=off, toggle>${state}=on|off, onFor:1-6553s>${state}=on`;
const dimming = (state: string, level: string): string =>
  `on>${state}=on&${level}=100, off>${state}=off&${level}=0, dimTo:0-100%>${level}&${state}`;
const shading = (position: string): string =>
  `up>${position}=0, stop, down>${position}=100, moveTo:0-100%>${position}, stepUp~, stepDown~`;

/** Some versions of these actuators can be locked too. */
const LOCK = { lock: ['priority', 'on'], unlock: ['priority', 'off'] } as const;

const METER = 'power:W, energy:Wh, ongoing_energy_usage:Wh, energyNT:Wh';
const metering: Treatment = {
  words: { energy: 'status_energy_eltako' },
  shownIn: { energy: 'kWh', ongoing_energy_usage: 'kWh', energyNT: 'kWh' },
};
const RESET_METER = 'resetEnergy>energy=0&ongoing_energy_usage=0&energyNT=0';

/** Who sets the temperature, the app or the controller on the wall. Older actuators don't know "auto". */
const heating = (most: 30 | 40, modes = 'auto|limit|manu|cent', more = '') => ({
  command: `tempTo:8-${most}/0.5°C>setpoint&actualSetPoint, mode=${modes}>mode`,
  status: `temperature:0-40°C, actualSetPoint:0-${most}°C, setpoint:8-${most}°C, mode=${modes}${more}`,
});
const WITHOUT_AUTO = 'limit|manu|cent';
const HUMIDITY = ', humidity:0-100%';

/** What a valve tells of itself. All but the last are keys of texts. */
export const VALVE_ERRORS = [
  'measurement_error',
  'battery_empty',
  'frost_protection',
  'blocked_valve',
  'end_point_detection_error',
  'no_valve',
  'not_taught_in',
  'no_response_from_controller',
  'teach_in_error',
  'unknown_error',
  'no_error',
] as const;
/** How long a valve sleeps before it listens again. */
const WAKE_UP = '10 s|30 s|1 min|2 min|5 min|10 min|20 min|30 min|1 h';

export const ELTAKO_ACTUATORS: Kinds = {
  ...alike(
    'eltako_tf_switch eltako_switch eltako_relay eltako_relay2 eltako_fms61 eltako_fms14_v2 eltako_pl_relay ' +
      'eltako_pl_switch generic_switch eltako_fassa eltako_fsr14 eltako_fsr71',
    { command: switching('state'), status: 'state=on|off', words: LOCK },
  ),
  /** They tell under two names whether they are on. */
  ...alike('eltako_fsva eltako_fsr61va eltako_fsr14m', {
    command:
      'on>switchState=on&state=on, off>switchState=off&state=off, toggle>switchState=on|off&state=on|off, ' +
      'onFor:1-6553s>switchState=on&state=on',
    status: 'switchState=on|off, power:W, state=on|off',
  }),

  ...alike('eltako_dimmer eltako_tf_dimmer', {
    command: dimming('state', 'level'),
    status: 'state=on|off, level:0-100%',
    words: LOCK,
  }),
  ...alike('eltako_pl_dimmer eltako_fsud', {
    command: dimming('switchState', 'dimmerLevel'),
    status: 'switchState=on|off, dimmerLevel:0-100%',
  }),
  ...alike('eltako_ww eltako_kw', {
    command: dimming('switchState', 'brightness'),
    status: 'switchState=on|off, brightness:0-100%',
  }),
  eltako_wwkw: {
    command: `${dimming('switchState', 'brightness')}, colorTemp:0-100%>colorTemp`,
    status: 'switchState=on|off, brightness:0-100%, colorTemp:0-100%',
  },
  eltako_rgbw: {
    command: `${dimming('switchState', 'brightness')}, white:0-100%>white, color>rgb`,
    status: 'switchState=on|off, brightness:0-100%, white:0-100%, rgb',
  },
  eltako_frgbw14: {
    command: `${dimming('state', 'level')}, white:0-100%>white, color>rgb`,
    status: 'state=on|off, level:0-100%, white:0-100%, rgb',
  },

  ...alike('eltako_blind eltako_tf_blind', { command: shading('pos'), status: 'pos:0-100%', words: LOCK }),
  eltako_pl_blind: { command: shading('position'), status: 'position:0-100%' },
  eltako_fgtz: { command: 'open>doorState=open, close>doorState=closed', status: 'doorState=open|closed' },

  ...alike('eltako_fhk eltako_buth eltako_pl_samtemp', heating(30)),
  ...alike('eltako_fhk_old eltako_buth_old', heating(30, WITHOUT_AUTO)),
  eltako_futh: heating(40, undefined, HUMIDITY),
  eltako_futh_old: heating(40, WITHOUT_AUTO, HUMIDITY),
  eltako_ftaf: heating(40, undefined, ', switchState=on|off'),
  ot_rtronic_rt_b: {
    command: 'tempTo:8-30/0.5°C>setpoint',
    status: 'temperature:0-40°C, setpoint:8-30°C, presence=yes|no',
  },
  'a5-20-04': {
    command: 'setTo:10-30/0.5°C>setpoint, buttonLock>button_lock=locked, buttonUnlock>button_lock=unlocked',
    status:
      'temperature:0-40°C, setpoint:10-30°C, valve:0-100%, button_lock=locked|unlocked, ' +
      `error=${VALVE_ERRORS.join('|')}, wakeup_cycle "wakeup cycle"=${WAKE_UP}`,
    // Some versions can be opened and closed too.
    words: { open: 'openValve', close: 'closeValve' },
  },
  'a5-20-01': {
    command: 'setTo:0-40/0.5°C>setpoint',
    status: 'temperature:0-40°C, setpoint:0-40°C, valve:0-100%, lowbat=true|false, timeout=true|false',
  },

  eltako_tf_alarm: {
    // New actions begin with a device's first command, and of these only "triggerAlarm" can be heard.
    command: 'triggerAlarm>alarm=alarm, activate>active=true, deactivate>active=false&alarm=ok',
    status: 'alarm=alarm|ok, active=true|false',
    sounder: 'horn',
  },
  eltako_siren: {
    command: 'alertOn>alarm=alarm, alertOff>alarm=ok',
    status: 'alarm=alarm|ok, timeout=true|false',
  },

  ...alike('eltako_powermeter eltako_fsdg14 eltako_f3z14d_ec', { ...metering, command: RESET_METER, status: METER }),
  eltako_dsz14drsz: {
    ...metering,
    command: `${RESET_METER}, resetEnergyDelivery>energy_delivery=0&ongoing_energy_delivery=0`,
    status: `${METER}, power_delivery:W, energy_delivery:Wh, ongoing_energy_delivery:Wh`,
  },
  eltako_f3z14d_gc: {
    command: 'resetGas>meter_gas=0&ongoing_gas_usage=0',
    status: 'meter_gas:m³, gas_flow:l/s, ongoing_gas_usage:m³',
  },
  eltako_f3z14d_wc: {
    command: 'resetWater>meter_water=0&ongoing_water_usage=0',
    status: 'meter_water:m³, water_flow:l/s, ongoing_water_usage:m³',
  },
};
