/** The rows of garage doors and window drives. */
import { own } from '../../core/own';
import { isKnown, type StateValue } from '../../core/records';
import { imageButton } from '../buttons';
import { type ButtonLine, ButtonRow, type Look, plainLook, stateLook, upStopDown } from '../kit/rows';
import type { ReadPlan } from '../reads';
import { readsOfRow } from './arrival';
import { stateNamesOf } from './names';

/**
 * Several words share a picture: a door that is partly open, airing or `unknown` is drawn as
 * `ventilation`. A word that is missing here gives `icons/undefined.png`.
 */
const GARAGES: Record<string, string> = {
  open: 'open',
  ventilation: 'ventilation',
  partialOpen: 'ventilation',
  unknown: 'ventilation',
  closed: 'closed',
};
const LAMPS: Record<string, string> = { on: 'buttons/btn_light_on.png', off: 'buttons/btn_light_off.png' };

const DOOR = upStopDown('open', 'close');

/** A drive that opens the door, lets air in and has a lamp. */
export class MHmTormaticListItemView extends ButtonRow {
  protected override readonly untold = 'device_offline';
  /**
   * Must stay above `look`, because fields are set in the order in which they are written and
   * `look` reads the door's name from here. Behind the cloud the states are `door` and `light`, at
   * a gateway `doorState` and `lightState`.
   */
  private readonly names = stateNamesOf(this._device.info);
  protected readonly look: Look = {
    states: [this.names.door],
    picture: (_info, door) => {
      const name = own(GARAGES, door);
      return name ? `icons/garage/${name}.png` : 'icons/undefined.png';
    },
  };
  /**
   * The button for a partly open door exists at gateways alone; behind the cloud there are just
   * open, stop and close.
   */
  protected readonly buttons: readonly ButtonLine[] = this._isCloudDevice
    ? DOOR
    : [...DOOR, ['btn_pos', 'partialOpen']];

  protected override _renderBottomRow(container: HTMLElement): void {
    // Comes first so that the lamp stands after the door's buttons.
    super._renderBottomRow(container);
    const lamp = imageButton('buttons/btn_undefined.png')
      .setCallback(() => this.switchLamp())
      .render(container);
    // Any value but `on` and `off` leaves the lamp's picture as it was, at first the undefined
    // one.
    this.follow(this.names.lamp, (value) => {
      const face = own(LAMPS, value);
      if (face) lamp.updateImg(face);
    });
  }
  /**
   * The cloud is told the wanted state, worked out from the last one known; a lamp that isn't
   * known to be on is switched on. A gateway gets one word that toggles, so the state doesn't
   * matter there.
   */
  private switchLamp(): void {
    const isOn = this._states.get(this.names.lamp) === 'on';
    this.send(this._isCloudDevice ? (isOn ? 'off' : 'on') : 'lightToggle');
  }
  /**
   * Further reads are planned behind the cloud alone; at a gateway there is no plan.
   */
  protected override readsAfter(command: string): ReadPlan | undefined {
    return this._isCloudDevice ? readsOfRow(command) : undefined;
  }
}

/** A relay at a garage drive's push-button: it never tells where the door is, so that is drawn closed. */
export class MHmGarageListItemView extends ButtonRow {
  protected override readonly untold = 'device_offline';
  protected readonly look = plainLook('garage', 'closed');
  /** What the user chose in the settings: "on", or "onFor.10" for so many seconds. */
  protected get buttons(): readonly ButtonLine[] {
    // `onFor.10` splits into the word and `10`, which sends `onFor` with 10. No setting, or one
    // with more parts such as `onFor.10.5`, falls back to `on`. Behind the cloud the setting is
    // ignored and `start` is sent.
    const [, seconds, ...more] = String(this._device.info._cmdon ?? '').split('.');
    if (seconds && !more.length && !this._isCloudDevice) return [['btn_on', 'onFor', seconds]];
    return [['btn_on', this._isCloudDevice ? 'start' : 'on']];
  }
}

/**
 * An unknown or empty state becomes `stateless`, so that the window still gets a picture.
 */
const windowPicture = (state: StateValue): StateValue => (isKnown(state) && state !== '' ? state : 'stateless');

export class MHmWindowMotorListItemView extends ButtonRow {
  protected override readonly untold = 'device_offline';
  protected readonly look: Look = {
    states: ['state'],
    // Wraps the usual look of a window to pass the state through `windowPicture` first. A state
    // that hasn't come yet counts as empty and so ends as `stateless` too.
    picture: (info, state) => stateLook('state', 'window').picture(info, windowPicture(state ?? '')),
  };
  protected readonly buttons: readonly ButtonLine[] = [
    ['btn_window_tilted', 'open'],
    ['btn_stop', 'stop'],
    ['btn_window_closed', 'close'],
  ];
}
