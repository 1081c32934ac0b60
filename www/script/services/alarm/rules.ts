/** The alarm as the gateways run it: two rules for each mode, which the app reads, writes, arms and disarms. */
import { ALARM_RULE_IDS, Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { type DeviceReference, isMeant } from '../../../modules/systemdata/identity/references';
import { sameContent } from '../../core/format';
import type { GatewayError, GatewayObject, Reply } from '../../core/gateway';
import { MRemoteHandler } from '../../core/modes';
import { asSwitch, optional } from '../../core/readers';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MGateway, type Secondary, uxaGateways } from '../gateway';
import { GatewayIds, readGatewayIds } from '../gateway-ids';
import { saveRule } from '../save-rule';
import { isStillStored } from '../stored-gateways';
import { carryThrough, isSilence } from './insisting';
import {
  type AlarmRule,
  addPreAlarm,
  alarmActivationRuleSkeleton,
  alarmSkeleton,
  type RuleChange,
  removeDevice,
  removePreAlarm,
  searchForDevice,
} from './rule';

export type AlarmMode = 'presence' | 'absence';
type AlarmRuleType = 'alarm' | 'alarmactivation';
export type RulesById = Record<string, AlarmRule>;
type ByMode<T> = Record<AlarmMode, T>;
type AlarmState = ByMode<boolean>;
export type DetailedAlarmState = ByMode<{ prealarm: boolean; alarm: boolean }>;

const IDS = { presence: { prealarm: 9996, alarm: 9997 }, absence: { prealarm: 9998, alarm: 9999 } };
const isOn = (value: unknown): boolean => !!optional(asSwitch)(value);

class AlarmRulesService {
  readonly ids = IDS;
  readonly alarmIds = ALARM_RULE_IDS;
  readonly types: Record<string, 'prealarm' | 'alarm'> = {
    9996: 'prealarm',
    9997: 'alarm',
    9998: 'prealarm',
    9999: 'alarm',
  };
  readonly supportedAlarmKeys = ['ip_button2', 'ip_button4', 'ip_button6', 'ip_button8', 'eltako_sec_button6'];
  readonly supportedConfirmationDevices = ['ip_siren', 'sonos', 'eltako_tf_alarm'];
  /** Window sensors that warn before they give the alarm. */
  readonly preAlarmDevices = ['d2-06-10', 'd2-06-ff', 'SmartGuard2'];
  readonly alarmSkeleton = alarmSkeleton;
  readonly alarmActivationRuleSkeleton = alarmActivationRuleSkeleton;
  readonly searchForDevice = searchForDevice;

  /** The rules that were armed when a gateway last told, and which one that was. */
  private armed: number[] = [];
  private keeper?: GatewayRecord;
  secondaryGateways: Secondary[] = [];
  private readonly rules = new Rules();

  /** A gateway is not deleted while it is set. Of one that broke down and was deleted, nobody could disarm the alarm. */
  get alarmIsActivated(): boolean {
    return this.armed.length > 0 && !!this.keeper && isStillStored(this.keeper);
  }
  hasPreAlarmDevices(): boolean {
    return SystemData.getDevices(({ info }) => this.preAlarmDevices.includes(String(info.data))).length > 0;
  }
  setSecondaryGateways(list: Secondary[] | null): void {
    this.secondaryGateways = list ?? [];
  }

  /** The alarm rule first, then the pre-alarm; when one is refused, the other is switched all the same. */
  async activateAlarm(
    gateway: GatewayObject,
    on: boolean,
    pin: string,
    mode: AlarmMode,
    done: (failed: number[] | null, finished: true, errors: GatewayError[]) => void,
  ): Promise<void> {
    const { alarm, prealarm } = IDS[mode];
    const failed: number[] = [];
    const errors: GatewayError[] = [];
    // Another phone may have armed a pre-alarm whose sensors this one doesn't know.
    const hasPreAlarm = this.hasPreAlarmDevices() || (!on && this.armed.includes(prealarm));
    const rules = hasPreAlarm ? [alarm, prealarm] : [alarm];
    for (const [place, rule] of rules.entries()) {
      const error = await this.turn(gateway, rule, on, pin);
      if (!error) continue;
      errors.push(error);
      // Nobody waits once more for a gateway that is off.
      const isAway = isSilence(error);
      failed.push(...rules.slice(place, isAway ? undefined : place + 1));
      if (isAway) break;
    }
    done(failed.length ? failed : null, true, errors);
  }

  private turn(gateway: GatewayObject, rule: number, on: boolean, pin: string): Promise<GatewayError | null> {
    const command = { rule, command: on ? 'activate' : 'deactivate', pin } as const;
    return carryThrough(
      () => new Promise((resolve) => this.rules.executeRuleCommand(gateway, command, resolve)),
      () =>
        new Promise((resolve) =>
          this.rules.getRuleStatebyGw(gateway, { rules: [rule] }, (error, states) =>
            resolve(error ?? !!states?.[rule]?.active === on),
          ),
        ),
    );
  }

  /** The errors are keyed by the gateway's IP address. With rules that were read before, nothing is asked. */
  getAlarmState(
    record: GatewayRecord,
    done: (errors: Record<string, true>, state: AlarmState | DetailedAlarmState) => void,
    isDetailed = false,
    known?: RulesById | null,
  ): void {
    const tell = (errors: Record<string, true>, isArmed: (id: number) => boolean): void => {
      const detailed = byMode((ids) => ({ prealarm: isArmed(ids.prealarm), alarm: isArmed(ids.alarm) }));
      const state = byMode((_ids, mode) => detailed[mode].prealarm || detailed[mode].alarm);
      // Who doesn't answer may well be armed.
      if (!Object.keys(errors).length) {
        this.armed = ALARM_RULE_IDS.filter(isArmed);
        this.keeper = record;
      }
      done(errors, isDetailed ? detailed : state);
    };
    if (known) return tell({}, (id) => isOn(known[id]?.active));
    const gateway = MGateway.getUXA(record)!;
    this.rules.getRuleStatebyGw(gateway, { rules: [...ALARM_RULE_IDS] }, (error, states) =>
      tell(error ? { [gateway._ip]: true } : {}, (id) => !error && !!states?.[id]?.active),
    );
  }

  /** The icon for all gateways together: absence counts more than presence. */
  getAlarmIcon(states: AlarmState[]): string {
    if (!states.length) return 'icons/undefined.png';
    if (states.some(({ absence }) => isOn(absence))) return 'dashboard/alarm_active.png';
    const isPresence = states.some(({ presence }) => isOn(presence));
    return `dashboard/alarm_${isPresence ? 'active_presence' : 'inactive'}.png`;
  }

  /** Both results are keyed by the gateway's MAC address. Without a gateway all are asked, in remote mode none. */
  getAlarmRules(
    gateway: GatewayObject | null,
    type: AlarmRuleType | null,
    done: (errors: Record<string, GatewayError> | null, rules: Record<string, RulesById>) => void,
  ): void {
    if (MRemoteHandler.isRemote()) return done(null, {});
    const gateways = gateway ? [gateway] : uxaGateways().map((record) => MGateway.getUXA(record)!);
    this.rules.getAll(gateways, type, (errors, rules) => done(errors, rules as Record<string, RulesById>));
  }

  compareAlarmRules(ids: (string | number)[]): boolean {
    return ids.length === ALARM_RULE_IDS.length && missingIn(ids).length === 0;
  }

  /** Overwrites what is stored under the ids: who only completes a gateway's rules names those that are missing. */
  async addAlarmRules(
    gateway: GatewayObject,
    saved?: ((error: GatewayError | null, reply: Reply | undefined, id: string) => void) | null,
    done?: () => void,
    ids: readonly number[] = ALARM_RULE_IDS,
  ): Promise<void> {
    const rule = alarmSkeleton();
    for (const id of ids) {
      await new Promise<void>((resolve) =>
        this._addAlarmRule(id, gateway, rule, (error, reply, given) => {
          saved?.(error, reply, given ?? String(id));
          resolve();
        }),
      );
    }
    done?.();
  }
  _addAlarmRule(
    id: number | string,
    gateway: GatewayObject,
    rule: AlarmRule,
    done: Parameters<Rules['save']>[3],
  ): void {
    saveRule(gateway, id, rule).then((given) => done(null, { id: given }, given), done);
  }

  /** The device that a trigger means. The user is told when its gateway is no longer connected to the primary. */
  getDeviceFromTrigger(reference: DeviceReference, record: GatewayRecord): DeviceRecord | undefined {
    const ids = new GatewayIds(record, this.secondaryGateways);
    const gateway = reference.device?.gateway;
    if (ids.indexOf(gateway) === undefined) {
      if (!ids.has(gateway)) MNoty.info(text('t_task_extender_connection_needed'));
      return undefined;
    }
    return SystemData.getDevices((device) => isMeant(reference, device, ids))[0];
  }

  /**
   * Adds or removes the pre-alarm in the alarm keys, or takes a deleted sensor out of the alarm itself. Told at the end
   * is whether something was left undone.
   */
  async updateAlarmRules(
    gateway: GatewayObject,
    withPreAlarm: boolean,
    done: (hasFailed: boolean) => void,
    type: AlarmRuleType = 'alarmactivation',
    removed?: DeviceRecord,
  ): Promise<void> {
    const change = withPreAlarm
      ? addPreAlarm
      : type === 'alarmactivation'
        ? removePreAlarm
        : await removalOf(removed, gateway);
    if (!change) return done(true);
    const read = (): Promise<RulesById | undefined> =>
      new Promise((resolve) => this.getAlarmRules(gateway, type, (_errors, found) => resolve(found[gateway._mac])));
    const changeOf = (rule?: AlarmRule): AlarmRule | null => {
      const changed = rule ? change(rule) : null;
      return sameContent(changed, rule) ? null : changed;
    };
    const rules = await read();
    let hasFailed = !rules;
    for (const [id, rule] of Object.entries(rules ?? {})) {
      if (!changeOf(rule)) continue;
      // Written back as it was some requests ago, it would undo an arming by another phone meanwhile.
      const present = await read();
      const changed = changeOf(present?.[id]);
      const isSaved = !changed || (await saveRule(gateway, id, changed).catch(() => false));
      hasFailed ||= !present || !isSaved;
    }
    done(hasFailed);
  }
}

/** None when the gateway doesn't tell which others it knows: their devices may have the same id. */
async function removalOf(removed: DeviceRecord | undefined, gateway: GatewayObject): Promise<RuleChange | null> {
  const [error, ids] = await readGatewayIds(gateway);
  return error ? null : removeDevice(removed, ids);
}

/** Alarm rules that a gateway lacks, given the ids that it has. */
export const missingIn = (ids: (string | number)[]): number[] =>
  ALARM_RULE_IDS.filter((id) => !ids.some((known) => Number(known) === id));

const byMode = <T>(make: (ids: (typeof IDS)[AlarmMode], mode: AlarmMode) => T): ByMode<T> => ({
  presence: make(IDS.presence, 'presence'),
  absence: make(IDS.absence, 'absence'),
});

export const MKxAlarmHandler2 = new AlarmRulesService();
