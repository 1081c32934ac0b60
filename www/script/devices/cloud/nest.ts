/** Smoke alarms and cameras by Nest. */
import { clockText } from '../../core/format';
import { XC } from '../../core/host';
import { own } from '../../core/own';
import { isKnown, type StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openApp } from '../../ui/outside';
import { imageButton } from '../buttons';
import { plainLook, StateRow } from '../kit/rows';
import { dayText } from './measures';

/**
 * Both rows write their own words into `told`. Since `isOffline` answers false even when `online`
 * is false, each subclass has to follow `online` itself and say so there.
 */
abstract class NestRow extends StateRow {
  protected readonly told = el('span', { class: 'device-row-value' });
  protected override readonly untold = 'no_connection';
  /** The row isn't covered: it says "offline" among its values. */
  protected override isOffline(): boolean {
    return false;
  }
}

const ALARMS: Record<string, string> = { warning: 'warning', emergency: 'alarm' };
/**
 * Takes the kind first and the state later, so one function serves both alarms. For smoke,
 * `warning` gives `smoke-warning`, `emergency` gives `smoke-alarm`, another known state gives
 * `smoke-ok`, and an unknown one gives null, which hides the sign.
 */
const alarmPicture = (kind: string) => (state: StateValue) =>
  isKnown(state) ? `${kind}-${own(ALARMS, state) ?? 'ok'}` : null;

/** By state, what it shows. Nothing is said of what isn't known. */
const SIGNS: Record<string, (value: StateValue) => string | null> = {
  smoke_alarm_state: alarmPicture('smoke'),
  co_alarm_state: alarmPicture('co'),
  battery_health: (health) => (isKnown(health) ? `battery-${health === 'ok' ? 'ok' : 'alarm'}` : null),
};

export class MNestSmokeListItemView extends NestRow {
  protected readonly look = plainLook(() => 'nest', 'smoke_alarm');
  protected override _renderBottomRow(container: HTMLElement): void {
    fill(this.told, text('offline'));
    container.append(this.told);
    for (const [state, pictureFor] of Object.entries(SIGNS)) {
      const sign = el('img', { class: 'device-row-mark', alt: '' });
      container.append(sign);
      // Only an `online` of exactly false hides a sign whose state is known; while `online` is
      // still unknown, the sign shows.
      this.followAll([state, 'online'], (value, online) => {
        const picture = online === false ? null : pictureFor(value!);
        sign.hidden = !picture;
        if (picture) sign.src = MUI.icon(`icons/nest/${picture}.png`);
      });
    }
    this.follow('online', (online) => {
      // Compared with false, so that a device whose `online` isn't known yet isn't called offline.
      this.told.hidden = online !== false;
    });
  }
}

/** The app that shows the camera's pictures, by host. The others have none. */
const APPS: Record<string, string> = { iOS: 'nestmobile://', Android: 'com.nest.android' };

/**
 * A boolean would pass as a time, with true as one millisecond after the start of 1970, so it is
 * made NaN and ends as `?`, like a text that is no date.
 */
function dateAndTime(told: StateValue): string {
  const date = new Date(typeof told === 'boolean' ? Number.NaN : told);
  return Number.isNaN(date.getTime()) ? '?' : `${dayText(date)} ${clockText(date)}`;
}

export class MNestCamListItemView extends NestRow {
  protected readonly look = plainLook(() => 'nest', 'cam');
  protected override _renderBottomRow(container: HTMLElement): void {
    container.append(this.told);
    this.followAll(['online', 'last_online'], (online, last) => {
      // Comes first, since an unknown `online` would otherwise fall through to "offline".
      if (!isKnown(online)) return fill(this.told, '?');
      if (online === true) fill(this.told, text('last_seen'), ` ${dateAndTime(last!)}`);
      else fill(this.told, text('offline'));
    });
    // Undefined on hosts that `APPS` doesn't name: the button is drawn there too, but a tap does
    // nothing.
    const app = APPS[XC.type];
    imageButton('icons/player/play.png')
      .setCallback(() => app && openApp(app))
      .render(container);
  }
}
