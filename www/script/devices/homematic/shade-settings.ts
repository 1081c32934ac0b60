/** Settings of Homematic shades: how long they run, where their ends are, and what they move. */
import type { Reply } from '../../core/gateway';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { textField } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { spread } from '../choice';
import { buttonRow, type SettingsRow } from '../kit/settings';
import { targets } from '../settings/targets';
import { numberIn, saysYes } from '../state-control';
import { Calibration } from './calibration';
import { askHomematicDevice, ConfiguredSettings } from './configuration';
import { adjustEnd, type End } from './end-positions';

// Times

interface Time {
  /**
   * Ties the field in the form to the time: the value is read back from the form under this same
   * name.
   */
  name: string;
  label: TextKey;
  value: unknown;
}
/** One generation of gateways: its times, how they are written, and what is written back. */
interface Times {
  unit: TextKey;
  /**
   * In the gateway's own unit, and itself still allowed.
   */
  longest: number;
  write: 'setHMConfig' | 'setHMConfigK3';
  /**
   * The times the device has, in the order in which they are shown.
   */
  read(configuration: Reply): Time[];
  /** What the user has entered, in the form in which it came. */
  toConfiguration(configuration: Reply, entered: (name: string) => string): Reply;
}

const UP = { name: 'time-bottom-top', label: 'movement_time_up' } as const;
const DOWN = { name: 'time-top-bottom', label: 'movement_time_down' } as const;
const SLATS = { name: 'time-slats', label: 'time_slats' } as const;
const STEP_UP = { name: 'time-step-up', label: 'time_step_up' } as const;
const STEP_DOWN = { name: 'time-step-down', label: 'time_step_down' } as const;
const PAUSE = { name: 'change-over', label: 'delay_change_movement_dir' } as const;

/**
 * Drops only what the device does not have. A time of 0 or an empty text stays and gets its field.
 */
const isThere = ({ value }: Time): boolean => value !== undefined && value !== null;

/** In milliseconds, sorted by what they are for. */
const MILLISECONDS: Times = {
  unit: 'milliseconds',
  longest: 999_999,
  write: 'setHMConfigK3',
  // Either group may be missing. With runtime { up: 23000 } alone, just one field is drawn.
  read({ runtime, lamella }) {
    const times = [
      { ...UP, value: runtime?.up },
      { ...DOWN, value: runtime?.down },
      { ...SLATS, value: lamella?.runtime },
      { ...STEP_UP, value: lamella?.stepUp },
      { ...STEP_DOWN, value: lamella?.stepDown },
    ];
    return times.filter(isThere);
  },
  toConfiguration(_configuration, entered) {
    // A time of 0 is one that the device keeps for itself.
    const group = (names: Record<string, string>): Reply =>
      Object.fromEntries(
        Object.entries(names)
          .map(([key, name]) => [key, Number.parseInt(entered(name), 10)] as const)
          .filter(([, value]) => value),
      );
    // Both groups are sent even when empty. Up 25000 and down 0 give { runtime: { up: 25000 },
    // lamella: {} }, as 0 and anything that is not a number are filtered out above.
    return {
      runtime: group({ up: UP.name, down: DOWN.name }),
      lamella: group({ runtime: SLATS.name, stepUp: STEP_UP.name, stepDown: STEP_DOWN.name }),
    };
  },
};

/** In seconds, among the device's other parameters, which have a key of their own. Some names end in "_VALUE". */
const REFERENCE = 'REFERENCE_RUNNING_TIME';
const parametersIn = (configuration: Reply): [key: string, parameters: Reply, ending: string] => {
  // Only the first entry counts. An empty configuration gives an empty key and no parameters
  // instead of an error.
  const [[key = '', parameters = {}] = []] = Object.entries(configuration);
  return [key, parameters, `${REFERENCE}_BOTTOM_TOP` in parameters ? '' : '_VALUE'];
};
const SECONDS: Times = {
  unit: 'seconds',
  longest: 999,
  write: 'setHMConfig',
  // Missing times become empty text and so keep their fields, except the slats: they are shown
  // only for devices whose names end in _VALUE and that do report such a time.
  read(configuration) {
    const [, parameters, ending] = parametersIn(configuration);
    const times = [
      { ...PAUSE, value: parameters.CHANGE_OVER_DELAY ?? '' },
      { ...UP, value: parameters[`${REFERENCE}_BOTTOM_TOP${ending}`] ?? '' },
      { ...DOWN, value: parameters[`${REFERENCE}_TOP_BOTTOM${ending}`] ?? '' },
      { ...SLATS, value: ending ? parameters[`${REFERENCE}_SLATS_VALUE`] : undefined },
    ];
    return times.filter(isThere);
  },
  toConfiguration(configuration, entered) {
    // The names must be written back with the ending they came with, or the device would get
    // parameters that it did not report.
    const [key, parameters, ending] = parametersIn(configuration);
    // Without a slats time nothing is added below, since spreading an empty text adds no key.
    const slats = entered(SLATS.name);
    return {
      [key]: {
        ...parameters,
        CHANGE_OVER_DELAY: entered(PAUSE.name),
        [`${REFERENCE}_BOTTOM_TOP${ending}`]: entered(UP.name),
        [`${REFERENCE}_TOP_BOTTOM${ending}`]: entered(DOWN.name),
        ...(slats && { [`${REFERENCE}_SLATS_VALUE`]: slats }),
      },
    };
  },
};

interface TimesRow extends SettingsRow {
  /** Drawn anew once the device has found other times. */
  draw(configuration: Reply): void;
}

/** A shading actuator keeps its times for itself: it shows them, and nothing is written. */
function timesRow(kind: Times, configuration: Reply, isReadOnly: boolean): TimesRow {
  const place = el('div', { class: 'shade-times' });
  // The configuration read last. What is written is built on it, so draw has to replace it
  // together with the times on screen.
  let held = configuration;
  let times: Time[] = [];
  const draw = (read: Reply): void => {
    held = read;
    times = kind.read(read);
    const rows = times.map(({ name, label, value }) =>
      textField({ name, label: text(label, text(kind.unit)), value: String(value) }),
    );
    // Replaces all fields, so times typed but not yet saved are lost when the row is drawn anew.
    fill(place, ...rows.map((row) => el('div', { class: 'form-group' }, row)));
  };
  return {
    place: 'top',
    draw,
    fields(form) {
      form.builder.addCustom(place);
      draw(held);
    },
    check(form) {
      const isWrong = ({ name }: Time): boolean => {
        // Both ends are allowed: in milliseconds 999999 passes and 1000000 is refused. However
        // many fields are wrong, the user gets one message.
        const number = numberIn(form.enteredNumber(name));
        return number === null || number < 0 || number > kind.longest;
      };
      return !isReadOnly && times.some(isWrong) ? [text('t_validate_interval', 0, kind.longest)] : [];
    },
    async send(form) {
      // Another phone may have set others since these were read.
      const isChanged = times.some(({ name, value }) => form.enteredNumber(name) !== String(value));
      // Counts as success without asking the device, so that saving can go on.
      if (isReadOnly || !isChanged) return true;
      // One changed time is enough to write them all, as the device gets its whole set.
      const entered = kind.toConfiguration(held, (name) => form.enteredNumber(name));
      const [error] = await askHomematicDevice(form, kind.write, entered);
      if (error) MNoty.error(text('error_general'));
      return !error;
    },
  };
}

// Ends

const endRow = (end: End, label: TextKey): SettingsRow =>
  buttonRow({ place: 'end', id: `${end}-pos`, label, run: (form) => void adjustEnd(form, end) });
/**
 * Shared by all settings pages, so these rows keep no state and work on the form they are handed.
 */
const TOP_AND_BOTTOM = [endRow('top', 'ip_shading_ajust_top_pos'), endRow('bottom', 'ip_shading_ajust_bottom_pos')];

/** Only for an actuator that the user says to have slats. */
const SLATS_END: SettingsRow = {
  place: 'end',
  fields(form) {
    const { builder } = form;
    builder.addButton('lamella-pos', text('ip_shading_ajust_lamella_pos'), '', () => void adjustEnd(form, 'lamella'));
    // Finds the button just added as the last group of the form, so nothing may be added between
    // the two lines.
    const place = builder.build().querySelector<HTMLElement>('.form-group:last-child');
    if (!place) return;
    place.hidden = !saysYes(form.info._lamella);
    // The stored setting decides how the button starts; after that it follows the slats field
    // while the page is open.
    form.watch('lamella', (isOn) => {
      place.hidden = !isOn;
    });
  },
};

export class MHmBlindSettingsView extends ConfiguredSettings {
  private readonly isOlder = !MGateway.isAtK2Plus(this._device.info);
  private readonly isActuator = this._device.info.data === 'ip_shading';
  /**
   * An actuator at an older gateway is asked nothing, since its rows need no configuration. Other
   * shades there are asked in the K3 way, and all those at newer gateways with getHMConfig.
   */
  protected readonly question = this.isOlder ? (this.isActuator ? null : 'getHMConfigK3') : 'getHMConfig';
  protected override readonly keepsSome = true;
  /** What an actuator at an older gateway has besides. */
  protected readonly ends: readonly SettingsRow[] = [...TOP_AND_BOTTOM, SLATS_END];

  protected rowsFor(configuration?: Reply): readonly SettingsRow[] {
    // Has to come before the check for a configuration, which is never fetched in this case.
    if (this.isOlder && this.isActuator) return this._uxa ? this.ends : [];
    if (!configuration) return [];
    // Actuators at older gateways have left above, so times that are only shown occur at newer
    // ones alone.
    const times = timesRow(this.isOlder ? MILLISECONDS : SECONDS, configuration, this.isActuator);
    return this.isOlder ? [times, this.calibrationOf(times)] : [times];
  }
  private calibrationOf(times: TimesRow): SettingsRow {
    // Handed to the calibration to fetch the times again. If the page was closed meanwhile nothing
    // happens, and if the device does not answer the old times stay, with a warning.
    const reload = async (): Promise<void> => {
      const [error, reply] = await askHomematicDevice(this.form, 'getHMConfigK3');
      if (this.scope.ended) return;
      if (error || !reply) MNoty.warning(text('t_error_getting_device_settings'));
      else times.draw(reply);
    };
    return { place: 'top', fields: (form) => new Calibration(form, reload).add() };
  }
}

// Products of JAB

/** What the models may drive. */
const products = spread({
  'pr65ea pr39a pr40ka tre65ea tre67ea tr40ea': 'roller',
  'pr65at pr59at pr57at pr67at': 'double_roller',
  'aeh10 peh10 peh11 peh60 peh61 peh65 peh66': 'pleated honey',
});
const OTHERS = 'pleated roller';

const productRow: SettingsRow = {
  fields(form) {
    // The model narrows the choice, for example pr65ea to roller. An unknown or missing model is
    // offered pleated and roller.
    const list = targets(products.get(String(form.info._model)) ?? OTHERS);
    form.builder.addSelect({
      name: 'product',
      label: text('type'),
      list,
      value: form.info._target ?? list[0]?.value,
      // The only place where the product is stored: the first entry is shown as a default without
      // being saved.
      callback: (chosen) => form.store({ _target: String(chosen) }),
    });
  },
};

export class MHmJabBlindSettingsView extends MHmBlindSettingsView {
  /**
   * Puts the product first and leaves out the slats. As in the parent class, these rows appear
   * only for an actuator at an older gateway.
   */
  protected override readonly ends = [productRow, ...TOP_AND_BOTTOM];
}
