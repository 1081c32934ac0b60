/** The alarm of both gateway generations. */
import { MGateway } from '../gateway';
import { MKxAlarmHandler, MKxProAlarmHandler } from './older';

export { type AlarmGateway, alarmRulesGateway, findAlarmGateway } from './choice';
/** Storage key: when the delay began that runs before the alarm is armed. */
export const ARMING_START = 'alarmActivationDelayStart';

export { type AlarmOptions, MKxAlarmHandler, MKxProAlarmHandler, NO_ALARM_TASK, type OlderAlarmHandler } from './older';
export { prepareAlarm } from './preparation';
export { type AlarmEntry, type AlarmRule, type AlarmTrigger, type DeviceReference, SIGNAL } from './rule';
export { type AlarmMode, type AlarmState, type DetailedAlarmState, MKxAlarmHandler2 } from './rules';

MGateway.getAlarmHandler = (record) => (MGateway.isK2Plus(record) ? new MKxProAlarmHandler() : new MKxAlarmHandler());
