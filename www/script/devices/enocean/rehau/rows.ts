/** The rows of Rehau's window sensor and of its ventilation unit. */
import { isKnown, type StateValue } from '../../../core/records';
import { el, fill } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { plainLook, StateRow, stateLook } from '../../kit/rows';
import { numberIn, saysYes } from '../../state-control';
import { opening } from '../targets';

/** Volts below which the sensor's battery counts as low. */
const LOW = 2.45;

export class MSmartGuardSensorListItemView extends StateRow {
  /**
   * The row's main picture comes from the window's opening; the warnings below have their own
   * states and are worked out apart from it.
   */
  protected readonly look = stateLook('window', opening);

  protected override _renderWarnings(): void {
    const { warnings } = this._ui;
    this.addPicture(warnings, {
      states: ['timeout', 'voltage'],
      // One picture serves two warnings, so a timeout hides a low battery. Only the boolean true
      // counts as a timeout.
      picture(_info, timeout, voltage = '') {
        if (timeout === true) return 'icons/window/warning_timeout.png';
        // A voltage without a number falls back to the limit itself, which isn't below the limit,
        // so no battery shows. 2.44 gives the picture, 2.45 doesn't.
        return (numberIn(voltage) ?? LOW) < LOW ? 'icons/sensors/battery.png' : '';
      },
    });
    this.addPicture(warnings, {
      states: ['alarm', 'pre_alarm'],
      // With both states on, only the alarm shows, as it is tested first.
      picture: (_info, alarm, preAlarm) =>
        saysYes(alarm) ? 'icons/window/alarm.png' : saysYes(preAlarm) ? 'icons/window/prealarm.png' : '',
    });
  }
}

/** Years, days, hours and minutes, joined by ":"; all of them are 0 when the filter is due. */
const isDue = (left?: StateValue): boolean =>
  /\d/.test(String(left)) &&
  String(left)
    .split(':')
    .every((part) => Number(part) === 0);

export class MInnoventFanListItemView extends StateRow {
  protected readonly look = plainLook('window_fan');

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderWarnings(): void {
    const { warnings } = this._ui;
    this.addPicture(warnings, {
      states: ['filter_remaining_time'],
      // "0:0:0:0" is due, "0:12:0:0" isn't. A text without any digit isn't due either, though
      // Number would read an empty part as 0.
      picture: (_info, left) => (isDue(left) ? 'icons/window_fan/filter_change.png' : ''),
    });
    this.addPicture(warnings, {
      states: ['message_code'],
      // Text that is no number becomes NaN, which isn't above 0, so it gives no picture. The
      // settings show their fault row by the same test.
      picture: (_info, code) => (Number(code) > 0 ? 'icons/window_fan/service.png' : ''),
    });
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addPicture(container, {
      states: ['anti_freeze'],
      // Until the unit has told that it is off.
      picture: (_info, state) => (isKnown(state) && !saysYes(state) ? '' : 'icons/window_fan/anti_freeze.png'),
    });
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    // The look is declared below this class. That works because it is read when a row is rendered,
    // after the module has been loaded.
    this.addPicture(container, fanLook);
    const outdoors = el('span', { class: 'device-row-value' });
    const tree = el('img', { class: 'device-row-mark', src: MUI.icon('icons/window_fan/outdoor.png'), alt: '' });
    container.append(tree, outdoors);
    this.follow('temperature', (value) => fill(outdoors, `${isKnown(value) ? value : '?'} °C`));
  }
}

const LEVELS = ['0', '1', '2', '3', '4'];
/**
 * The level is compared as text, so 3 and "3" both give fan_level_3.png. A missing level or one
 * outside 0 to 4 gets the undefined picture.
 */
export const fanLook = {
  states: ['level'],
  picture: (_info: unknown, level?: StateValue): string =>
    LEVELS.includes(String(level)) ? `icons/window_fan/fan_level_${level}.png` : 'icons/undefined.png',
};
