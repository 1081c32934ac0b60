/** The page with the heating schedules of all gateways. */
import { Rules } from '../../../modules/gateway';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MGateway, uxaGateways } from '../../services/gateway';
import { el } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { openOnce } from '../../ui/viewpage';
import { LongList, MEmptyListView } from '../../ui/widgets';
import { carryOut, type Job } from '../editor/carry-out';
import { chooseGateway, isReady } from '../tasks/gateways';
import { gatewayObjects, refresher } from '../tasks/reading';
import { controlButton, listCard, stateButton } from '../tasks/rows';
import { MHeatingTimeControlView } from './editor';
import { completed, deleteSchedule, KIND, type ListedSchedule, readSchedule, ScheduleKeeper } from './record';

/** A brix has none. */
const heatingGateways = (): GatewayRecord[] => uxaGateways().filter((gateway) => !MGateway.isK2Brix(gateway));

interface Found {
  schedules: ListedSchedule[];
  /** Those whose schedules could not be read. */
  failed: GatewayRecord[];
}

const readSchedules = (): Promise<Found> =>
  new Promise((resolve) => {
    const gateways = heatingGateways();
    new Rules().getAll(gatewayObjects(gateways), KIND, (errors, found) => {
      const schedules = gateways.flatMap((_gw) =>
        Object.entries(found[_gw.info.mac ?? ''] ?? {}).map(
          ([_id, schedule]): ListedSchedule => ({ ...completed(schedule), _id, _gw }),
        ),
      );
      resolve({ schedules, failed: gateways.filter(({ info }) => errors[info.mac ?? '']) });
    });
  });

const STATES = ['heating_schedule/schedule_inactive.png', 'heating_schedule/schedule_active.png'];

export class MHeatingScheduleListView extends View {
  private readonly place = el('div', { class: 'automation-list device-rows' });
  private readonly list = new LongList(this.place, this.scope);
  private schedules: ListedSchedule[] = [];
  readonly _update = refresher(
    this.scope,
    () => busy(null, readSchedules, this.place),
    (found) => this.take(found),
  );

  render(container: HTMLElement): void {
    container.append(this.place);
    void this._update();
  }

  async onAdd(): Promise<void> {
    const gateway = await chooseGateway(heatingGateways());
    if (gateway) this.edit(gateway, null);
  }

  private take({ schedules, failed }: Found): void {
    this.schedules = schedules;
    const problems = failed.map(({ info }) =>
      join(`${info.ip ?? info.address ?? ''}: `, text('errorgettingschedules')),
    );
    if (problems.length) MNoty.warnings(problems);
    if (this.place.childElementCount) settle();
    this.list.show(schedules.map((schedule) => (place) => place.append(this.card(schedule))));
    if (!schedules.length) this.drawEmpty(failed.length > 0);
  }
  private drawEmpty(hasFailed: boolean): void {
    const empty = new MEmptyListView().setTitle(text('heating_schedules'));
    if (hasFailed) empty.setDescription(text('errorgettingschedules'));
    else empty.setDescription(text('no_schedules')).setCallback(() => void this.onAdd());
    empty.render(this.place);
  }

  private card(schedule: ListedSchedule): HTMLElement {
    const { name, _gw } = schedule;
    const state = stateButton(schedule, (active) => this.turn(schedule, active), STATES);
    return listCard({
      icon: 'heating_schedule/schedule.png',
      name,
      subtext: uxaGateways().length > 1 && _gw.name,
      controls: [
        controlButton(['taskmanager/delete.png', 'delete', () => this.delete(schedule)]),
        controlButton(['taskmanager/copy.png', 'copy', () => this.copy(schedule)]),
        state,
        controlButton(['taskmanager/edit.png', 'edit', async () => (await isReady(_gw)) && this.reopen(schedule)]),
      ],
    });
  }

  private async reopen(listed: ListedSchedule): Promise<void> {
    const schedule = await busy(null, () => readSchedule(listed)).catch(() => null);
    if (this.scope.ended) return;
    if (schedule) return this.edit(schedule._gw, schedule);
    MNoty.warning(text('errorgettingschedules'));
    void this._update();
  }
  private edit(gateway: GatewayRecord, schedule: ListedSchedule | null): void {
    openOnce({
      id: 'schedule-edit',
      icon: 'menu/heating_schedules.png',
      title: schedule?.name ?? text('new_schedule'),
      view: new MHeatingTimeControlView(gateway, schedule, () => void this._update()),
    });
  }

  /** True when it was done; the list then shows what the gateways have now. */
  private async carryOut(job: Job<unknown>): Promise<boolean> {
    const isDone = !!(await carryOut({ failed: 'request_error', ...job }));
    if (isDone) void this._update();
    return isDone;
  }

  private turn(schedule: ListedSchedule, isOn: boolean): Promise<boolean> {
    const turned = { ...schedule, active: Number(isOn) };
    return this.carryOut({
      gateway: schedule._gw,
      request: () => new ScheduleKeeper(schedule._gw, schedule).save(turned),
    });
  }

  private copy(schedule: ListedSchedule): Promise<boolean> {
    const { _gw, name } = schedule;
    const taken = this.schedules.filter((other) => other._gw === _gw).map((other) => other.name);
    let number = 1;
    while (taken.includes(`${name} (${number})`)) number++;
    const copy = { ...schedule, name: `${name} (${number})` };
    return this.carryOut({
      gateway: _gw,
      request: () => new ScheduleKeeper(_gw).save(copy),
      failed: 'error_copying_schedule',
    });
  }

  private delete(schedule: ListedSchedule): Promise<boolean> {
    return this.carryOut({
      question: text('t_delete_schedule_confirm'),
      deletes: schedule.name,
      gateway: schedule._gw,
      request: () => deleteSchedule(schedule),
    });
  }
}
