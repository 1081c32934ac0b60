/** The app-wide events by which services and views tell each other that something has changed. */
import { onTouch } from './touch';

const EVENTS = {
  WEATHER_UPDATED: 'weather_updated',
  ROOM_ADDED: 'room_added',
  ROOM_EDITED: 'room_edited',
  ROOM_DELETED: 'room_deleted',
  DEVICE_ADDED: 'device_added',
  DEVICE_EDITED: 'device_edited',
  DEVICE_DELETED: 'device_deleted',
  GATEWAY_ADDED: 'gateway_added',
  GATEWAY_EDITED: 'gateway_edited',
  GATEWAY_DELETED: 'gateway_deleted',
  FAVORITE_ADDED: 'favorite_added',
  FAVORITE_DELETED: 'favorite_deleted',
  SLIDER_START: 'slider_started',
  SLIDER_END: 'slider_end',
  CONFIG_ADDED: 'config_added',
  CONFIG_DELETED: 'config_deleted',
  BACKUP_ADDED: 'backup_added',
  BACKUP_DELETED: 'backup_deleted',
  PUSH_DEVICE_ADDED: 'push_device_added',
  PUSH_DEVICE_DELETED: 'push_device_deleted',
  ALARM_ACTIVATED: 'alarm_activated',
  ALARM_DEACTIVATED: 'alarm_deactivated',
  CLOUD_CONNECTION_ADDED: 'cloud_connection_added',
  CLOUD_CONNECTION_DELETED: 'cloud_connection_deleted',
  TASK_EDITED: 'task_edited',
  TASK_DELETED: 'task_deleted',
  TASK_ITEM_DELETED: 'task_item_deleted',
  SCENE_EDITED: 'scene_edited',
  SCENE_DELETED: 'scene_deleted',
  SCENE_ITEM_DELETED: 'scene_item_deleted',
  GROUP_ADDED: 'group_added',
  GROUP_EDITED: 'group_edited',
  GROUP_DELETED: 'group_deleted',
  GROUP_DEVICE_ADDED: 'group_device_added',
  GROUP_DEVICE_DELETED: 'group_device_deleted',
  UXA_UPDATE_AVAILABLE: 'uxa_update_available',
  DROPDOWN_OPENED: 'dropdown_opened',
  BACK_PRESSED: 'back_pressed',
  IR_CODE_ADDED: 'ir_code_added',
  IR_CODE_EDITED: 'ir_code_edited',
  IR_CODE_DELETED: 'ir_code_deleted',
  HEARTBEAT_OK: 'heartbeat_ok',
  HEARTBEAT_FAILED: 'heartbeat_failed',
  HEARTBEAT_LOCKED_TRUE: 'heartbeat_locked_true',
  HEARTBEAT_LOCKED_FALSE: 'heartbeat_locked_false',
  HEARTBEAT_RECOVERY_TRUE: 'heartbeat_recovery_true',
  HEARTBEAT_RECOVERY_FALSE: 'heartbeat_recovery_false',
  SOCKET_OPEN_FAILED: 'socket_open_failed',
  ALARM_UPDATE: 'alarm_update',
  SEARCH_UPDATE: 'search_update',
  APP_RESUME: 'app_resume',
  MULTI_GATEWAY_ENABLED: 'multi_gateway_enabled',
  MULTI_GATEWAY_DISABLED: 'multi_gateway_disabled',
  UPDATE_SETTINGS: 'update_settings',
} as const;

interface AppEvent {
  readonly type: string;
}
// biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own, which its listeners know.
type EventHandler = (event: AppEvent, ...args: any[]) => void;
export interface EventHandle {
  off(): void;
}

const handlers = new Map<string, Set<EventHandler>>();

export const MEvents = {
  ...EVENTS,

  /** One handler for any number of events. The handle removes exactly this registration. */
  on(...args: [...names: string[], handler: EventHandler]): EventHandle {
    const given = args.filter((arg) => typeof arg === 'function').at(-1);
    const names = args.filter((arg) => typeof arg === 'string');
    const own: EventHandler = (...values) => given?.(...values);
    for (const name of names) {
      if (!handlers.has(name)) handlers.set(name, new Set());
      handlers.get(name)?.add(own);
    }
    return {
      off: () => {
        for (const name of names) handlers.get(name)?.delete(own);
      },
    };
  },
  /** Handlers run at once, in the order of registration. A list is spread into several arguments. */
  trigger(type: string, args?: unknown): void {
    const values = Array.isArray(args) ? args : args === undefined ? [] : [args];
    for (const handler of [...(handlers.get(type) ?? [])]) handler({ type }, ...values);
  },
  /** Removes every handler of the names, whoever registered it. Views use their handle's `off` instead. */
  off(...names: string[]): void {
    for (const name of names) handlers.delete(name);
  },
  onTouch,
};
