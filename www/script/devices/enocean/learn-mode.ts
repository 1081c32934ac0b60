/** How the messages of sirens and SmartGuard sensors find their way to the gateway, which the user may choose before. */
import type { Scope } from '../../core/scope';
import { MSelectDlg } from '../../ui/dialogs';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';

/** By the number that the gateway takes as "saLearnMode". */
const MODES = ['simple', 'smartguard_advanced_gateway', 'smartguard_advanced_repeater'] as const;

export class LearnMode {
  /** `owner` is the scope of the screen that asks. */
  constructor(
    private readonly owner: Scope,
    public chosen: number,
  ) {}

  addTo(form: MFormBuilder): void {
    form.addButton('advanced-btn', text('advanced_settings'), '', () => this.choose());
  }
  private choose(): void {
    const list = MODES.map((key, value) => ({ text: text(key), value }));
    const dialog = new MSelectDlg(list, this.chosen)
      .setTitle(text('pair_avaliable'))
      .setActiveItem()
      .showCancel()
      .setCallback((mode) => {
        this.chosen = mode;
      })
      .show();
    this.owner.onEnd(() => dialog.hide());
  }
}
