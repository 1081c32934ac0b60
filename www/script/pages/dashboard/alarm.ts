/** The alarm tile of both dashboards: its picture follows the alarm of the gateways, and a tap leads to arming it. */
import { forgetFailures, tellStayedOff } from '../../automation/alarm/arming/told';
import { CFG } from '../../core/config';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import {
  type AlarmMode,
  type AlarmStatus,
  armedIn,
  armedModes,
  armingNote,
  isArmed,
  MAlarmWatch,
  MKxAlarmHandler2,
} from '../../services/alarm';
import { MGateway, primaryGateway, tellAlarmTrouble, tellProtected, uxaGateways } from '../../services/gateway';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { refusedInDemo } from '../modes';
import { repairRecords, rulesOn, scenesOn } from './repair';

export const UNKNOWN = 'icons/undefined.png';

interface AlarmPicture {
  show(icon: string): void;
  spin(): void;
  /** False while another page lies above the tile. */
  isSeen(): boolean;
}

export class AlarmTile {
  /** A failure is told when it begins, not at each heartbeat, and not over other pages. */
  private isUnknown = false;
  /** What the app was about to arm when it ended. */
  private interrupted?: AlarmMode;

  constructor(
    private readonly scope: Scope,
    private readonly picture: AlarmPicture,
  ) {
    MAlarmWatch.watch(scope, (status) => this.show(status));
  }

  /** The tile has just been drawn. */
  start(): void {
    if (MDemoHandler.isDemo()) return;
    if (!isOffered()) return this.picture.show(UNKNOWN);
    this.picture.spin();
    this.interrupted = (['absence', 'presence'] as const).find(armingNote.isFor);
    void MAlarmWatch.ask();
    if (CFG.defaults.hasAlarm2 && !MRemoteHandler.isRemote() && !hasK2Plus()) void repair();
  }

  private show(status: AlarmStatus): void {
    if (!isOffered()) return;
    this.picture.show(iconOf(status));
    forgetFailures(status);
    const armed = isArmed(status);
    const wasUnknown = this.isUnknown;
    this.isUnknown = armed === 'unknown' && (wasUnknown || this.picture.isSeen());
    if (this.isUnknown && !wasUnknown) void tellUnknown(status);
    if (this.interrupted && status.rules) this.tellInterrupted(this.interrupted, status);
  }
  /** Somebody has left a house that isn't guarded, unless a key or another phone has armed it since. */
  private tellInterrupted(mode: AlarmMode, status: AlarmStatus): void {
    this.interrupted = undefined;
    armingNote.clear();
    if (armedIn(status, mode) !== 'armed') tellStayedOff(mode);
  }

  /** Arming and disarming. Who comes home has seconds to disarm: no other gateway may hold that up. */
  async open(): Promise<void> {
    if (refusedInDemo()) return;
    const primary = CFG.defaults.hasAlarm2 && MGateway.getLocalPrimary();
    if (primary) return openScreen('alarm-selection', primary);
    if (!isOffered()) return void tellAlarmTrouble();
    if (!MGateway.hasPrimaryCandidates()) return openScreen('alarm');
    const { keeper, older } = await busy(null, () => MAlarmWatch.ask());
    if (this.scope.ended) return;
    if (keeper) openScreen('alarm-selection', keeper);
    else if (older.length) openScreen('alarm');
    else void tellAlarmTrouble();
  }
}

const hasK2Plus = (): boolean => uxaGateways().some(MGateway.isK2Plus);
const isOffered = (): boolean => CFG.defaults.hasAlarm || CFG.defaults.hasAlarm2 || hasK2Plus();

function iconOf(status: AlarmStatus): string {
  const armed = isArmed(status);
  if (armed === 'unknown') return status.silent.length ? 'dashboard/alarm_disconnect.png' : UNKNOWN;
  if (armed === 'part') return 'dashboard/alarm_part.png';
  if (armed === 'disarmed') return MKxAlarmHandler2.getAlarmIcon([{ presence: false, absence: false }]);
  const isAtHome = armedModes(status).join() === 'presence';
  return MKxAlarmHandler2.getAlarmIcon([{ presence: isAtHome, absence: !isAtHome }]);
}

/** All rules and scenes of the primary are looked through for gateways that are gone. */
async function repair(): Promise<void> {
  const gateway = MGateway.getUXA(await primaryGateway());
  const rules = gateway && (await rulesOn(gateway));
  if (rules) await repairRecords(gateway, rules, (await scenesOn(gateway)) ?? {});
}

async function tellUnknown({ keeper }: AlarmStatus): Promise<void> {
  if (keeper) await tellFailure(keeper, keeper.info.ip ?? '');
  else await tellAlarmTrouble();
}

/** Older firmware doesn't know the alarm rules. */
async function tellFailure(gateway: GatewayRecord, address: string): Promise<void> {
  const isRemote = MRemoteHandler.isChosen();
  if ((await tellProtected(gateway)) || isRemote !== MRemoteHandler.isChosen()) return;
  const minimum = gateway.info.hwv === 'CA' ? '1.0.23' : '1.21.0';
  const where = ` IP: ${address}`;
  if (MGateway.checkMinFwVersion(minimum, gateway)) MNoty.warning(join(text('t_error_alarm_status'), where));
  else MNoty.info(join(text('t_error_alarm_status_fw_required', minimum), where));
}
