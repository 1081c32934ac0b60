/** The detail screens of Siegenia's sliding doors, fans and door locks. */
import { isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { type ButtonLine, ControlScreen } from '../kit/details';
import { addStateList, type StateLine } from '../kit/lan/state-list';
import { isTrue } from '../state-control';
import { lockPicture, moveButtons, placePicture } from './looks';

abstract class SiegeniaScreen extends ControlScreen {
  protected override readonly failure = 'error_ip_device_not_reachable';

  /** A picture and a name in front of what belongs to them. The picture may follow a state. */
  protected addPictureLine(root: HTMLElement, name: TextKey, picture: string): [HTMLElement, HTMLImageElement] {
    const image = el('img', { class: 'device-sign', src: MUI.icon(picture), alt: '' });
    return [this.addLine(root, el('span', { class: 'device-sign-name' }, image, text(name))), image];
  }
  /**
   * Hands the screen's own follow to the list, so the lines hear of states in the same way as the
   * controls above them.
   */
  protected addStates(root: HTMLElement, lines: readonly StateLine[]): void {
    addStateList(root, lines, (state, draw) => this.follow(state, draw));
  }
}

/** Drives may know more words for where they are than the app has texts. */
const place = (word: StateValue): string =>
  isKnown(word) ? MUI.text(`status_${word}`, String(word).replaceAll('_', ' ')) : '-';
/**
 * Passing undefined keeps placePicture's own default, stateless. Wing 2 with the state open asks
 * for a file ending in open_wing2.png; a closed wing of a locked drive gets locked_wing2.png,
 * since the lock belongs to the whole drive.
 */
const wingPicture = (folder: unknown, wing: number, state: StateValue, locked: StateValue): string =>
  placePicture(folder, state, locked, undefined, `_wing${wing}`);

/**
 * Puts the controls first, for the whole drive and then for its wings, and below them the list of
 * states. Both parts build their pictures from the same two functions, so a control and its line
 * in the list agree.
 */
export class MAxxentDetailView extends SiegeniaScreen {
  private readonly model = this._device.info.subtype;
  /**
   * Other models have an empty list here, so the loop and the mapped state lines below add nothing
   * for them.
   */
  private readonly wings = this.model === 'axxentHSA2' ? ([1, 2] as const) : [];

  protected renderControls(root: HTMLElement): void {
    const unknown = placePicture(this.model);
    // A function and not a value: it reads both states again at each call, so a picture drawn
    // later shows what holds then.
    const whole = (): string => placePicture(this.model, this._states.get('state'), this._states.get('locked'));
    this.addMoves(root, 'controls', ['state', 'locked'], whole, moveButtons());
    for (const wing of this.wings) {
      const state = `wing${wing}`;
      // An unknown wing falls back to the picture of the whole drive. Without this check
      // placePicture would put the wing's ending on it and ask for stateless_wing1.png.
      const picture = (): string =>
        isKnown(this._states.get(state))
          ? wingPicture(this.model, wing, this._states.get(state), this._states.get('locked'))
          : unknown;
      // The state's key also ends the text's key: wing 1 gives siegenia_command_wing1. The cast is
      // needed because the compiler sees only a string here, so both texts must exist. The wing's
      // number goes along with the command as its ext.
      this.addMoves(root, `siegenia_command_${state}` as TextKey, [state, 'locked'], picture, moveButtons({ wing }));
    }
    const [positions] = this.addPictureLine(root, 'position', 'icons/sliding_door/partly_open.png');
    // Both buttons send the command position; the number behind it tells the two places apart.
    this.addButtons(positions, [
      ['btn_pos1', 'position', 1],
      ['btn_pos2', 'position', 2],
    ]);
    const [lock] = this.addPictureLine(root, 'lock', 'icons/siegenia/windowSI/locked.png');
    this.addButtons(lock, [['btn_lock', 'lock']]);
    // The pictures of the drive and its wings depend on locked as well as on the line's own state,
    // which is why these lines name it in besides.
    this.addStates(root, [
      { state: 'state', name: 'state', picture: unknown, write: place, pictureFor: whole, besides: 'locked' },
      ...this.wings.map((wing) => ({
        state: `wing${wing}`,
        name: `siegenia_status_wing${wing}` as const,
        picture: unknown,
        write: place,
        besides: 'locked',
        pictureFor: (state: StateValue) =>
          isKnown(state) ? wingPicture(this.model, wing, state, this._states.get('locked')) : unknown,
      })),
      {
        state: 'locked',
        name: 'locked',
        picture: lockPicture(false),
        write: (locked) => text(isTrue(locked) ? 'locked' : 'unlocked'),
        pictureFor: lockPicture,
      },
    ]);
  }
  /**
   * Draws the picture once at the start and again whenever one of the given states changes. The
   * picture function takes no value and reads the states itself, so it doesn't matter whether
   * state or locked arrives first.
   */
  private addMoves(
    root: HTMLElement,
    name: TextKey,
    states: readonly string[],
    picture: () => string,
    lines: readonly ButtonLine[],
  ): void {
    const [line, image] = this.addPictureLine(root, name, picture());
    this.addButtons(line, lines);
    for (const state of states) {
      this.follow(state, () => {
        image.src = MUI.icon(picture());
      });
    }
  }
}

const AIR = 'icons/siegenia/aerovital';
const TUBE = 'icons/siegenia/aerotube';
const activated = (value: StateValue) => text(isTrue(value) ? 'activated' : 'deactivated');
const inUnit = (unit: string) => (value: StateValue) => `${value} ${unit}`;
/** The state's word is the key of its text. */
const worded = (value: StateValue): string => (isKnown(value) ? MUI.text(String(value)) : '?');

/**
 * The unit follows from the beginning of the state's key: temperature and temperature2 are written
 * in °C, humidity and humidity2 in %. A state of another kind would get % too, so it needs a line
 * of its own.
 */
function measure(state: string, name: TextKey, picture: string): StateLine {
  return { state, name, picture, write: inUnit(state.startsWith('temperature') ? '°C' : '%') };
}
const mode: StateLine = { state: 'mode', name: 'mode', picture: `${AIR}/indoor.png`, write: worded };
const eco = (folder: string): StateLine => ({
  state: 'eco',
  name: 'ecomode',
  picture: `${folder}/outdoor.png`,
  write: activated,
});
const quality: StateLine = {
  state: 'airquality',
  name: 'air_quality',
  picture: `${AIR}/airquality_1.png`,
  write: (level) => `${MUI.text('level')} ${level}`,
  // Just a single digit picks a picture: level 3 gives airquality_3.png, while 12 or a word falls
  // back to airquality_1.png. The text above still shows the level as it came.
  pictureFor: (level) => `${AIR}/airquality_${/^\d$/.test(String(level)) ? level : 1}.png`,
};

const tubeLines: readonly StateLine[] = [
  mode,
  eco(TUBE),
  measure('temperature', 'temperature', `${TUBE}/temperature.png`),
  measure('humidity', 'humidity', `${TUBE}/hum.png`),
];
const airLines: readonly StateLine[] = [
  mode,
  quality,
  eco(AIR),
  measure('temperature', 'indoor_temp', `${AIR}/temperature.png`),
  measure('temperature2', 'outdoor_temp', `${AIR}/temperature.png`),
  measure('humidity', 'humidity', `${AIR}/hum.png`),
  measure('humidity2', 'humidity_outdoor', `${AIR}/hum.png`),
];

export class MAeroDetailView extends SiegeniaScreen {
  protected renderControls(root: HTMLElement): void {
    const [automatic] = this.addPictureLine(root, 'status_automode', `${AIR}/indoor.png`);
    // The mode is a word and not a truth value, so the switch needs both directions: this one
    // turns on and off into auto and manu, and the test handed to addSwitch turns the word back.
    // Any word but auto shows as off.
    const choose = (on: boolean): void => this.send('mode', on ? 'auto' : 'manu');
    this.addSwitch(automatic, 'mode', choose, (value) => value === 'auto');
    const [saving] = this.addPictureLine(root, 'ecomode', `${AIR}/outdoor.png`);
    // Eco has a command for each direction, without a value, unlike the mode above.
    this.addSwitch(saving, 'eco', (on) => this.send(on ? 'enableEco' : 'disableEco'), isTrue);
    // The aerotube has neither air quality nor second readings for temperature and humidity. Any
    // other subtype gets the longer list.
    this.addStates(root, this._device.info.subtype === 'aerotube' ? tubeLines : airLines);
  }
}

const LOCK = 'icons/siegenia/geniusB';
const lockLines: readonly StateLine[] = [
  { state: 'mode', name: 'mode', picture: `${LOCK}/day.png`, write: worded },
  {
    state: 'locked',
    name: 'locked',
    picture: 'icons/sensors/locked.png',
    write: (locked) => text(isTrue(locked) ? 'locked' : 'unlocked'),
  },
  {
    state: 'time',
    name: 'pulse_time',
    picture: `${LOCK}/timer_enabled.png`,
    write: (time) => `${time} ${MUI.text('seconds')}`,
  },
  { state: 'timer', name: 'pulse_status', picture: `${LOCK}/timer_enabled.png`, write: activated },
];

export class MGeniusDetailView extends SiegeniaScreen {
  protected renderControls(root: HTMLElement): void {
    const [day] = this.addPictureLine(root, 'mode', `${LOCK}/day.png`);
    // On means day and off means night. The switch stands on off for any other word, also while
    // the mode is unknown.
    this.addSwitch(
      day,
      'mode',
      (on) => this.send('mode', on ? 'day' : 'night'),
      (value) => value === 'day',
    );
    const [pulse] = this.addPictureLine(root, 'pulse_status', `${LOCK}/timer_enabled.png`);
    this.addSwitch(pulse, 'timer', (on) => this.setPulse(on), isTrue);
    this.addStates(root, lockLines);
  }
  /** The lock opens for as long as its pulse time says, so it needs one. */
  private setPulse(on: boolean): void {
    // A known time goes along with both commands: with 5 stored, switching on sends enableTimer
    // with 5 and switching off sends disableTimer with 5.
    const time = this._states.get('time');
    if (isKnown(time)) return this.send(on ? 'enableTimer' : 'disableTimer', Number(time));
    // Switching off works without a time, so it must be handled before the warning.
    if (!on) return this.send('disableTimer');
    MNoty.warning(text('no_value_selected'));
    // Nothing has been sent, so no new state will come by itself. The update is run by hand to
    // bring the switch back to the stored timer after the user's tap.
    this._onUpdate('timer');
  }
}
