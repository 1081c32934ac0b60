/** A light strip: by a wheel, or by a bar for each of its channels. */
import { coloured } from '../../../modules/gateway/systems/chromoflex';
import type { StateValue } from '../../core/records';
import type { Stop } from '../../ui/controls/colour';
import { type ButtonLine, drawButtons, stepButton } from '../kit/buttons';
import { type LightBar, LightScreen, WHITE } from '../kit/details';
import { numberIn } from '../state-control';

/**
 * The coloured bars start in grey, not black, at their left end.
 */
const DARK: Stop = [0, [150, 150, 150]];
const BLACK_TO_WHITE: readonly Stop[] = [
  [0, [0, 0, 0]],
  [100, [255, 255, 255]],
];

/** The colour's state has two digits for each channel. */
const channel = (command: string, place: number, stops: readonly Stop[]): LightBar => ({
  state: 'color',
  command,
  stops,
  // Cuts out the pair at `place` and turns it into a percentage: place 2 of FF004080 is 40, or 64,
  // which gives 25. FF gives 99.6 and is rounded to 100, so the bar still reaches its end. A
  // missing pair, such as white in a six-digit colour, is NaN and shown as 0.
  read(value: StateValue) {
    const byte = Number.parseInt(String(value).slice(place * 2, place * 2 + 2), 16);
    return Number.isNaN(byte) ? 0 : Math.round((byte / 256) * 100);
  },
});
/**
 * The number is the place of the channel's pair in the shared state `color`. Reading goes through
 * that one state, while each bar sends a command of its own.
 */
const RED = channel('red', 0, [DARK, [100, [255, 0, 0]]]);
const GREEN = channel('green', 1, [DARK, [100, [0, 255, 0]]]);
const BLUE = channel('blue', 2, [DARK, [100, [0, 0, 255]]]);
/** A level that isn't known yet is shown at the left end. */
const level = (name: string, stops?: readonly Stop[]): LightBar => ({
  state: name,
  command: name,
  stops,
  read: (value) => numberIn(value) ?? 0,
});
const BRIGHTNESS = level('bri', BLACK_TO_WHITE);

/** By the number of channels. */
const BARS: Record<number, LightBar[]> = {
  1: [BRIGHTNESS],
  2: [BRIGHTNESS, level('colorTemp')],
  3: [RED, GREEN, BLUE],
  4: [RED, GREEN, BLUE, channel('white', 3, WHITE)],
};

const ON_OFF_SAVE: readonly ButtonLine[] = [
  ['on', 'on'],
  ['off', 'off'],
  ['save', 'offSave'],
];
const EFFECTS: readonly ButtonLine[] = [
  stepButton('icons/player/right.png', 'PrgUp'),
  stepButton('icons/player/plus.png', 'PrgDown'),
];
const COLOURS: readonly ButtonLine[] = [
  stepButton('icons/player/right.png', 'colorDown'),
  stepButton('icons/player/plus.png', 'colorUp'),
];

/**
 * With a wheel, LightScreen gets the states and commands for brightness and colour, and no bars
 * are drawn. Without one both are null, and renderMore draws the bars for the number of channels.
 * The buttons come in both cases.
 */
export class MCfDetailView extends LightScreen {
  /**
   * Missing or unreadable data, and 0 as well, count as one channel, which gives a single
   * brightness bar. A number without an entry in BARS, such as 5, gives no bars at all.
   */
  private readonly channels = Number.parseInt(this._device.info.data ?? '', 10) || 1;
  /**
   * Has to stay above `brightness` and `colour`: fields are set in the order they are written, and
   * both of them read it.
   */
  private readonly hasWheel = this._device.info._target === 'wheel';
  /**
   * On and off are buttons here, drawn by renderMore.
   */
  protected override readonly hasSwitch = false;
  protected override readonly brightness = this.hasWheel ? { state: 'bri', command: 'bri' } : null;
  protected override readonly colour = this.hasWheel ? { state: 'color', command: 'rgb' } : null;
  protected override readonly reads = { waits: [1000] };

  /**
   * The wheel's digits have no pair for white, so they are fitted to the device first: FFFFFF goes
   * out as FFFFFF00 to a CF4 with three channels.
   */
  protected override colourTo(digits: string): void {
    this.send('rgb', coloured(this._device.info, digits));
  }

  /**
   * Each bar sends its new value under its own command, so moving red doesn't send the other
   * channels.
   */
  protected override renderMore(root: HTMLElement): void {
    if (!this.hasWheel) {
      for (const bar of BARS[this.channels] ?? []) this.addBar(root, bar, (value) => this.send(bar.command, value));
    }
    this.addButtons(root, ON_OFF_SAVE);
    this.addStepper(root, 'icons/effect.png', 'effect', EFFECTS);
    this.addStepper(root, 'icons/rgb/off.png', 'color', COLOURS);
  }
  /**
   * The buttons send their command without a value, so they only step on from wherever the
   * controller stands.
   */
  private addStepper(root: HTMLElement, icon: string, name: 'effect' | 'color', lines: readonly ButtonLine[]): void {
    drawButtons(this.addPicturedLine(root, icon, name), lines, (command) => this.send(command));
  }
}
