/** The task record: what new tasks and their elements begin with, and the units in which their values are stored. */
import type { Task, TaskElement } from '../../../modules/taskmanager';
import { publicInfo } from '../../../modules/taskmanager';
import type { DeviceInfo, GatewayInfo } from '../../core/records';
import type { Hysteresis } from './task-triggers';
import { type Conversion, conversionOf, shownValue, storedValue } from './units';

export const EVERY_DAY = '1111111';
/** Dates that mean no limit. */
export const FROM_NOW_ON = '2000-00-00';
export const WITHOUT_END = '2099-00-00';

/** The address that a new web request shows until there is one. */
export const PLACEHOLDER_HOST = 'example.com';

type Make = () => TaskElement;
const state = (gateway: Partial<GatewayInfo>): TaskElement => ({
  type: 'device.status',
  device: {},
  status: '',
  op: '',
  value: '',
  hysteresis: null,
  gateway: publicInfo(gateway),
});

/** Each member but `task` gives a new record. */
export const MTaskSkeletons = {
  task: {
    name: '',
    active: true,
    cloudTaskIds: [],
    isAlarmTask: false,
    // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
    root: { type: 'root', if: [], then: [{ type: 'condition', if: [], then: [] }] },
  } as Pick<Task, 'name' | 'active' | 'cloudTaskIds' | 'isAlarmTask' | 'root'>,
  timer: (() => ({
    type: 'timer',
    time: '12:00',
    week: EVERY_DAY,
    start: FROM_NOW_ON,
    end: WITHOUT_END,
    op: '=',
  })) as Make,
  astro: (() => ({
    type: 'astro',
    astro: 'sunrise',
    week: EVERY_DAY,
    start: FROM_NOW_ON,
    end: WITHOUT_END,
    delay: 0,
    offTime: null,
  })) as Make,
  trigger: state,
  ir: (() => ({ type: 'ir', ir: { code: '' } })) as Make,
  timeCondition: (() => ({ type: 'timer', time: '12:00', week: EVERY_DAY, op: '>=' })) as Make,
  timespanCondition: (() => ({ type: 'timespan', startTime: '09:00', endTime: '15:00', week: EVERY_DAY })) as Make,
  operator: (() => ({ type: 'logic.operator', op: 'AND' })) as Make,
  deviceAction: (gateway: Partial<GatewayInfo>): TaskElement => ({
    type: 'action',
    subtype: 'command',
    device: {},
    gateway: publicInfo(gateway),
  }),
  gwRgb: (gateway: Partial<GatewayInfo>): TaskElement => ({
    type: 'action',
    subtype: 'command',
    gwRgb: true,
    command: { type: 'enum', name: 'LED yellow', ref: { value: 'ledYellow' } },
    gateway: publicInfo(gateway),
  }),
  soundAction: (() => ({
    type: 'action',
    subtype: 'audio',
    device: null,
    command: { value: 'playFile', file: null, repeat: 10, volume: 50 },
  })) as Make,
  mail: (() => ({ type: 'action', subtype: 'EMAIL' })) as Make,
  push: (() => ({ type: 'action', subtype: 'PUSH' })) as Make,
  break: (() => ({ type: 'action', subtype: 'wait', value: 5000 })) as Make,
  http: (() => ({
    type: 'action',
    subtype: 'http.action',
    protocol: 'http',
    hostname: PLACEHOLDER_HOST,
    port: null,
    pathname: '/',
    method: 'GET',
    query: null,
    headers: null,
    body: null,
    auth: null,
  })) as Make,
};

interface Measured extends TaskElement {
  device?: Partial<DeviceInfo> | null;
  status?: string;
  value?: unknown;
  hysteresis?: Hysteresis | null | 0;
}
type Convert = (conversion: Conversion, value: unknown, loaded?: unknown) => unknown;

/** The hysteresis is a value of the same state. */
function converted(element: TaskElement, convert: Convert, loaded?: TaskElement): TaskElement {
  const measured = element as Measured;
  const conversion = measured.device ? conversionOf(measured.device, measured.status) : null;
  if (!conversion) return { ...element };
  const { value, hysteresis } = measured;
  // Another state's value says nothing about this one's.
  const before = (loaded as Measured | undefined)?.status === measured.status ? (loaded as Measured) : undefined;
  return {
    ...element,
    value: convert(conversion, value, before?.value),
    ...(hysteresis && {
      hysteresis: {
        ...hysteresis,
        value: convert(conversion, hysteresis.value, Object(before?.hysteresis).value),
      },
    }),
  };
}

/** An element in the units that people read. */
export const toShown = (element: TaskElement): TaskElement => converted(element, shownValue);

/** An element as the gateway stores it. With the one that was loaded, untouched values stay exactly what they were. */
export const toStored = (element: TaskElement, loaded?: TaskElement): TaskElement =>
  converted(element, storedValue, loaded);
