/** What heating devices have besides the temperature in their rows: modes, a button lock, reports and the valve. */
import { VALVE_ERRORS } from '../../../../modules/gateway/systems/enocean/eltako-actuators';
import { isKnown, type StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { el, fill } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MButtonView } from '../../../ui/widgets';
import { ControlScreen, modeLines } from '../../kit/details';
import { showHelp } from '../help';

/**
 * The order here is the order in which the modes come onto the screen.
 */
const MODES = ['cent', 'auto', 'manu', 'limit'] as const;
const WITHOUT_AUTO = ['eltako_fhk_old', 'eltako_buth_old', 'eltako_futh_old'];

/** Who sets the temperature: the app, the room controller, or both. */
export class MEltakoFhkDetailView extends ControlScreen {
  protected override readonly reads = { waits: [500] };

  protected renderControls(root: HTMLElement): void {
    // A device without `data` is not in the list and so is offered 'auto', too. For
    // 'eltako_fhk_old' the modes left are cent, manu and limit.
    const isOld = WITHOUT_AUTO.includes(this._device.info.data ?? '');
    const modes = MODES.filter((mode) => mode !== 'auto' || !isOld);
    for (const mode of modes) {
      // Each mode is added by a call of its own, but all of them share the state 'mode'.
      this.addModes(root, {
        name: mode,
        state: 'mode',
        lines: modeLines('icons/heater', [mode], { ending: '_on' }),
        choose: () => this.set('mode', mode, 'mode', mode),
      });
    }
    new MButtonView()
      .setText(text('info'))
      .setCallback(() => void showHelp('eltako_fhk'))
      .render(root);
  }
}

function reportOf(error: StateValue): TextKey {
  // Searching the list turns a state of any kind into one of its keys, which can serve as a text
  // key. 'no_error' becomes 'no_reports', and a value that is not listed becomes 'unknown'.
  const known = VALVE_ERRORS.find((one) => one === error);
  return known === 'no_error' ? 'no_reports' : (known ?? 'unknown');
}

export class MEltakoThermoFksDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    // Only this profile gets the lock and the reports; the valve's line below is added for the
    // others as well.
    if (this._device.info.data === 'a5-20-04') {
      const place = this.addLine(root, text('lock_button'));
      this.addSwitch(
        place,
        'button_lock',
        (on) => this.lock(on),
        (state) => state === 'locked',
      );
      const report = el('span');
      this.addLine(root, text('reports'), report);
      this.follow('error', (error) => fill(report, text(reportOf(error))));
    }
    this.addMeasures(root, [['valve', 'status_valve', '%']]);
  }
  private lock(on: boolean): void {
    // The message goes by what was asked for, not by a state read back from the device.
    const done = (): void => MNoty.success(text(on ? 'button_locked_success' : 'button_unlocked_success'));
    this._states.exec({ value: on ? 'buttonLock' : 'buttonUnlock' }, this.scope.guard(done));
  }
}

export class MEltakoFTR86BDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    // A known state is itself the key of its text; without one a question mark is shown.
    this.addMeasures(root, [
      ['presence', 'status_presence', (value) => (isKnown(value) ? text(String(value)).toString() : '?')],
    ]);
  }
}
