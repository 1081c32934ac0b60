/** The rows of what a Homematic IP access point tells of whole rooms, the garden, the safety and the home itself. */
import { own } from '../../core/own';
import { isKnown, type StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { type Look, StateRow } from '../kit/rows';
import { saysYes } from '../state-control';
import { batteryWarning, timeoutWarning } from './names';

/**
 * The device's `data` is the key. The base class below looks its picture up here through `own`,
 * and a kind without an entry gets `icons/undefined.png`, so a new kind of group needs a line here
 * to have a picture of its own.
 */
const PICTURES: Record<string, string> = {
  hmip_group_home: 'dashboard/home.png',
  hmip_group_room: 'dashboard/rooms.png',
  hmip_group_security: 'dashboard/alarm_active.png',
  hmip_group_environment: 'icons/uhoo/online.png',
};

export class MHmApGroupListItemView extends StateRow {
  /**
   * The picture depends on the device's record alone, so no state is listed to redraw it.
   */
  protected readonly look: Look = {
    states: [],
    picture: ({ data = '' }) => own(PICTURES, data) ?? 'icons/undefined.png',
  };
  protected override readonly warnings = [
    timeoutWarning('timeout'),
    batteryWarning('lowbat'),
    ['sabotage', 'icons/warning.png', 'sabotage'] as const,
  ];

  protected override _hasDetailView(): boolean {
    return true;
  }
  /** Its picture shows no state. */
  protected override _isKnown(): boolean {
    return true;
  }
}

/** What has been noticed; all that is quiet isn't seen. */
const DANGERS: readonly [state: string, picture: string][] = [
  ['window', 'icons/window/open.png'],
  ['water', 'icons/water/water.png'],
  ['moisture', 'icons/water/moist.png'],
  ['motion', 'icons/motion/motion.png'],
  ['smoke', 'icons/smoke/alarm.png'],
];

export class MHmApSecurityGroupListItemView extends MHmApGroupListItemView {
  protected override _renderBottomRow(container: HTMLElement): void {
    // Each danger gets a picture that follows its own state, so several can be seen at once, in
    // the order of the table.
    for (const [state, picture] of DANGERS) {
      this.addPicture(container, {
        states: [state],
        // A window can report a word instead of yes or no, so `closed` is ruled out by name. An
        // empty string as the picture means that there is nothing to see, and a state without a
        // value counts as `?`.
        picture: (_info, value = '?') => (saysYes(value) && value !== 'closed' ? picture : ''),
      });
    }
  }
}

/**
 * A mode that is known but has no entry, such as `disarmed`, gets the inactive picture.
 */
const MODES: Record<string, string> = {
  arming: 'dashboard/alarm_arming.png',
  external_protection: 'dashboard/alarm_active_presence.png',
  full_protection: 'dashboard/alarm_active.png',
};

/** By the cloud's words for the weather, the longer ones first. */
const WEATHER: readonly [words: RegExp, picture: string][] = [
  [/^HEAVILY_CLOUDY_WITH_(RAIN_AND_)?THUNDER$/, '11d'],
  [/^(HEAVILY_)?CLOUDY_WITH_SNOW(_RAIN)?$/, '13d'],
  [/^(HEAVILY_)?CLOUDY_WITH_(STRONG_)?RAIN$/, '09d'],
  [/^(HEAVILY_)?CLOUDY$/, '04d'],
  [/^LIGHT_CLOUDY$/, '03d'],
];
/**
 * The first pattern that fits wins, and each is anchored at both ends:
 * `HEAVILY_CLOUDY_WITH_RAIN_AND_THUNDER` gives `11d`, `CLOUDY_WITH_SNOW_RAIN` gives `13d`.
 * Whatever fits none falls to `01d`, an unknown state too, so callers must sort that out
 * beforehand.
 */
const weatherPicture = (condition: StateValue): string => {
  const found = WEATHER.find(([words]) => words.test(String(condition)));
  return `dashboard/weather/${found?.[1] ?? '01d'}.png`;
};

/** The home's alarm, or the weather around it while all is quiet. */
export class MHmApGroupHomeListItemView extends MHmApGroupListItemView {
  protected override _renderBottomRow(container: HTMLElement): void {
    this.addPicture(container, {
      states: ['alarm_mode'],
      picture: (_info, mode = '?') =>
        isKnown(mode) ? (own(MODES, mode) ?? 'dashboard/alarm_inactive.png') : 'icons/undefined.png',
    });
    const sign = el('img', { class: 'device-row-mark', src: MUI.icon('icons/warning.png'), alt: '' });
    const alarm = el('span', { class: 'device-row-value' }, text('alarm'));
    container.append(sign, alarm);
    // The sign and the word stay in the row and are shown or hidden together. The readings and the
    // weather listen to the same state the other way round.
    this.follow('alarm', (value) => {
      for (const element of [sign, alarm]) element.hidden = !saysYes(value);
    });
    this.addReading(container, 'temperature', '°C');
    this.addReading(container, 'humidity', '%');
    // Phones leave out the weather picture, so whatever they should show has to be added above
    // this line.
    if (MUI.device === 'phone') return;
    this.addPicture(container, {
      states: ['weather_condition', 'alarm'],
      // Without the check for a known condition, `?` would be drawn as the fallback `01d`.
      picture: (_info, condition = '?', isAlarm = '?') =>
        saysYes(isAlarm) || !isKnown(condition) ? '' : weatherPicture(condition),
    });
  }
  private addReading(container: HTMLElement, state: string, unit: string): void {
    const place = el('span', { class: 'device-row-value' });
    container.append(place);
    // Following both states lets a reading vanish when an alarm begins and return when it ends,
    // without a new value. The test is for an empty string and not for falsiness, so that a
    // temperature of 0 is shown as "0 °C".
    this.followAll([state, 'alarm'], (value = '?', isAlarm = '?') => {
      place.hidden = saysYes(isAlarm) || !isKnown(value) || value === '';
      fill(place, `${value} ${unit}`);
    });
  }
}
