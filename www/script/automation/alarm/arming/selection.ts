/** The way to the PIN pad: at once while the alarm is armed, else by the choice of what is to be guarded. */
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { drawTiles } from '../../../pages/tiles';
import type { AlarmMode } from '../../../services/alarm';
import { ask, MGateway } from '../../../services/gateway';
import { readGatewayIds } from '../../../services/gateway-ids';
import { el } from '../../../ui/dom';
import { MEvents } from '../../../ui/events';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import { type RulesById, readRules } from '../stored';
import { addChecks } from './checks';
import { type OpenSensor, openSensors, tellOpen } from './open-sensors';
import { openPad } from './pad';
import { readArmed } from './requests';

const PAGE = 'alarm-selection';
const MODES = ['absence', 'presence'] as const;
/** The pad is seen before what is said about it. */
const GAP = 500;

interface Alarm {
  armed: AlarmMode[];
  /** Only for who is about to arm, and not to be had by way of the cloud. */
  rules: RulesById | null;
}

/** What the dashboard last knew may be old: another phone, or a key, arms too. */
export async function openArming(record: GatewayRecord): Promise<void> {
  const alarm = await busy(null, async () => ((await mayAsk(record)) ? readAlarm(record) : undefined));
  if (alarm === undefined) return;
  const [armed] = alarm?.armed ?? [];
  if (armed) return void openPad(record, armed, true);
  if (!alarm) MNoty.warning(join(text('t_error_alarm_status'), ` IP: ${record.info.ip ?? ''}`));
  const view = new MAlarmActivationSelectionView(record, alarm?.rules);
  openOnce({ id: PAGE, icon: 'dashboard/alarm_inactive.png', title: text('alarm'), view });
}

/** By way of the cloud the gateway must allow it. */
async function mayAsk(record: GatewayRecord): Promise<boolean> {
  if (!MRemoteHandler.isRemote()) return true;
  const [error, { rcs }] = await ask(MGateway.getUXA(record)!, '/info');
  if (error) MNoty.info(text('errorgettingsysteminfo'));
  else if (!Number(rcs)) MNoty.info(text('t_info_cloud_action_disalbed'));
  return !error && !!Number(rcs);
}

/** Whether it is armed, the gateway itself must say: what the rules have stored may be less than it runs. */
async function readAlarm(record: GatewayRecord): Promise<Alarm | null> {
  const armed = await readArmed(record);
  if (!armed) return null;
  const needsRules = !armed.length && !MRemoteHandler.isRemote();
  const rules = needsRules ? await readRules(MGateway.getUXA(record)!).catch(() => null) : null;
  return { armed, rules };
}

/** What stands open, while the alarm is made ready to be armed. */
async function lookRound(record: GatewayRecord, mode: AlarmMode, rules: RulesById): Promise<OpenSensor[]> {
  const [error, ids] = await readGatewayIds(MGateway.getUXA(record)!);
  if (error) return [];
  await addChecks(mode, rules, ids);
  return openSensors(mode, rules, ids);
}

export class MAlarmActivationSelectionView extends View {
  /** Without rules, which may be none, the gateway has not told. */
  constructor(
    private readonly record: GatewayRecord,
    private readonly rules?: RulesById | null,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { record, rules } = this;
    if (rules === undefined) {
      const hint = text('t_error_get_alarm', record.info.ip ?? '', record.name);
      return container.append(el('p', { class: 'gateway-hint' }, hint));
    }
    const tiles = MODES.map((mode) => ({ mode, text: text(`${mode}_mode`), icon: `alarm/${mode}.png` }));
    drawTiles(container, tiles, ({ mode }) => void this.choose(mode));
    this.scope.add(MEvents.on(MEvents.ALARM_UPDATE, () => void this.follow()));
  }
  private get isInUse(): boolean {
    return MPageHandler.current()?.name === PAGE;
  }

  /** Another phone, or a key, was faster. */
  private async follow(): Promise<void> {
    const armed = await readArmed(this.record);
    if (!armed?.length || !this.isInUse) return;
    MPageHandler.back();
    MNoty.success(text('alarm_activated'));
  }

  private async choose(mode: AlarmMode): Promise<void> {
    const { record, rules } = this;
    const open = rules ? await busy(null, () => lookRound(record, mode, rules)) : [];
    if (!this.isInUse) return;
    const pad = openPad(record, mode, false);
    // Whoever leaves the pad is done with the alarm.
    MPageHandler.removeLastPage();
    if (open.length) pad.scope.after(GAP, () => tellOpen(open));
  }
}
