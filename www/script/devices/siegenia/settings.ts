/** The settings of a door lock that opens for a while: how long its pulse is. */
import { isKnown } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { selectField } from '../../ui/forms/choice';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import type { SettingsRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';

const STEP = 5;
const STEPS = 144;
const NAME = 'value-select';

const times = () =>
  Array.from({ length: STEPS }, (_, index) => STEP * (index + 1)).map((value) => ({
    value,
    text: `${value} ${MUI.text('seconds')}`,
  }));

/** A time that is none of the list stays as it is, until the user chooses another. */
const pulseTime: SettingsRow = {
  fields(form) {
    const place = el('div');
    const list = times();
    let isChosen = false;
    const callback = (): void => {
      isChosen = true;
    };
    form.builder.addCustom(place);
    form.follow('time', (time) => {
      // What the user has chosen stays.
      if (isChosen) return;
      const value = isKnown(time) ? Number(time) : '';
      fill(place, selectField({ name: NAME, label: text('pulse_time'), list, value, callback }));
    });
  },
  check: (form) => (form.entered(NAME) ? [] : [text('no_value_selected')]),
  async send(form) {
    const isSent = await busy(null, () => form.exec('enableTimer', Number(form.entered(NAME))));
    if (isSent) MNoty.success(text('saved_pulse_time'));
    else MNoty.error(text('request_error'));
    return true;
  },
};

export class MGeniusSettingView extends MSimpleSettingsView {
  protected override readonly rows = [pulseTime];
}
