/** Settings that several makers' devices have: how well they are heard, and switches that act as they are touched. */
import type { GatewayError } from '../../core/gateway';
import { isKnown } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { switchField } from '../../ui/forms/choice';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { infoRow, type SettingsForm, type SettingsRow } from '../kit/settings';

interface LiveSwitch extends Pick<SettingsRow, 'when'> {
  name: TextKey;
  /** Shows what is set, as soon as that is known. */
  read(form: SettingsForm, show: (isOn: boolean) => void): void;
  write(form: SettingsForm, isOn: boolean): Promise<GatewayError | null>;
  failure: readonly [kind: 'warning' | 'error', text: TextKey];
  success?: () => Markup;
}

/** `unit` is " %" where a maker's screen has a blank. */
export const radioLevel = (unit = '%'): SettingsRow =>
  infoRow({ label: 'rssi', of: 'rssiPercentage', write: (value) => (isKnown(value) ? `${value}${unit}` : '?') });

/** A switch that acts as it is touched, and goes back when the gateway refuses. */
export const liveSwitch = ({ when, name, read, write, failure, success }: LiveSwitch): SettingsRow => ({
  when,
  fields(form) {
    const place = el('div');
    const draw = (value: boolean): void => {
      const callback = (isOn: boolean): void => void change(isOn, value);
      fill(place, switchField({ name, label: text(name), value, callback }));
    };
    const change = async (isOn: boolean, before: boolean): Promise<void> => {
      const error = await busy(null, () => write(form, isOn));
      if (form.scope.ended) return;
      draw(error ? before : isOn);
      if (error) MNoty[failure[0]](text(failure[1]));
      else if (success) MNoty.success(success());
    };
    draw(false);
    form.builder.addCustom(place);
    read(form, draw);
  },
});
