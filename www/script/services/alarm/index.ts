/** The alarm of both gateway generations. */
import { MGateway } from '../gateway';
import { MKxAlarmHandler, MKxProAlarmHandler } from './older';

export { type AlarmGateway, findAlarmGateway } from './choice';
export { type AlarmOptions, MKxAlarmHandler, MKxProAlarmHandler, NO_ALARM_TASK, type OlderAlarmHandler } from './older';
export { prepareAlarm } from './preparation';
export type { AlarmEntry, AlarmRule, DeviceReference } from './rule';
export { type AlarmMode, type AlarmState, type DetailedAlarmState, MKxAlarmHandler2 } from './rules';

MGateway.getAlarmHandler = (record) => (MGateway.isK2Plus(record) ? new MKxProAlarmHandler() : new MKxAlarmHandler());
