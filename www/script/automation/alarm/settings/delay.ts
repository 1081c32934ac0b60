/** How long somebody has to leave the house after the PIN. */
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import type { AlarmMode } from '../../../services/alarm';
import { MFormBuilder } from '../../../ui/forms';
import { Guard } from '../../../ui/guard';
import { text } from '../../../ui/markup';
import { MPageHandler } from '../../../ui/pages';
import { delayOf, saveDelay } from '../delays';
import { secondsList } from '../lists';

const LONGEST = 180;
const STEP = 10;

export class MAlarmDelayView extends View {
  private readonly form = new MFormBuilder();
  /**
   * Reads the number from the form each time it is asked, so it can only be used once the select
   * has been added.
   */
  private readonly guard = new Guard(() => Number(this.form.getValue('delay-select')));

  constructor(
    private readonly record: GatewayRecord,
    private readonly mode: AlarmMode,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    this.form
      .addSelect({
        name: 'delay-select',
        label: text('activation_delay'),
        list: secondsList(0, LONGEST, STEP),
        value: delayOf(this.record, this.mode),
      })
      .addButton('save-btn', text('save'), 'blue', () => this.save())
      .appendTo(container);
    // Comes after the form is built, so that the delay in force is the value that counts as
    // unchanged.
    this.guard.begin();
  }
  /**
   * An arrow function, so that it keeps its `this` when the page calls it detached from the view.
   */
  override canDestroy = (): boolean => this.guard.mayLeave();

  private save(): void {
    saveDelay(this.record, this.mode, Number(this.form.getValue('delay-select')));
    // Must come before going back: `canDestroy` asks the guard, which would otherwise still take
    // the delay just saved for an unsaved change.
    this.guard.release();
    MPageHandler.back();
  }
}
