/** Sensors and handles of windows and doors: Roto's, Winkhaus's, Schüco's and Siegenia's. */
import { CFG } from '../../../core/config';
import { own } from '../../../core/own';
import { isKnown, type StateValue } from '../../../core/records';
import { type Look, StateRow, stateLook } from '../../kit/rows';
import { isTrue, numberIn, saysYes } from '../../state-control';
import { opening } from '../targets';

/** Serves all contacts that tell only whether they are closed, whoever made them. */
export class MWinkhausSensorListItemView extends StateRow {
  /**
   * A d5-00-01 contact reports under "contact", the others under "state". The choice is made once,
   * while the row is constructed, so `_device` has to be set by the base class before this field.
   */
  protected readonly look = stateLook(this._device.info.data === 'd5-00-01' ? 'contact' : 'state', opening);

  protected override _renderWarnings(): void {
    // A d5-00-01 gets no battery picture, whatever else it reports.
    if (this._device.info.data === 'd5-00-01') return;
    // A voltage that gives no number counts as infinite, so a device that hasn't reported one gets
    // no warning. The comparison is strict: a voltage exactly at the limit isn't low yet.
    const isLow = (voltage: StateValue): boolean =>
      (numberIn(voltage) ?? Number.POSITIVE_INFINITY) < CFG.defaults.sensorLowVoltage3V;
    this.addPicture(this._ui.warnings, {
      states: ['voltage'],
      picture: (_info, voltage = '') => (isLow(voltage) ? 'icons/sensors/battery.png' : ''),
    });
  }
}

export class MSchuecoSensorListItemView extends StateRow {
  /**
   * Takes `info.data` itself, where the neighbouring rows pass `opening`.
   */
  protected readonly look = stateLook('state', ({ data }) => data);
}

/** Nothing between 2.7 and 2.71 volts, where the picture stays as it was. */
const rotoBattery = (voltage: StateValue): string | undefined => {
  const volts = numberIn(voltage);
  // Undefined tells the caller to keep the picture it has.
  if (volts === null) return undefined;
  if (volts > 2.9) return 'full';
  // 2.95 has already left as "full"; 2.9 and 2.71 give "medium", 2.7 gives "low".
  return volts >= 2.71 ? 'medium' : volts <= 2.7 ? 'low' : undefined;
};

export class MRotoSensorListItemView extends StateRow {
  /**
   * An open sliding door is drawn as "partly_open"; other states and targets pass unchanged.
   */
  protected readonly look: Look = stateLook('state', opening, (state) =>
    state === 'open' && this._device.info._target === 'sliding_door' ? 'partly_open' : state,
  );
  /**
   * The last level that could be told. It belongs to the row, so "medium" shows until a first
   * usable voltage arrives.
   */
  private battery = 'medium';

  protected override _renderWarnings(): void {
    const { warnings } = this._ui;
    this.addPicture(warnings, {
      states: ['voltage'],
      picture: (_info, voltage = '') => {
        // Voltages of 2.95, 2.705 and 2.6 in turn draw full, full and low, because the second
        // gives undefined and leaves the field alone.
        this.battery = rotoBattery(voltage) ?? this.battery;
        return `icons/sensors/battery_${this.battery}.png`;
      },
    });
    // The battery picture above is for each model, the vibration warning for a5-14-0a alone.
    if (this._device.info.data !== 'a5-14-0a') return;
    this.addPicture(warnings, {
      states: ['vibration'],
      picture: (_info, vibration) => (saysYes(vibration) ? 'icons/warning.png' : ''),
    });
  }
}

// Siegenia

const siegenia = (name: string): string => `icons/siegenia/windowSI/${name}.png`;

/** The picture of an open window by its handle; most windows tilt when the handle says so. */
const OPEN: Record<string, Record<string, string>> = {
  tbt_window: { open: 'tilted', tilted: 'open' },
  paf_window: { open: '02_tilted', tilted: '02_tilted' },
  '': { open: 'open', tilted: 'tilted' },
};
/**
 * Both ends belong to a range, and whole numbers leave no gap: 50 is half, 51 is full. A charge
 * outside them all, such as 101, gets the caller's neutral picture.
 */
const CHARGE: [from: number, to: number, picture: string][] = [
  [51, 100, 'battery_full'],
  [25, 50, 'battery-half'],
  [10, 24, 'battery-low'],
  [0, 9, 'battery-empty'],
];
const HANDLES = ['open', 'tilted', 'closed'];

export class MSiegeniaWindowListItemView extends StateRow {
  protected readonly look: Look = {
    states: ['contact', 'handle'],
    picture({ subtype = '' }, contact, handle) {
      // A subtype without a row of its own, such as "turn_window", uses the row under the empty
      // key.
      const open = own(OPEN, subtype) ?? OPEN[''];
      // The contact decides before the handle: "closed" wins whatever the handle says. With an
      // open contact and the handle at "open", a tbt_window is drawn tilted. An open contact with
      // the handle at "closed", or a contact that is neither open nor closed, ends as "stateless".
      return siegenia(
        contact === 'closed' ? 'closed' : (contact === 'open' && open && own(open, handle)) || 'stateless',
      );
    },
  };

  protected override _renderWarnings(): void {
    const { warnings } = this._ui;
    this.addPicture(warnings, {
      states: ['battery'],
      picture: (_info, battery = '') => {
        // Minus one lies below each range, so an unreadable charge gets the neutral "battery"
        // picture. Zero would wrongly draw an empty one.
        const charge = numberIn(battery) ?? -1;
        return siegenia(CHARGE.find(([from, to]) => charge >= from && charge <= to)?.[2] ?? 'battery');
      },
    });
    this.addPicture(warnings, {
      states: ['alarm', 'timeout', 'lowbat'],
      picture(_info, alarm, timeout, lowbat) {
        // One picture serves three states, so their order is their rank: an alarm hides a timeout,
        // and a timeout hides a low battery.
        if (alarm === 'alarm') return 'icons/window/alarm.png';
        return isTrue(timeout) ? siegenia('undefined') : isTrue(lowbat) ? siegenia('battery-empty') : '';
      },
    });
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.addPicture(container, {
      states: ['handle'],
      // `String` turns a missing handle into "undefined", which isn't in the list, so no picture
      // name is built from it.
      picture: (_info, handle) => (HANDLES.includes(String(handle)) ? siegenia(`handle_${handle}`) : ''),
    });
    this.addPicture(container, {
      states: ['locked'],
      // Asks first whether the state is known, so that a lock that hasn't reported isn't drawn in
      // either position.
      picture: (_info, locked) => (isKnown(locked) ? siegenia(isTrue(locked) ? 'locked' : 'unlocked') : ''),
    });
  }
}
