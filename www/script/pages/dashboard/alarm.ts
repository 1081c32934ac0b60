/** The alarm tile of both dashboards: its picture follows the alarm of the gateways, and a tap leads to arming it. */
import { SystemData } from '../../../modules/systemdata';
import { ALARM_TASK, type Task, taskManager } from '../../../modules/taskmanager';
import { CFG } from '../../core/config';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { storage } from '../../core/storage';
import {
  type AlarmRule,
  type AlarmState,
  ARMING_START,
  alarmRulesGateway,
  findAlarmGateway,
  MKxAlarmHandler2,
} from '../../services/alarm';
import { alarmTrouble, MGateway, primaryOrError, uxaGateways } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { MEvents } from '../../ui/events';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { refusedInDemo } from '../modes';
import { repairRecords, rulesOn, scenesOn } from './repair';
import { MKxRulesHandler } from './rules';

export const UNKNOWN = 'icons/undefined.png';
const WATCHDOG = 30_000;
const NOTICE = 8000;

export interface AlarmPicture {
  show(icon: string): void;
  spin(): void;
}

export class AlarmTile {
  /** One reading at a time; what changed meanwhile is read afterwards. */
  private reading: object | null = null;
  private isStale = false;
  /** Whether the gateway could not be reached at the last heartbeat. Null after the app has slept. */
  private isLost: boolean | null = false;

  constructor(
    private readonly scope: Scope,
    private readonly picture: AlarmPicture,
  ) {
    const { ALARM_UPDATE, ALARM_ACTIVATED, ALARM_DEACTIVATED, APP_RESUME, HEARTBEAT_OK, HEARTBEAT_FAILED } = MEvents;
    scope.add(MEvents.on(ALARM_UPDATE, () => this.update()));
    scope.add(MEvents.on(HEARTBEAT_OK, HEARTBEAT_FAILED, () => this.follow()));
    scope.add(
      MEvents.on(APP_RESUME, () => {
        // The network may need a moment longer than the app: the next heartbeat looks again.
        this.isLost = null;
        MEvents.trigger(ALARM_UPDATE);
      }),
    );
    scope.add(MEvents.on(ALARM_ACTIVATED, () => picture.show('dashboard/alarm_active.png')));
    scope.add(MEvents.on(ALARM_DEACTIVATED, () => picture.show('dashboard/alarm_inactive.png')));
  }

  /** The tile has just been drawn. Rules that can't be read are told only now, not at every change. */
  start(): void {
    if (MDemoHandler.isDemo()) return;
    this.picture.spin();
    this.update(true);
  }

  /** What a gateway tells while it can't be reached is heard by nobody. */
  private follow(): void {
    const keeper = alarmRulesGateway();
    const isLost = MHeartbeat.getOfflineGateways().some(({ index }) => index === keeper?.index);
    if (isLost !== this.isLost) this.update();
    this.isLost = isLost;
  }

  update(isStart = false): void {
    if (MDemoHandler.isDemo()) return;
    if (this.reading) {
      this.isStale = true;
      return;
    }
    const reading = {};
    this.reading = reading;
    const finish = this.scope.guard((icon: string) => {
      if (this.reading !== reading) return;
      cancel();
      this.reading = null;
      this.picture.show(icon);
      if (this.isStale) this.update();
    });
    const cancel = this.scope.after(WATCHDOG, () => finish(UNKNOWN));
    this.isStale = false;
    this.read(isStart).then(finish, () => finish(UNKNOWN));
  }

  private async read(isStart: boolean): Promise<string> {
    const { hasAlarm, hasAlarm2 } = CFG.defaults;
    if (!hasAlarm && !hasAlarm2 && !hasK2Plus()) return UNKNOWN;
    const rules = hasAlarm2 && !MRemoteHandler.isRemote() && !hasK2Plus() ? await readRules(isStart) : null;
    const found = await findAlarmGateway(!isStart);
    if (!found) return UNKNOWN;
    if (isStart && found.kind === 'alarm2') tellInterrupted();
    return found.kind === 'alarm' ? olderIcon(found.gateway) : currentIcon(found.gateway, rules);
  }

  /** Arming and disarming. */
  async open(): Promise<void> {
    if (refusedInDemo()) return;
    const { hasAlarm, hasAlarm2 } = CFG.defaults;
    // Who comes home has seconds to disarm: no other gateway may hold that up.
    const primary = hasAlarm2 && MGateway.getLocalPrimary();
    if (primary) return openScreen('alarm-selection', primary);
    const found = await busy(null, async () => {
      const tasks = await readTasks();
      if (!tasks || !(hasAlarm || hasAlarm2)) return undefined;
      if (hasK2Plus() || tasks.some(({ id }) => id === ALARM_TASK)) return findAlarmGateway();
      const gateway = hasAlarm2 && alarmRulesGateway();
      return gateway ? ({ gateway, kind: 'alarm2' } as const) : undefined;
    });
    if (this.scope.ended) return;
    if (found === undefined) MNoty.warning(text(alarmTrouble()));
    else if (found?.kind === 'alarm') openScreen('alarm');
    else if (found) openScreen('alarm-selection', found.gateway);
  }
}

const hasK2Plus = (): boolean => SystemData.getGateways(({ info }) => (info.hwv ?? info.version) === 'EA').length > 0;

/** The alarm rules of the primary. On the way, all its rules and scenes are looked through for gateways that are gone. */
async function readRules(isStart: boolean): Promise<Record<string, AlarmRule> | null> {
  const [failed, primary] = await primaryOrError();
  if (failed && isStart) MNoty.warning(text('errorgettingtasks'));
  const gateway = MGateway.getUXA(primary);
  const rules = gateway && (await rulesOn(gateway));
  // A new gateway has none yet. That is no failure: the start-up checks write its alarm.
  if (!rules) {
    if (isStart) MNoty.warning(text(alarmTrouble()));
    return null;
  }
  if (isStart) {
    const scenes = await scenesOn(gateway);
    void repairRecords(gateway, rules, scenes ?? {});
  }
  const alarm = MKxRulesHandler.filterRules(rules, 'alarm') ?? {};
  return Object.keys(alarm).length ? (alarm as Record<string, AlarmRule>) : null;
}

/** The app counts the delay itself. When it ended meanwhile, somebody has left a house that isn't guarded. */
function tellInterrupted(): void {
  if (!storage.getItem(ARMING_START)) return;
  storage.removeItem(ARMING_START);
  MNoty.warning(text('t_error_activating_alarm'), false);
}

const olderIcon = (gw: GatewayRecord): Promise<string> =>
  new Promise((resolve) =>
    MGateway.getAlarmHandler(gw).getIcon({
      gw,
      success: resolve,
      failure: () => resolve('dashboard/alarm_disconnect.png'),
    }),
  );

async function currentIcon(gateway: GatewayRecord, rules: Record<string, AlarmRule> | null): Promise<string> {
  const [failed, state] = await new Promise<[Record<string, true>, AlarmState]>((resolve) =>
    MKxAlarmHandler2.getAlarmState(gateway, (...answer) => resolve(answer as never), false, rules),
  );
  const [address] = Object.keys(failed);
  if (address !== undefined) tellFailure(gateway, address);
  return MKxAlarmHandler2.getAlarmIcon(address === undefined ? [state] : []);
}

/** Older firmware doesn't know the alarm rules. */
function tellFailure(gateway: GatewayRecord, address: string): void {
  const minimum = gateway.info.hwv === 'CA' ? '1.0.23' : '1.21.0';
  const where = ` IP: ${address}`;
  if (MGateway.checkMinFwVersion(minimum, gateway)) MNoty.warning(join(text('t_error_alarm_status'), where), NOTICE);
  else MNoty.info(join(text('t_error_alarm_status_fw_required', minimum), where), NOTICE);
}

/** The tasks of all gateways; null when none of them answers. One that is off must not keep the alarm from the user. */
async function readTasks(): Promise<Task[] | null> {
  const readOne = (record: GatewayRecord): Promise<Task[] | null> =>
    new Promise((resolve) =>
      taskManager.getAllTasks([MGateway.getUXA(record)!], (error, tasks) => resolve(error ? null : tasks)),
    );
  const answers = await Promise.all(uxaGateways().map(readOne));
  return answers.some(Boolean) ? answers.flatMap((tasks) => tasks ?? []) : null;
}
