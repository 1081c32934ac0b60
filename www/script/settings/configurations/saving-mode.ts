/** Asks whether a configuration gets a place of its own or that of an earlier one. */
import { Dialog } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';

type SavingMode = 'new' | 'override';

class SavingModeDialog extends Dialog {
  private mode?: SavingMode;

  constructor(private readonly answered: (mode?: SavingMode) => void) {
    super();
  }

  protected build(dialog: HTMLElement): void {
    const buttons = el('footer');
    const choose = (mode: SavingMode) => (): void => {
      this.mode = mode;
      this.hide();
    };
    this.button(text('override_config'), choose('override')).render(buttons);
    this.button(text('new_config'), choose('new'), 'blue').render(buttons);
    dialog.classList.add('confirm');
    dialog.append(el('div', { class: 'dialog-body text-center' }, text('select_config_saving_mode')), buttons);
  }
  /** The question changes nothing: a tap beside it takes it back. */
  protected override dismiss(): void {
    this.hide();
  }
  protected override onClosed(): void {
    this.answered(this.mode);
  }
}

export const askSavingMode = (): Promise<SavingMode | undefined> =>
  new Promise((resolve) => void new SavingModeDialog(resolve).show());
