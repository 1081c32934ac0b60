/** The usual kinds of settings rows, each described by a few fields. */
import { CommandHandler } from '../../../modules/commandhandler';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { type Child, el, fill } from '../../ui/dom';
import type { Choice } from '../../ui/forms';
import { selectField } from '../../ui/forms/choice';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type ButtonLine, drawButtons } from '../kit/buttons';
import { isTrue, numberIn } from '../state-control';
import type { SettingsForm } from './form';
import type { SettingsRow } from './rows';

type Common = Pick<SettingsRow, 'when' | 'place'>;
/** The key of a text, or what writes one once the texts are there. */
type Label = TextKey | (() => Child);
/** A value that the device keeps: the field's name, the state that reads it, and the command that sets it. */
interface Kept extends Common {
  name: string;
  label: Label;
  state: string;
  command: string;
}
const written = (label: Label): Child => (typeof label === 'function' ? label() : text(label));

/** A line that tells what is stored of the device, or a state as it changes. */
export const infoRow = ({
  label,
  of,
  write = (value) => String(value),
  ...common
}: Common & {
  label: Label;
  /** The state's name, or what reads the record. */
  of: string | ((form: SettingsForm) => Child);
  /** "?" stands for a state that isn't known. */
  write?: (value: StateValue) => Child;
}): SettingsRow => ({
  ...common,
  fields(form) {
    const place = el('span', { class: 'device-info-value' });
    form.builder.addCustom(el('div', { class: 'device-info row-box' }, el('span', null, written(label)), place));
    if (typeof of === 'function') fill(place, of(form));
    else form.follow(of, (value) => fill(place, write(value)));
  },
});

export const buttonRow = ({
  id,
  label,
  run,
  look,
  ...common
}: Common & {
  id: string;
  label: Label;
  run: (form: SettingsForm) => void;
  /** "red", "blue" or "small". */
  look?: string;
}): SettingsRow => ({
  ...common,
  fields: (form) => void form.builder.addButton(id, written(label), look, () => run(form)),
});

/** Buttons that try the device out. Whether it moves is seen at the device. */
export const testRow = ({
  lines,
  ...common
}: Common & { lines: (info: DeviceInfo) => readonly ButtonLine[] }): SettingsRow => ({
  ...common,
  fields(form) {
    const buttons = el('div', { class: 'device-buttons wide' });
    drawButtons(buttons, lines(form.info), async (value, ext) => {
      await form.exec(value, ext);
      CommandHandler.getStatesForDevice(form.device);
    });
    form.builder.addInfo(text('test_device'), undefined, true).addCustomElement(buttons);
  },
});

/** A switch for a field of the record, taken when the user saves, or at once. */
export const switchRow = ({
  name,
  field,
  values: [off, on] = [false, true],
  isImmediate = false,
  ...common
}: Common & {
  /** The field's name in the form, and the key of its text. */
  name: TextKey;
  field: string;
  values?: readonly [off: unknown, on: unknown];
  isImmediate?: boolean;
}): SettingsRow => ({
  ...common,
  fields(form) {
    const value = form.info[field];
    // What the record doesn't say is false.
    const isSet = on === true ? isTrue(value) : on === false ? !isTrue(value) : value === on;
    const callback = (isOn: boolean): void => {
      if (isImmediate) form.store({ [field]: isOn ? on : off });
      form.tell(name, isOn);
    };
    form.builder.addSwitch({ name, label: text(name), value: isSet, callback });
  },
  take(info, form) {
    if (!isImmediate) info[field] = form.entered(name) === 'true' ? on : off;
  },
});

/** A number that the device keeps. It is sent when the user has changed it, and has to arrive before anything is stored. */
export const numberRow = ({
  name,
  label,
  state,
  command,
  range: [least, most],
  ...common
}: Kept & {
  range: readonly [least: number, most: number];
}): SettingsRow => {
  const isChanged = (form: SettingsForm): boolean =>
    form.entered(name) !== '' && form.entered(name) !== String(form.state(state));
  return {
    ...common,
    fields(form) {
      let shown = '';
      form.builder.addInputText({ name, label: written(label) });
      form.follow(state, (value) => {
        // What the user has typed stays.
        if (form.entered(name) !== shown) return;
        shown = isKnown(value) ? String(value) : '';
        form.builder.setValue(name, shown);
      });
    },
    check(form) {
      const number = numberIn(form.entered(name));
      const isRight = !isChanged(form) || (number !== null && number >= least && number <= most);
      return isRight ? [] : [text('t_validate_interval', least, most)];
    },
    send: (form) => !isChanged(form) || form.send(command, form.entered(name)),
  };
};

/** One of several values that the device keeps, sent before the record is stored, or as soon as it is chosen. */
export const selectRow = ({
  name,
  label,
  state,
  command,
  list,
  preset = '',
  success,
  ...common
}: Kept & {
  /** The values are those that the state reads. */
  list: (info: DeviceInfo) => Choice[];
  /** Shown until the state is known. */
  preset?: string;
  /** The choice is sent at once, and this tells that it has arrived. */
  success?: (chosen: Choice) => Child;
}): SettingsRow => ({
  ...common,
  fields(form) {
    const place = el('div');
    const choices = list(form.info);
    let chosen = '';
    const choose = async (value: unknown): Promise<void> => {
      chosen = String(value);
      const choice = choices.find((candidate) => candidate.value === value);
      if (!success || !choice) return;
      if (!(await form.send(command, chosen))) return draw(form.state(state));
      MNoty.success(success(choice));
    };
    const draw = (value: StateValue): void => {
      // What the user has chosen stays until it is sent.
      if (chosen && !success) return;
      const callback = (picked: unknown): void => void choose(picked);
      fill(
        place,
        selectField({ name, label: written(label), list: choices, value: isKnown(value) ? value : preset, callback }),
      );
    };
    form.builder.addCustom(place);
    form.follow(state, draw);
  },
  send(form) {
    const chosen = form.entered(name);
    return !!success || !chosen || chosen === String(form.state(state)) || form.send(command, chosen);
  },
});
