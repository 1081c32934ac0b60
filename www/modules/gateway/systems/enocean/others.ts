/** What EnOcean devices of other makers can do: Opus, Becker, Elero, Rehau, Roto, Siegenia, Hoppe, Afriso and others. */
import { alike, type Kinds, upStopDownWords } from '../../kit/kinds';

const TEMPERATURE = 'temperature:-40-65°C';
const HUMIDITY = 'humidity:0-100%';
const VOLTAGE = 'voltage:0-5/0.1V';
const WINDOW = 'window=open|tilted|closed';

/** Sensors that sound an alarm themselves. The home can be armed once their window is closed. */
const guard = {
  command:
    'alertOn>alarm_enabled=true, alertOff>alarm_enabled=false, preAlarmOn>pre_alarm_enabled=true, preAlarmOff>pre_alarm_enabled=false',
  status:
    `${WINDOW}, alarm=true|false, pre_alarm=true|false, alarm_enabled=true|false, pre_alarm_enabled=true|false, ` +
    `${VOLTAGE}, timeout=true|false`,
  alarm: { state: { devices: [], data: [], check: [{ value: 'window', states: ['closed'] }] } },
};

const DRIVE_ERRORS =
  'close_error|tilt_error|connection_error|overcurrent_error|timeout_error|failure_error|reserved_error|no_error';
const DRIVE_MOTION =
  'unknownState|stopUnknownState|stopUnlock|movingUnlock|movingTitle|closing|movingLock|stopTitle|stop|stopLock';

export const OTHER_MAKERS: Kinds = {
  // Opus

  ...alike('opus_bridge_switch1k opus_bridge_switch2k', {
    command: 'on>state, off>state, toggle>state=on|off',
    status: 'state=on|off',
  }),
  opus_bridge_dimmer: {
    command: 'on>state&dimmerLevel=100, off>state&dimmerLevel=0, dimTo:0-100%>dimmerLevel&state',
    status: 'state=on|off, dimmerLevel:0-100%',
  },
  opus_bridge_blind: {
    command:
      'moveup>position=0, stop, movedown>position=100, moveTo:0-100%>position, stepUp>position-10, ' +
      'stepDown>position+10, lamellaUp>lamella-10, lamellaDown>lamella+10, lamellaTo:0-100%>lamella',
    status: 'position:0-100%, lamella:0-100%',
  },
  opus_sms_std: { status: 'motion=true|false' },
  opus_sms_aw: { status: `motion=true|false, illumination:0-100000lx, ${VOLTAGE}` },
  opus_sms_multifnc: { status: `motion=true|false, ${TEMPERATURE}, ${HUMIDITY}` },

  // Drives

  becker_motor: { command: `${upStopDownWords('position')}, moveTo:0-100%>position`, status: 'position:0-100%' },
  /** Tells how far it is open. */
  elero_R10: {
    command:
      `up>position=100, down>position=0, ${upStopDownWords('position', 100)}, silentUp>position=100, silentDown>position=0, ` +
      'moveTo:0-100%>position',
    status: 'position:0-100%',
    isShownClosed: true,
  },
  'd2-06-20': {
    command:
      'open>position=100&locked=0&running_state=stop, stop, lock>position=0&locked=1&running_state=stopLock, ' +
      'moveTo:0-100%>position&locked=0&running_state=stop, activate>function=true, deactivate>function=false, ' +
      'setFunction(position:1-100%, duration:300-7200s)',
    status:
      `position:0-100%!open, locked=0|1, running_state=${DRIVE_MOTION}, remaining_time:0-65535s, function=true|false, ` +
      `functionTilt:0-100%, functionDuration:0-7200s, error=${DRIVE_ERRORS}, tilt_counter:0-65535`,
    shownIn: { remaining_time: 'min', functionDuration: 'min' },
  },
  'd2-20-00': {
    command: 'level=0|1|2|3|4>level&mode=manu, mode=co2|humidity>mode',
    status:
      `level=4|3|2|1|0, mode=co2|humidity|manu, ${TEMPERATURE}, anti_freeze=on|off, message_code:0-255, ` +
      'filter_remaining_time',
    words: { level: 'level' },
  },

  // Windows and doors

  ...alike('d2-06-10 d2-06-ff SmartGuard2', guard),
  'd2-06-40': {
    status: `${WINDOW}, locked=true|false, error=error|no_error, battery:0-100%, lowbat=true|false, auth=true|false`,
  },
  'd2-06-50': {
    command: 'resetAlarm>alarm=no_alarm',
    status:
      `${WINDOW}, handle=open|tilted|closed, contact=open|closed, locked=true|false, alarm=alarm|no_alarm, ` +
      'battery:0-100%, lowbat=true|false, timeout=true|false',
  },
  'f6-10-00': { status: WINDOW },
  hoppe_door: { status: 'door=open|tilted|closed' },
  schueco_bolt: { status: 'state=unlocked!open|locked' },
  'd5-00-01': { status: `contact=open|closed, ${VOLTAGE}` },

  // Air and water

  ...alike('afriso_water_con afriso_water_eco', { status: 'water=true|false' }),
  afriso_asd_10: { status: 'smoke=true|false' },
  ...alike('a5-04-01 a5-04-03 a5-10-12', { status: `${TEMPERATURE}, ${HUMIDITY}` }),
  'a5-10-03': { status: `${TEMPERATURE}, setpoint:0-40°C` },
  ...alike('a5-09-08 a5-09-09', { status: 'co2:0-2000ppm' }),
};
