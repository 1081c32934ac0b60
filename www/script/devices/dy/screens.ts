/** Teaches DY, NY and DY2 motors in, and moves a DY2 shutter to its position. */
import type { DeviceInfo } from '../../core/records';
import type { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MBlindDetailView } from '../kit/details';
import { LearnScreen } from '../kit/learn';
import type { ReadPlan } from '../reads';
import { ARRIVAL, ON_THE_WAY } from './reads';

/**
 * Works on the state "pos" in steps of 5. A shutter may still travel when the user goes back, so
 * it is asked once more on leaving.
 */
export class MDy2ShadingDetailView extends MBlindDetailView {
  protected override readonly product = 'shutter';
  protected override readonly position = 'pos';
  protected override readonly step = 5;
  protected override readonly readsWhenLeft = true;

  protected override readsAfter(command: string): ReadPlan {
    // After a move to a position, the slider shows the goal already; a read on the way would pull
    // it back. So there is one read after 20 seconds, while other commands are followed at 0, 5
    // and 15.
    return command === this.moveCommand ? ARRIVAL : ON_THE_WAY;
  }
}

const TYPE = 'type-select';

/** By a key of the motor's remote control. */
export class MAddDyDeviceView extends LearnScreen {
  /**
   * An entry "ny" gives "NY"; about() compares with the capitals.
   */
  protected readonly system = this.item.value.toUpperCase();
  protected override readonly instruction = 'select_devicetype';
  protected override readonly choices = [
    [TYPE, 'devicetypes', { shutter: 'shutter', blind: 'blind' }, this.item.target ?? 'shutter'],
  ] as const;

  /**
   * Stays the same whatever is selected. The choice reaches the record only through about().
   */
  protected override get kind(): string {
    return 'shutter';
  }
  protected override get defaultName(): string {
    return `${this.item.vendor ?? this.item.text} ${this.kindName}`;
  }
  protected override extendForm(form: MFormBuilder): void {
    super.extendForm(form);
    form.addInfo(text('t_learnRemoteControl'), undefined, true);
  }
  protected override about(): Partial<DeviceInfo> {
    const chosen = this.chosen(TYPE) || this.kind;
    // NY keeps the choice beside the data: "blind" with "pre" gives _target "blind" and _pre true.
    // For DY it becomes the data itself, and also the _target if the entry names one.
    if (this.system === 'NY') return { _target: chosen, ...(this.item.pre && { _pre: true }) };
    return { data: chosen, ...(this.item.target && { _target: chosen }) };
  }
}

/** What the gateway calls the motors: a tube, or a box in the wall. */
const MOTORS: Record<string, string> = { shutter: 'motor', shutter2: 'UP' };

export class MAddDy2DeviceView extends LearnScreen {
  protected readonly system = 'DY2';
  protected override readonly instruction = 'select_devicetype';
  protected override readonly startText = 'next';
  protected override readonly waiting = join(text('learn_in'), '...');
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    // Asked anew each time, so the name of the motor and the record follow the selection; with
    // none it is a shutter.
    return this.chosen(TYPE) || 'shutter';
  }
  protected override get defaultName(): string {
    return text('devicename_shutter').toString();
  }
  protected override extendForm(form: MFormBuilder): void {
    const list = [
      { value: 'shutter', text: text('shutter') },
      { value: 'shutter2', text: join(text('shutter'), ' UP') },
    ];
    form.addSelect({ name: TYPE, label: text('devicetypes'), list, value: 'shutter' });
    form.addInfo(text('t_learnDY2'), undefined, true);
  }
  /**
   * "shutter2" is sent as deviceType "UP". A kind missing from MOTORS sends no deviceType at all.
   */
  protected override parameters() {
    const deviceType = MOTORS[this.kind];
    return deviceType ? { deviceType } : {};
  }
  protected override about(): Partial<DeviceInfo> {
    return { data: this.kind };
  }
}
