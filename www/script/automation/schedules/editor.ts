/** The editor of a heating schedule: its days, the temperatures of a day, and the devices that follow them. */
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import type { Side } from '../../services/keeping';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openOnce } from '../../ui/viewpage';
import { carryOut } from '../editor/carry-out';
import { askDate, isOpenDate } from '../editor/dates';
import { MRulesDayPickerView } from '../editor/times';
import { MRules } from '../model/rule-model';
import { heatedBy, heatersFor, MHeatingSelectDevicesView } from './devices';
import { bareSchedule, type HeatingSchedule, type ListedSchedule, newSchedule, ScheduleKeeper } from './record';
import { MTimelineControlView } from './timeline';

/**
 * Counted as String.length counts; rename() cuts a longer name instead of refusing it.
 */
const LONGEST_NAME = 70;

type Day = 'start' | 'end';
/**
 * The keys are the schedule's own fields. `name` identifies the link in the form, so render() and
 * changeDate() must both take it from here.
 */
const DATES = {
  start: { name: 'start_time', label: 'starttime', title: 'select_start_date' },
  end: { name: 'end_time', label: 'endtime', title: 'select_end_date' },
} satisfies Record<Day, Record<string, TextKey | 'start_time' | 'end_time'>>;

/**
 * An end date of today is still shown as a date, as the word is kept for the start. Otherwise the
 * parts are turned round: Y-M-D reads D-M-Y.
 */
function shownDate(day: Day, date: string): string {
  if (day === 'start' && date === MRules.getDateToday()) return MUI.text('today2');
  return isOpenDate(date) ? MUI.text('infinite') : date.split('-').reverse().join('-');
}

/**
 * The form, the device page and save() share one schedule object, `edited`. Input goes straight
 * into it, and the gateway hears of it when save() succeeds in sending it.
 */
export class MHeatingTimeControlView extends View {
  /** Nothing until a new one is made, which counts as a change. */
  private schedule: HeatingSchedule | null;
  private readonly guard = new Guard(() => this.schedule);
  private readonly keeper: ScheduleKeeper;
  private readonly form = new MFormBuilder();

  /** `changed` hears when the gateway has stored or deleted it. */
  constructor(
    private readonly gateway: GatewayRecord,
    private readonly listed: ListedSchedule | null,
    private readonly changed: () => void,
  ) {
    super();
    this.keeper = new ScheduleKeeper(gateway, listed);
    this.schedule = listed && bareSchedule(listed);
    // The guard must begin before the next line fills in a new schedule: it then starts from null,
    // and the new one differs from that. With a listed schedule the next line does nothing.
    this.guard.begin();
    this.schedule ??= newSchedule();
  }
  /**
   * The constructor leaves a schedule in place in both cases, so the assertion holds for whatever
   * runs after it.
   */
  private get edited(): HeatingSchedule {
    return this.schedule!;
  }

  override canDestroy = (): boolean => this.guard.mayLeave();

  render(container: HTMLElement): void {
    const { form, edited, listed } = this;
    form
      .addInputText({
        name: 'input_name',
        label: text('name'),
        placeholder: MUI.text('name'),
        value: edited.name,
        editCallback: (field) => this.rename(field),
      })
      .addSwitch({
        name: 'switch_active',
        label: text('active'),
        value: Number(edited.active) === 1,
        // The switch gives a boolean while the schedule keeps 1 or 0. Reading goes through
        // Number() as well, so a stored '1' also counts as on.
        callback: (on) => {
          edited.active = Number(on);
        },
      })
      .addLink({
        name: 'active_days',
        label: text('days'),
        value: MRules.getDaysText(edited.days),
        callback: () => void this.changeDays(),
      });
    for (const day of ['start', 'end'] as const) {
      const { name, label } = DATES[day];
      const callback = (): void => void this.changeDate(day);
      form.addLink({ name, label: text(label), value: shownDate(day, edited[day]), removeBorderTop: true, callback });
    }
    const buttons = new MFormBuilder()
      .addText({ id: 'heated-devices', cssClasses: 'heated-devices' })
      .addButton('apply_for', text('apply_for'), null, () => this.chooseDevices())
      .addButton('save', text('save'), 'blue', () => void this.save());
    // A new schedule has nothing on the gateway to delete. delete() relies on this, as it reads
    // `listed` without a check.
    if (listed) buttons.addButton('delete', text('delete'), 'red', () => void this.delete());
    const day = el('div');
    container.append(el('div', { class: 'schedule-editor' }, form.build(), day, buttons.build()));
    this.show(new MTimelineControlView(edited), day);
    // Comes after the append, because drawDevices() finds its place by id in the document.
    this.drawDevices();
  }

  /**
   * A name of 73 characters is cut to its first 70 in the field itself, with a warning. Trimming
   * affects just the stored name, so a name of blanks is stored empty and problems() reports it.
   */
  private rename(field: HTMLInputElement): void {
    if (field.value.length > LONGEST_NAME) {
      field.value = field.value.slice(0, LONGEST_NAME);
      MNoty.within(this).warning(text('t_error_name_length', { '@': LONGEST_NAME }));
    }
    this.edited.name = field.value.trim();
  }

  private async changeDays(): Promise<void> {
    const days = await MRulesDayPickerView(this.edited.days);
    // Without an answer from the picker the days stay as they are.
    if (!days) return;
    this.edited.days = days;
    this.form.setLinkText('active_days', MRules.getDaysText(days));
  }

  /** What can't be is put right, and told: a schedule neither begins in the past nor ends before it begins. */
  private async changeDate(day: Day): Promise<void> {
    const { edited } = this;
    const picked = await askDate(edited[day], { title: text(DATES[day].title) });
    if (!picked) return;
    const today = MRules.getDateToday();
    // Dates are compared as strings, which needs the year first and parts of fixed width. Picking
    // an end doesn't check the start against today again.
    const isPast = day === 'start' && picked < today;
    edited[day] = isPast ? today : picked;
    // Runs on the corrected start, whichever date was picked. If the start moves to the 10th and
    // the end was the 5th of that month, the end becomes the 10th too. An open end has nothing to
    // compare and is left alone.
    const isTurned = !isOpenDate(edited.end) && edited.end < edited.start;
    if (isTurned) edited.end = edited.start;
    // Both can apply at once: a past start is raised to today, and that may lie after the end.
    const warnings = [isPast && text('t_err_date_less_today'), isTurned && text('t_err_date_less_start')];
    if (isPast || isTurned) MNoty.within(this).warnings(warnings.filter((warning) => warning !== false));
    // Both links are written again, since picking a start may have moved the end.
    for (const name of ['start', 'end'] as const)
      this.form.setLinkText(DATES[name].name, shownDate(name, edited[name]));
  }

  private chooseDevices(): void {
    const devices = heatersFor(this.gateway);
    // If the schedule still names devices, the page opens even with none on offer, so that they
    // can be taken out.
    if (!devices.length && !this.edited.devices.length) return MNoty.info(text('t_error_no_heating_devices'));
    openOnce({
      id: 'device-selection',
      icon: 'menu/heating_schedules.png',
      title: text('select_devices'),
      view: new MHeatingSelectDevicesView(devices, this.edited, this.gateway, () => this.drawDevices()),
    });
  }
  private drawDevices(): void {
    const place = document.getElementById('heated-devices');
    if (place) place.textContent = heatedBy(this.edited.devices, this.gateway);
  }

  // On the gateway

  private problems(): TextKey[] {
    // `days` has to hold at least one '1', the mark of a chosen day.
    const { name, days, devices } = this.edited;
    const wrong: [boolean, TextKey][] = [
      [!name, 'validation_error_name_required'],
      [!days.includes('1'), 'validation_error_days_required'],
      [!devices.length, 'validation_error_devices_required'],
    ];
    // Gives all the problems together, in the order above, so that save() can show them in one go.
    return wrong.filter(([isWrong]) => isWrong).map(([, key]) => key);
  }

  private async save(): Promise<void> {
    const { edited, keeper } = this;
    const problems = this.problems();
    // Nothing is sent to the gateway while a problem remains.
    if (problems.length) return MNoty.within(this).warnings(problems.map((key) => text(key)));
    // The gateway reaches the devices of a cloud only when that knows it.
    if (edited.devices.some(({ device }) => device?.mod === 'cloud')) MStartUpHandler.registerSids();
    const request = (side?: Side): Promise<string> => keeper.save(edited, side);
    // If the request isn't carried out, the editor stays open with what was entered.
    if (await carryOut({ request, failed: 'request_error', canBeNew: true })) this.leave();
  }

  private async delete(): Promise<void> {
    const question = text('t_delete_schedule_confirm');
    const request = (): Promise<void> => this.keeper.remove();
    const gone = (): void => this.leave();
    // The name as it was listed, not one typed since and not yet saved.
    const deletes = this.listed!.name;
    if (await carryOut({ question, deletes, request, gone, failed: 'request_error' })) this.leave();
  }

  /**
   * The guard is released first, as canDestroy() asks it whether the page may be left and unsaved
   * input could hold it back.
   */
  private leave(): void {
    this.guard.release();
    MPageHandler.back();
    this.changed();
  }
}
