/** The way to the PIN pad: at once while the alarm is armed, else by the choice of what is to be guarded. */
import { sameContent } from '../../../core/format';
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { drawTiles } from '../../../pages/tiles';
import {
  type AlarmMode,
  type AlarmStatus,
  armedIn,
  armedModes,
  armedOlder,
  insist,
  isSilence,
  MAlarmWatch,
} from '../../../services/alarm';
import { ask, MGateway, tellProtected } from '../../../services/gateway';
import { readGatewayIds } from '../../../services/gateway-ids';
import { el } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import { MButtonView } from '../../../ui/widgets';
import { askToDisarm } from '../older/pin';
import { readRules } from '../stored';
import { addChecks } from './checks';
import { type OpenSensor, openSensors, tellOpen } from './open-sensors';
import { type MAlarm2ActivationView, openPad } from './pad';
import { tellArmed } from './told';

const PAGE = 'alarm-selection';
const MODES = ['absence', 'presence'] as const;
/** The pad is seen before what is said about it. */
const GAP = 500;

/** What the dashboard last knew may be old: another phone, or a key, arms too. */
export async function openArming(record: GatewayRecord): Promise<void> {
  const status = await busy(null, async () => ((await mayAsk(record)) ? MAlarmWatch.ask(record) : null));
  if (!status) return;
  const found = armedModes(status)[0] ?? MODES.findLast((mode) => armedIn(status, mode) === 'part');
  if (found) return void openPad(record, found, status);
  const view = new MAlarmActivationSelectionView(record, status);
  openOnce({ id: PAGE, icon: 'dashboard/alarm_active.png', title: text('alarm'), view });
  if (!status.rules && !(await tellProtected(record)) && !view.scope.ended)
    MNoty.warning(join(text('t_error_alarm_status'), ` IP:${record.info.ip ?? ''}`));
}

/** By way of the cloud the gateway must allow it. */
async function mayAsk(record: GatewayRecord): Promise<boolean> {
  if (!MRemoteHandler.isRemote()) return true;
  const askFor = () => ask(MGateway.getUXA(record)!, '/info');
  const [error, { rcs }] = await insist(askFor, ([lost]) => isSilence(lost));
  if (error) MNoty.info(text('errorgettingsysteminfo'));
  else if (!Number(rcs)) MNoty.info(text('t_info_cloud_action_disalbed'));
  return !error && !!Number(rcs);
}

/** What stands open, while the alarm is made ready to be armed. By way of the cloud there are no rules to be had. */
async function lookRound(record: GatewayRecord, mode: AlarmMode): Promise<OpenSensor[]> {
  const gateway = MGateway.getUXA(record)!;
  const rules = await readRules(gateway).catch(() => null);
  const [error, ids] = rules ? await readGatewayIds(gateway) : [];
  if (!rules || error || !ids) return [];
  await addChecks(mode, rules, ids);
  return openSensors(mode, rules, ids);
}

class MAlarmActivationSelectionView extends View {
  private container!: HTMLElement;

  constructor(
    private readonly record: GatewayRecord,
    private status: AlarmStatus,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    this.container = container;
    this.draw();
    MAlarmWatch.watch(this.scope, (status) => this.onStatus(status));
  }
  private draw(): void {
    const { record, container } = this;
    container.replaceChildren();
    if (!this.status.rules) {
      const hint = text('t_error_get_alarm', record.info.ip ?? '', record.name);
      return container.append(el('p', { class: 'gateway-hint' }, hint));
    }
    const tiles = MODES.map((mode) => ({ mode, text: text(`${mode}_mode`), icon: `alarm/${mode}.png` }));
    drawTiles(container, tiles, ({ mode }) => void this.choose(mode));
    for (const gateway of armedOlder(this.status)) this.drawOlder(gateway);
  }
  /** It was armed before the home had this alarm, and nothing here arms or disarms it. */
  private drawOlder(gateway: GatewayRecord): void {
    const place = el('div', { class: 'centered below-list' });
    const button = new MButtonView().setText(join(gateway.name, ': ', text('disable_alarm')));
    button.setCallback(() => askToDisarm(gateway)).render(place);
    this.container.append(place);
  }
  private get isInUse(): boolean {
    return MPageHandler.current()?.name === PAGE;
  }

  /** Another phone, or a key, was faster; or the gateway has answered at last. */
  private onStatus(status: AlarmStatus): void {
    if (!this.isInUse) return;
    const wasKnown = !!this.status.rules;
    const [armed] = armedModes(status);
    if (armed && wasKnown) {
      MPageHandler.back();
      return tellArmed(armed);
    }
    if (!status.rules) return;
    const isSame = wasKnown && sameContent(armedOlder(status), armedOlder(this.status));
    this.status = status;
    if (armed) this.open(armed);
    else if (!isSame) this.draw();
  }

  private async choose(mode: AlarmMode): Promise<void> {
    // Where no messages come, this page may be old: by way of the cloud, or when another program has taken their port.
    void MAlarmWatch.refresh();
    const open = await busy(null, () => lookRound(this.record, mode));
    if (!this.isInUse) return;
    const pad = this.open(mode);
    if (open.length) pad.scope.after(GAP, () => tellOpen(open));
  }
  /** Whoever leaves the pad is done with the alarm. */
  private open(mode: AlarmMode): MAlarm2ActivationView {
    const pad = openPad(this.record, mode, this.status);
    MPageHandler.removeLastPage();
    return pad;
  }
}
