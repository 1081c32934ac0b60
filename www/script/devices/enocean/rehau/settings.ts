/** Settings of Rehau's SmartGuard sensors and Innovent units. */
import { Systems } from '../../../../modules/gateway';
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayObject } from '../../../core/gateway';
import { own } from '../../../core/own';
import { type DeviceRecord, isKnown, type StateValue } from '../../../core/records';
import { ask } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { el, fill } from '../../../ui/dom';
import type { Choice } from '../../../ui/forms';
import { selectField } from '../../../ui/forms/choice';
import { type Markup, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { infoRow, type SettingsForm, type SettingsRow } from '../../kit/settings';
import { isTrue, saysYes } from '../../state-control';
import { liveSwitch, radioLevel } from '../setting-rows';
import { TeachOutSettingsView } from '../settings/teach-out';
import { alarmGatewayOf, leaveAlarm } from './alarm';
import { isSecondGeneration } from './generation';
import { type Link, type Links, linkedSensor, readLinks, rememberLink, saveLink } from './links';
import type { Air } from './thresholds';

/**
 * There is no third text: whatever saysYes rejects reads as off.
 */
const onOrOff = (value: StateValue): Markup => text(saysYes(value) ? 'on' : 'off');

/** Kept by the sensor, and asked for through its gateway. */
const sensitivity = liveSwitch({
  // First-generation sensors don't get this switch.
  when: ({ data }) => isSecondGeneration(data),
  name: 'pir_sensitivity_low',
  // The end of the scope is checked before the error, so a form that was closed during the request
  // gets neither a notice nor a value.
  async read({ uxa, info, scope }, show) {
    if (!uxa) return;
    const [error, reply] = await ask(uxa, 'getConfig', { type: 'ENOCEAN', adr: info.address });
    if (scope.ended) return;
    if (error) return MNoty.info(text('t_error_getting_device_settings'));
    // The reply may be one object or a list of them; flat() makes a list of both, and the first
    // entry counts. With no reply, settings is undefined and the switch isn't set.
    const [settings] = [reply].flat();
    const told = settings?.pir_sensitivity_low;
    // This tests the entry and not its value, so a setting that is off is shown too.
    if (told) show(isTrue(told.value));
  },
  // The promise settles with the first argument that setConfig hands to its callback; further
  // arguments are dropped.
  async write({ uxa, info }, value) {
    if (!uxa) return null;
    const settings = { adr: info.address, pir_sensitivity_low: { value } };
    return new Promise((resolve) => Systems.ENOCEAN!.setConfig(uxa, settings, resolve));
  },
  failure: ['warning', 'error_general'],
});

export class MSmartGuardSettingsView extends TeachOutSettingsView {
  /**
   * Keeps what the base class has in strictly and sets only the waiting text for this sensor.
   */
  protected override readonly removal = { ...this.strictly, waiting: 't_rehau_bat_in_sensor' as const };
  protected readonly teachOut = {
    hint: () => text('t_learn_rehau_smartguard', text('delete')),
    start: 'delete',
    done: 't_rehau_smart_guard_done',
  } as const;
  /**
   * A hopcount of 0 is shown as 0; only a missing one becomes "?".
   */
  protected override readonly rows = [
    infoRow({ label: 'hopcount', of: ({ info }) => String(info.hopcount ?? '?') }),
    radioLevel(' %'),
    infoRow({ label: 'prealarm', of: 'pre_alarm_enabled', write: onOrOff }),
    infoRow({ label: 'alarm', of: 'alarm_enabled', write: onOrOff }),
    sensitivity,
  ];

  /**
   * Undoes the joining of the alarm at teach-in. While another entry shares the same radio device,
   * the sensor has to stay in the alarm for that one.
   */
  protected override async _cleanUpAfterDelete(): Promise<void> {
    const alarm = this._uxa && alarmGatewayOf(this._gw);
    if (alarm && !this._sharesRadioDevice()) await leaveAlarm(this._device, alarm);
  }
}

// Innovent

const FAULTS: Record<string, TextKey> = {
  128: 'innovent_err_128',
  129: 'innovent_err_129',
  130: 'innovent_err_130',
  131: 'innovent_err_131',
  132: 'innovent_err_132',
  133: 'innovent_err_133',
  134: 'innovent_err_134',
};
/**
 * Codes 128 to 134 have texts of their own. Another code above 0, such as 5, still shows the row,
 * with the text for an unknown error.
 */
const fault: SettingsRow = {
  fields(form) {
    const told = el('span');
    const sign = el('img', { class: 'device-row-mark', src: MUI.icon('icons/window_fan/alarm.png'), alt: '' });
    const row = el(
      'div',
      { class: 'device-info row-box' },
      el('span', null, text('error')),
      el('span', { class: 'device-info-value device-line-right' }, sign, told),
    );
    form.builder.addCustom(row);
    form.follow('message_code', (code) => {
      // Negating the comparison hides the row for an unreadable code too: NaN > 0 is false. With
      // "<= 0" instead, NaN would leave the row visible.
      row.hidden = !(Number(code) > 0);
      fill(told, text(own(FAULTS, code) ?? 'UNKNOWN_ERROR'));
    });
  },
};

/**
 * The first of each pair ends the state's name, as in operating_time_y; the second is the key of
 * the unit's text. The order is the one in which the time is shown.
 */
const UNITS = [
  ['y', 'years'],
  ['d', 'days'],
  ['h', 'hours'],
  ['m', 'mins'],
] as const;

/** A time that the unit tells in four states. */
const time = (label: TextKey, state: string): SettingsRow => ({
  fields(form) {
    const place = el('span', { class: 'device-info-value' });
    form.builder.addCustom(el('div', { class: 'device-info row-box' }, el('span', null, text(label)), place));
    // Reads all four states afresh, whichever has changed. If one of them isn't known, the whole
    // time is "?", as the remaining parts would pass for a shorter time.
    const draw = (): void => {
      const parts = UNITS.map(([unit, name]) => [form.state(`${state}_${unit}`), text(name)] as const);
      fill(
        place,
        parts.every(([value]) => isKnown(value)) ? parts.map(([value, name]) => `${value} ${name}`).join(' ') : '?',
      );
    };
    for (const [unit] of UNITS) form.follow(`${state}_${unit}`, draw);
  },
});

/** The sensors that can drive the unit. */
const SENSORS: Record<Air, { name: string; label: TextKey; kinds: readonly string[] }> = {
  humidity: {
    name: 'hum-select',
    label: 't_innovent_hum_sensor_select',
    kinds: ['a5-04-01', 'a5-10-12', 'a5-04-03'],
  },
  co2: { name: 'co2-select', label: 't_innovent_co2_sensor_select', kinds: ['a5-09-08', 'a5-09-09'] },
};
/**
 * Values of the list that name no sensor: none chosen, a linked sensor that isn't listed, and no
 * sensor to choose from. choose() turns each into null.
 */
const [NONE, UNKNOWN, NO_SENSOR] = ['please_choose', 'unknown_device', 'no_sensor'];

/**
 * Offers the devices on the unit's own gateway whose profile suits the measured air. The sid
 * becomes text so that it can be compared with the linked sensor.
 */
function sensorsFor({ info }: DeviceRecord, air: Air): Choice[] {
  const rooms = SystemData.getRooms();
  return SystemData.getDevices(
    (device) =>
      Number(device.info.gateway) === Number(info.gateway) && SENSORS[air].kinds.includes(device.info.data ?? ''),
  ).map(({ name, room, info: { sid } }) => {
    const place = rooms.find(({ index }) => index === room)?.name;
    return { value: String(sid), text: place ? `${name} (${place})` : name };
  });
}

/** Each choice acts at once. One that the gateway refuses goes back. */
class SensorChoice {
  /**
   * Remains the same element while draw() replaces what is in it, so the form has to insert it
   * only once.
   */
  readonly place = el('div');

  constructor(
    private readonly form: SettingsForm,
    private readonly gateway: GatewayObject,
    readonly air: Air,
    public link: Link | null,
  ) {
    // The getter already works here, as parameter properties are set before the constructor's body
    // runs. A missing link is remembered as null; a link to a sensor that isn't listed is not
    // remembered.
    const isListed = sensorsFor(form.device, air).some(({ value }) => value === this.sensor);
    // Another phone may have deleted the link.
    if (!link || isListed) rememberLink(form.device, air, link);
    this.draw();
  }

  /**
   * Derived from the link each time, so it is right as soon as a saved link has been put in place.
   */
  private get sensor(): string | undefined {
    return this.link ? String(linkedSensor(this.link.rule)) : undefined;
  }
  private draw(): void {
    const { air, sensor, form } = this;
    const sensors = sensorsFor(form.device, air);
    // A link whose sensor isn't listed gets an entry of its own. Otherwise the field would have a
    // value that its list lacks.
    const isLost = !!sensor && !sensors.some(({ value }) => value === sensor);
    const list = [
      { value: NONE, text: text('no_sensor_set') },
      ...sensors,
      ...(isLost ? [{ value: UNKNOWN, text: text('unknown_device') }] : []),
    ];
    // One entry means that there is only "none". A lost sensor makes it two, so the user can still
    // choose "none" and end that link.
    const isEmpty = list.length === 1;
    const { name, label } = SENSORS[air];
    const field = selectField({
      name,
      label: text(label),
      list: isEmpty ? [{ value: NO_SENSOR, text: text('t_innovent_no_sensor') }] : list,
      value: isEmpty ? NO_SENSOR : isLost ? UNKNOWN : (sensor ?? NONE),
      callback: (value: string) => void this.choose(value),
    });
    fill(this.place, field);
  }
  private async choose(value: string): Promise<void> {
    const { form, gateway, air, link } = this;
    const sensor = [NONE, UNKNOWN, NO_SENSOR].includes(value) ? null : value;
    // Nothing is to be saved for the placeholder of an empty list, for "none" without a link, or
    // for the sensor already linked. "None" with a link goes on, with null as the sensor.
    if (value === NO_SENSOR || (!sensor && !link) || sensor === this.sensor) return;
    const [error, saved] = await busy(null, () => saveLink(form.device, gateway, air, link, sensor));
    if (error) MNoty.error(text('request_error'));
    else {
      // Changed only after the gateway has accepted. After an error the old link is still here,
      // and draw() goes back to it.
      this.link = saved;
      rememberLink(form.device, air, saved);
    }
    // The new link is kept even if the form has been closed meanwhile; only the drawing is left
    // out.
    if (!form.scope.ended) this.draw();
  }
}

export class MInnoventSettingsView extends TeachOutSettingsView {
  protected readonly teachOut = {
    hint: () => text('t_innovent_teachout_msg'),
    start: 'teachout',
    done: 't_innovent_teachout_action',
    asksFirst: true,
  } as const;
  /**
   * Filled by addSensors once the links are read. The clean-up after deleting uses the link that
   * each choice holds by then, with the changes made in this form.
   */
  private choices: SensorChoice[] = [];

  /**
   * time() adds the unit to the name, so the filter's time is read from filter_remaining_time_y to
   * filter_remaining_time_m, not from the joined state that the list row uses.
   */
  protected override readonly rows: readonly SettingsRow[] = [
    fault,
    radioLevel(),
    time('operating_time', 'operating_time'),
    time('remain_filter_life', 'filter_remaining_time'),
    { fields: (form) => void this.addSensors(form) },
  ];

  private async addSensors(form: SettingsForm): Promise<void> {
    const { uxa, builder, device, scope } = form;
    if (!uxa) return;
    const place = el('div', { class: 'form' });
    // Added before the wait, so that the choices keep their position in the form however long the
    // links take.
    builder.addCustom(place);
    const links: Links | null = await busy(null, () => readLinks(device, uxa));
    if (scope.ended) return;
    // null means that the links couldn't be read. No choice is offered then, as it would show
    // "none" for a sensor that may be linked.
    if (!links) return fill(place, el('div', { class: 'info-wrapper' }, text('t_error_getting_device_links')));
    this.choices = (['humidity', 'co2'] as const).map((air) => new SensorChoice(form, uxa, air, links[air]));
    fill(place, ...this.choices.map((choice) => choice.place));
  }

  /** While the gateway still has the unit, its links stay too. */
  protected override async _cleanUpAfterDelete(): Promise<void> {
    const { _uxa: gateway, _device: device } = this;
    if (!gateway || this.isForced || this._sharesRadioDevice()) return;
    // A null sensor is also what choosing "none" saves. The links are handled one after the other,
    // each waiting for the one before.
    for (const { air, link } of this.choices) if (link) await saveLink(device, gateway, air, link, null);
  }
}
