/** The page with the heating schedules of all gateways. */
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
import { rulesOf } from '../model/rule-keeper';
import { chooseGateway, isReady } from '../tasks/gateways';
import { Gathering } from '../tasks/gathering';
import { controlButton, listCard, stateButton } from '../tasks/rows';
import { MHeatingTimeControlView } from './editor';
import { completedSchedule, KIND, type ListedSchedule, readSchedule, ScheduleKeeper } from './record';

/** A K2 Brix keeps no heating schedules. */
const heatingGateways = (): GatewayRecord[] => uxaGateways().filter((gateway) => !MGateway.isK2Brix(gateway));

/**
 * The gateway's answer is an object with the ids as keys. `_id` and `_gw` are set after the
 * spread, so they win over fields of the same name; later changes use them to find the schedule
 * and its gateway.
 */
async function readSchedules(_gw: GatewayRecord): Promise<ListedSchedule[]> {
  const found = await rulesOf(MGateway.getUXA(_gw)!, KIND);
  return Object.entries(found as object).map(([_id, schedule]) => ({ ...completedSchedule(schedule), _id, _gw }));
}

/**
 * One warning for each gateway, led by its IP or else its address; without either, just the colon
 * precedes the text.
 */
const tellMissing = (gateways: readonly (GatewayRecord | null)[]): void =>
  MNoty.warnings(
    gateways.map((gateway) =>
      join(`${gateway?.info.ip ?? gateway?.info.address ?? ''}: `, text('errorgettingschedules')),
    ),
  );

const STATES = ['heating_schedule/schedule_inactive.png', 'heating_schedule/schedule_active.png'];

/**
 * Rows aren't patched by hand. A change goes to the gateway, then _update() has the gathering read
 * the schedules again, and take() draws the result.
 */
export class MHeatingScheduleListView extends View {
  /**
   * Has to stay above the list and the gathering: fields are initialised in order, and the list
   * takes this element at once.
   */
  private readonly place = el('div', { class: 'automation-list device-rows' });
  private readonly list = new LongList(this.place, this.scope);
  /**
   * What was last read; copy() looks here for names already in use.
   */
  private schedules: ListedSchedule[] = [];
  private readonly gathering = new Gathering<ListedSchedule>(this.scope, {
    // The promises aren't awaited here, so the gateways are read side by side.
    ask: () => heatingGateways().map((gateway) => ({ gateway, entries: readSchedules(gateway) })),
    cover: (work) => busy(null, work, this.place),
    show: (schedules, hasFailed) => this.take(schedules, hasFailed),
    tellMissing,
  });

  render(container: HTMLElement): void {
    container.append(this.place);
    this.gathering.follow();
    this._update();
  }
  _update(): void {
    this.gathering.refresh();
  }

  async onAdd(): Promise<void> {
    const gateway = await chooseGateway(heatingGateways());
    if (gateway) this.edit(gateway, null);
  }

  private take(schedules: ListedSchedule[], hasFailed: boolean): void {
    this.schedules = schedules;
    // Skipped for the first filling, when there are no rows yet.
    if (this.place.childElementCount) settle();
    // Hands over functions rather than elements, so a card is built when the list calls for it.
    this.list.show(schedules.map((schedule) => (place) => place.append(this.card(schedule))));
    if (!schedules.length) this.drawEmpty(hasFailed);
  }
  private drawEmpty(hasFailed: boolean): void {
    const empty = new MEmptyListView().setTitle(text('heating_schedules'));
    // After a failure it isn't known that there are none, so the page names the error and doesn't
    // offer to add one.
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
    // Reads the schedule again before editing, so the editor starts from that result and not from
    // the row.
    const read = await this.carryOut({ request: () => readSchedule(listed), failed: 'errorgettingschedules' });
    // The page may have been left during the reading; the editor then stays shut.
    if (read && !this.scope.ended) this.edit(read.result._gw, read.result);
  }
  /**
   * Null for the schedule means a new one on that gateway.
   */
  private edit(gateway: GatewayRecord, schedule: ListedSchedule | null): void {
    openOnce({
      id: 'schedule-edit',
      icon: 'menu/heating_schedules.png',
      title: schedule?.name ?? text('new_schedule'),
      view: new MHeatingTimeControlView(gateway, schedule, () => this._update()),
    });
  }

  /**
   * The job is spread last, so its own `failed` or `gone` replaces the default, as the error text
   * in copy() does. The result comes wrapped in an object, so a request that yields nothing still
   * differs from null, which means it wasn't done.
   */
  private carryOut<T>(job: Job<T>): Promise<{ result: T } | null> {
    return carryOut({ failed: 'request_error', gone: () => this._update(), ...job });
  }
  /** True when it was done; the list then shows what the gateways have now. */
  private async change(job: Job<unknown>): Promise<boolean> {
    const isDone = !!(await this.carryOut(job));
    if (isDone) this._update();
    return isDone;
  }

  private turn(schedule: ListedSchedule, isOn: boolean): Promise<boolean> {
    const keeper = new ScheduleKeeper(schedule._gw, schedule);
    return this.change({
      gateway: schedule._gw,
      // Changes `active` on top of what keeper.current() gives, not on the row's data, so that an
      // old row doesn't write its other fields back.
      request: async () => keeper.save({ ...(await keeper.current()), active: Number(isOn) }),
    });
  }

  private async copy(schedule: ListedSchedule): Promise<void> {
    const { _gw, name } = schedule;
    // Names on other gateways don't count, so the same name may occur on two of them.
    const taken = this.schedules.filter((other) => other._gw === _gw).map((other) => other.name);
    let number = 1;
    // Takes the first free number: with "Day (1)" taken, "Day" is copied as "Day (2)". Copying
    // "Day (1)" itself gives "Day (1) (1)".
    while (taken.includes(`${name} (${number})`)) number++;
    await this.carryOut({
      gateway: _gw,
      request: async () => {
        // Two keepers are needed: this one is tied to the original and reads it, while the one
        // below has no listed schedule and so saves a new one.
        const copied = await new ScheduleKeeper(_gw, schedule).current();
        return new ScheduleKeeper(_gw).save({ ...copied, name: `${name} (${number})` });
      },
      failed: 'error_copying_schedule',
    });
    // Reads the list again whether or not the copy succeeded, unlike change(), which does so after
    // success.
    this._update();
  }

  private delete(schedule: ListedSchedule): Promise<boolean> {
    return this.change({
      question: text('t_delete_schedule_confirm'),
      deletes: schedule.name,
      gateway: schedule._gw,
      // The keeper is made when the request runs, which is after carryOut() has been given the
      // question to ask.
      request: () => new ScheduleKeeper(schedule._gw, schedule).remove(),
    });
  }
}
