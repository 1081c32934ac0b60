/** The alarm of both gateway generations. */
import { MGateway } from '../gateway';
import { MKxAlarmHandler, MKxProAlarmHandler } from './older';

export type { DeviceReference } from '../../../modules/systemdata/identity/references';
export { type AlarmGateway, getAlarmGw } from './choice';
export { carryThrough, insist, isSilence } from './insisting';
export { alarmRulesGateway } from './keeper';
export { findOlderAlarm, tellOlderAlarm } from './leftover';
export { type AlarmOptions, MKxAlarmHandler, readAlarmTasks, removeAlarmTask } from './older';
export { hasAlarmRules, prepareAlarm } from './preparation';
export {
  type AlarmEntry,
  type AlarmRule,
  type AlarmTrigger,
  SIGNAL,
  withoutDevices,
} from './rule';
export { type AlarmMode, type DetailedAlarmState, MKxAlarmHandler2, type RulesById } from './rules';
export {
  type AlarmStatus,
  type Armed,
  armedIn,
  armedModes,
  armedOlder,
  armingNote,
  isArmed,
  LAG,
  MAlarmWatch,
} from './status';

// Runs once, when this module loads: the handlers import MGateway themselves, so the factory is
// handed to it from here. Each call makes a new handler, and callers can't treat both alike
// throughout: only the one for gateways other than the K2+ has createAlarmTaskIfMissing, and its
// selectAlarmTask throws.
MGateway.getAlarmHandler = (record) => (MGateway.isK2Plus(record) ? new MKxProAlarmHandler() : new MKxAlarmHandler());
