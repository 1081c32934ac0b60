/** How the messages of sirens and SmartGuard sensors find their way to the gateway, which the user may choose before. */
import type { Scope } from '../../core/scope';
import { MSelectDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';

/** By the number that the gateway takes as "saLearnMode". */
const MODES = ['simple', 'smartguard_advanced_gateway', 'smartguard_advanced_repeater'] as const;

/** The question goes with the screen that asks it. */
export function chooseLearnMode(owner: Scope, current: number, chosen: (mode: number) => void): void {
  const list = MODES.map((key, value) => ({ text: text(key), value }));
  const dialog = new MSelectDlg(list, current)
    .setTitle(text('pair_avaliable'))
    .setActiveItem()
    .showCancel()
    .setCallback(chosen)
    .show();
  owner.onEnd(() => dialog.hide());
}
