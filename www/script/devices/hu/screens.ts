/** Teaches HU devices in by their remote control, and drives a blind on a phone. */
import type { Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { ButtonScreen, UP_STOP_DOWN } from '../kit/details';
import { LearnScreen } from '../kit/learn';
import { targets } from '../settings/targets';
import { HU_STEPS } from './steps';

/**
 * Has the same commands and steps as the row on a tablet, but as two separate groups.
 */
export class MHuBlindDetailListItemView extends ButtonScreen {
  protected readonly commands = UP_STOP_DOWN;
  protected override readonly steps = HU_STEPS;
}

/**
 * The type chosen in the form decides all the rest: name and subtype are read through kind when
 * they are needed, so they follow a late change of the select.
 */
export class MAddHuDeviceView extends LearnScreen {
  protected readonly system = 'HU';
  protected override readonly instruction = 't_select_hu_type';
  protected override readonly startText = 'learn_in';
  protected override readonly waiting = 't_learn_warema_ewfs_press_learnbtn';
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    // While the form is still being built there is no choice to read, so the catalog's kind is
    // preselected, or else the shutter. An empty string falls through as well.
    return this.chosen('type-select') || super.kind || 'shutter';
  }
  protected override get defaultName(): string {
    return this.kindName;
  }
  protected override extendForm(form: MFormBuilder): void {
    form.addSelect({ name: 'type-select', label: text('type'), list: targets('shutter blind'), value: this.kind });
    form.addInfo(text('learn_by_remote_control'), undefined, true);
  }
  protected override parameters() {
    return { subtype: this.kind };
  }
  /**
   * What the gateway tells goes into the record. A reply without data adds nothing, not even an
   * empty key.
   */
  protected override about({ data }: Reply): Partial<DeviceInfo> {
    return data ? { data } : {};
  }
}
