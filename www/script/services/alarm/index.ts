/** The alarm of both gateway generations. */
import { MGateway } from '../gateway';
import { MKxAlarmHandler, MKxProAlarmHandler } from './older';

export { type AlarmGateway, findAlarmGateway } from './choice';
export { carryThrough, insist, isSilence } from './insisting';
export { alarmRulesGateway } from './keeper';
export { findOlderAlarm, tellOlderAlarm } from './leftover';
export {
  type AlarmOptions,
  MKxAlarmHandler,
  MKxProAlarmHandler,
  NO_ALARM_TASK,
  type OlderAlarmHandler,
  readAlarmTasks,
} from './older';
export { hasAlarmRules, prepareAlarm } from './preparation';
export {
  type AlarmEntry,
  type AlarmRule,
  type AlarmTrigger,
  type DeviceReference,
  SIGNAL,
  withoutDevices,
} from './rule';
export { type AlarmMode, type AlarmState, type DetailedAlarmState, MKxAlarmHandler2 } from './rules';
export {
  type AlarmStatus,
  type Armed,
  armedIn,
  armedModes,
  armedOlder,
  armingNote,
  isArmed,
  MAlarmWatch,
  type OlderAlarm,
} from './status';

MGateway.getAlarmHandler = (record) => (MGateway.isK2Plus(record) ? new MKxProAlarmHandler() : new MKxAlarmHandler());
