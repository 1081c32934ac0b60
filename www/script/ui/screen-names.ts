/**
 * The screens that others open by name, and what each is opened with. One that nobody adds, or that isn't listed here,
 * fails the build. Of the layers above, this file knows types only.
 */
import type { Task } from '../../modules/taskmanager';
import type { AlarmKind } from '../automation/alarm/stored';
import type { ListedRule, Rule } from '../automation/model/rules';
import type { RulesHome } from '../automation/rules/home';
import type { AppScene } from '../automation/scenes/records';
import type { Beginning } from '../automation/tasks/changes';
import type { Reply } from '../core/gateway';
import type { ActionRecord, GatewayRecord, QrCodeRecord } from '../core/records';
import type { EulaActions } from '../pages/eula';
import type { LoginOptions } from '../pages/login';
import type { AlarmGateway, AlarmMode } from '../services/alarm';
import type { Secondary } from '../services/gateway';
import type { BackupEntry } from '../settings/backups/entry';
import type { Child } from './dom';

export const SCREENS = [
  // The way in
  'eula',
  'login',
  'setup',
  'load-config',
  'dashboard',
  'whatsnew',
  'forecast',
  // Rooms and devices
  'room-list',
  'room-create',
  'room-edit',
  'room-settings',
  'devicetype-list',
  'device-settings',
  'favorites',
  'add-device',
  'add-group',
  // Automation
  'task-list',
  'task-edit',
  'rule-edit',
  'scene-list',
  'scenes-edit',
  'action-edit',
  'heating-schedules',
  'alarm',
  'alarm-selection',
  'alarm-settings',
  'older-alarm-settings',
  'edit-alarm',
  'alarm-cloud-activation-settings',
  'messages-settings',
  'task-messages-settings',
  // Gateways, and hubs of other vendors
  'gateways-list',
  'gateway-select',
  'gateway-password',
  'gateway-cloud-password',
  'gateway-connection-error',
  'gateway-update',
  'forgot-gw-pw-page',
  'lock-gateway',
  'alarm-pin-settings',
  'expert-settings',
  'connneted-gateways',
  'connneted-gateway',
  'add-extender',
  'orphaned-devices',
  'udp-monitor',
  'change-wifi',
  'add-alpha',
  'add-fritz',
  'add-hautau',
  'add-junghome',
  // The account
  'account',
  'account-authorize',
  'account-authenticate',
  'register-page',
  'resend-page',
  'forgot',
  'forgot-page',
  'delete-account',
  'push-devices',
  'cloud-connections',
  'add-cloud-connection',
  // What is saved, loaded and taken along
  'configs',
  'list-configs',
  'save-config',
  'cloud_export',
  'pct14_import_export',
  'migrate_eltako_zireridi',
  'gateway-backup-list',
  'gateway-backup',
  'gateway-backup-restore',
  'qr-archive',
  'qr-archive-add',
  'qr-archive-edit',
  'qr-archive-load',
  'load-qr-code-config',
  // The app itself
  'settings',
  'settings-theme',
  'setting-weather',
  'lang-settings',
  'about',
  'privacy',
  'imprint',
  'support',
  'factory-reset',
] as const;

export type ScreenName = (typeof SCREENS)[number];

/** What a screen is opened with. One that isn't named here takes nothing. */
interface ScreenArguments {
  eula: [actions: EulaActions];
  login: [options?: LoginOptions];
  /** With a model it opens above other pages, for a further gateway. */
  setup: [model?: string, done?: () => void];
  whatsnew: [closed?: () => void];
  'room-list': [options?: { adds?: boolean }];
  'room-edit': [room: number, pagesBelow?: number];
  'device-settings': [device: number];
  'add-device': [room: number, category?: string];
  'add-group': [room: number, primary: GatewayRecord];
  /** Without a task, for a new one on the gateway. */
  'task-edit': [task: Task | null, tasks: readonly Task[], gateway?: GatewayRecord, beginning?: Beginning];
  'rule-edit': [rule?: Rule & Partial<ListedRule>, rules?: readonly ListedRule[]];
  'scenes-edit': [scene?: AppScene];
  'action-edit': [row?: ActionRecord];
  'alarm-selection': [primary: GatewayRecord];
  'alarm-settings': [alarm: AlarmGateway];
  'older-alarm-settings': [gateway: GatewayRecord];
  'edit-alarm': [home: RulesHome, mode: AlarmMode, kind: AlarmKind];
  'alarm-cloud-activation-settings': [gateway: GatewayRecord];
  'messages-settings': [gateway: GatewayRecord];
  'task-messages-settings': [gateway: GatewayRecord];
  'gateways-list': [addGateway?: () => void];
  'gateway-select': [chosen: (tile: { data: GatewayRecord }) => void];
  'gateway-password': [gateway: GatewayRecord, isElsewhere?: boolean];
  'gateway-cloud-password': [gateway: GatewayRecord, done?: () => void];
  /** `found` is the address where a search has found it, and where it refuses the password. */
  'gateway-connection-error': [gateway: GatewayRecord, found?: string];
  'forgot-gw-pw-page': [gateway: GatewayRecord, reason?: 'password' | 'reconnect'];
  /** `below` is the screen that opens this one, if it shows whether the gateway is locked: it is told of the change. */
  'lock-gateway': [gateway: GatewayRecord, below?: { info: Reply; setLocked(on: boolean): void }];
  'alarm-pin-settings': [gateway: GatewayRecord, pagesBelow?: number];
  'expert-settings': [gateway: GatewayRecord, info: Reply];
  'connneted-gateways': [primary: GatewayRecord];
  'connneted-gateway': [entry: Secondary, primary: GatewayRecord, title: Child];
  'add-extender': [primary: GatewayRecord, free: GatewayRecord[]];
  'orphaned-devices': [gateway: GatewayRecord];
  'udp-monitor': [gateway: GatewayRecord];
  'change-wifi': [gateway: GatewayRecord];
  'add-alpha': [name?: string];
  'add-fritz': [name?: string];
  'add-hautau': [name?: string];
  'add-junghome': [name?: string];
  /** It `replaces` the page on which the user has signed in, which lies below. */
  account: [page: { title: Child; replaces?: boolean }];
  'account-authorize': [{ success: () => void }];
  'save-config': [name?: string];
  'gateway-backup-restore': [backup: BackupEntry];
  /** With a code that isn't stored yet, after a teach-in. */
  'qr-archive-edit': [code?: Partial<QrCodeRecord>];
  'load-qr-code-config': [name: string];
}

export type ArgumentsOf<N extends ScreenName> = N extends keyof ScreenArguments ? ScreenArguments[N] : [];
/** The screens that can be opened with just this. */
export type ScreenFor<Given extends unknown[]> = {
  [N in ScreenName]: Given extends ArgumentsOf<N> ? N : never;
}[ScreenName];
