/** The detail screen of a light: a dial for its brightness around a wheel of colours, and whatever else it has. */
import type { StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { MCircleSliderView, MColorPaletteView, MColorPickerView, MColorSliderView } from '../../../ui/controls';
import type { Stop } from '../../../ui/controls/colour';
import { el, fill } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { numberIn } from '../../state-control';
import { withUnit } from '../level';
import { onOrOff } from '../looks';
import { ControlScreen } from './control-screen';
import { dialCentre } from './dial';

/** What a state reads, and the command that sets it. */
interface LightPart {
  state: string;
  command: string;
}
/** A bar of colours, such as those of a colour temperature. */
export interface LightBar extends Omit<LightPart, 'state'> {
  /** None for a device that doesn't tell it. */
  state?: string;
  /** Where the state tells more than this value. */
  read?: (value: StateValue) => number | null;
  range?: readonly [least: number, most: number];
  stops?: readonly Stop[];
  /** The greatest value is at the left. */
  isInverted?: boolean;
}

/** A white channel, from dark to bright. */
export const WHITE: readonly Stop[] = [
  [0, [150, 150, 150]],
  [100, [255, 255, 255]],
];
export const PRESETS: readonly string[] = (
  '#ff0000 #ff8000 #ffff00 #b6ff6d #00ff00 #00d169 #00ffff ' + '#0080ff #0000ff #7f00ff #ff00ff #ff007f #ff7abc #ffffff'
).split(' ');

const SIZE = 336;
const COLOUR = /^#?([0-9a-f]{6})/i;
/** Six digits, whatever the device puts around them. */
const digitsOf = (value: StateValue): string | undefined => COLOUR.exec(String(value))?.[1];
const dimmed = (digits: string, level: number): string =>
  digits.replace(/../g, (channel) =>
    Math.round((Number.parseInt(channel, 16) * level) / 100)
      .toString(16)
      .padStart(2, '0'),
  );

export abstract class LightScreen extends ControlScreen {
  /** The state that reads "on". A part that is null, or whose command the device doesn't offer, isn't shown. */
  protected readonly power: string | null = 'state';
  protected readonly brightness: LightPart | null = { state: 'brightness', command: 'dimTo' };
  protected readonly colour: LightPart | null = null;
  protected readonly white: LightBar | null = null;
  protected readonly presets: readonly string[] = [];
  /** False for a light that is switched by buttons. */
  protected readonly hasSwitch: boolean = true;
  /** While the light is off, its level reads 0. */
  protected readonly goesDark: boolean = false;
  /** The preview gets darker with the light. */
  protected readonly dimsPreview: boolean = false;

  protected turn(on: boolean): void {
    this.send(on ? 'on' : 'off');
  }
  protected dimTo(level: number): void {
    if (this.brightness) this.send(this.brightness.command, level);
  }
  /** Six digits: red, green and blue. */
  protected colourTo(digits: string): void {
    if (this.colour) this.send(this.colour.command, digits);
  }
  /** The colour is the one that the bar has there. */
  protected whiteTo(value: number, _colour?: string): void {
    if (this.white) this.send(this.white.command, value);
  }

  private readonly preview = el('span', { class: 'device-light-preview', hidden: true });
  private readonly written = el('output', { class: 'device-light-level' });
  private level = 100;
  private digits?: string;

  private offered<P extends { command: string }>(part: P | null): P | null {
    return part && this.offers(part.command) ? part : null;
  }

  protected renderControls(root: HTMLElement): void {
    const brightness = this.offered(this.brightness);
    const colour = this.offered(this.colour);
    const white = this.offered(this.white);
    this.renderHead(root, !!colour);
    if (brightness) this.renderDial(root, brightness, colour);
    if (colour) this.follow(colour.state, (value) => this.showColour(digitsOf(value)));
    if (white) this.addBar(root, white, (value, colour) => this.whiteTo(value, colour));
    if (colour && this.presets.length) this.renderPresets(root);
  }

  /** The light as it shines, and its switch across from it. */
  private renderHead(root: HTMLElement, hasColour: boolean): void {
    const head = el('div', { class: 'device-light-head' });
    root.append(head);
    if (hasColour) head.append(this.preview, this.written);
    else this.renderBulb(head);
    if (!this.hasSwitch || this.power === null || !['on', 'off', 'toggle'].some((command) => this.offers(command)))
      return;
    this.addSwitch(head, this.power, (on) => this.turn(on));
  }
  private renderBulb(head: HTMLElement): void {
    const bulb = el('img', { class: 'device-light-bulb', alt: '' });
    head.append(bulb);
    const draw = (value: StateValue): void => {
      bulb.src = MUI.icon(`icons/light/${onOrOff(value)}.png`);
    };
    if (this.power) this.follow(this.power, draw);
    else draw('on');
  }

  private renderDial(root: HTMLElement, { state, command }: LightPart, colour: LightPart | null): void {
    const place = el('div', { class: 'device-dial' });
    root.append(place);
    const show = (level: StateValue): void => {
      this.level = numberIn(level) ?? this.level;
      fill(this.written, withUnit(level));
      this.showColour(this.digits);
    };
    const dial = new MCircleSliderView({ range: this.rangeOf(command), width: SIZE, height: SIZE })
      .setCallback((level) => {
        show(level);
        this.dimTo(level);
      }, show)
      .render(place);
    if (colour) this.renderWheel(place);
    else place.append(dialCentre(this.written));
    const isDark = (): boolean => this.goesDark && this.power !== null && this._states.get(this.power) === 'off';
    const update = (): void => {
      if (dial.held) return;
      const told = this._states.get(state);
      const level = told === 'off' || isDark() ? 0 : told;
      show(level);
      dial.setValue(Math.round(numberIn(level) ?? 0));
    };
    this.follow(state, update);
    if (this.goesDark && this.power) this.follow(this.power, update);
  }
  private renderWheel(place: HTMLElement): void {
    new MColorPickerView()
      .setChangeCallback((digits) => this.showColour(digits))
      .setPickCallback((digits) => this.pick(digits))
      .render(place);
  }
  private renderPresets(root: HTMLElement): void {
    const place = el('div', { class: 'device-light-presets' });
    root.append(place);
    new MColorPaletteView()
      .colorList(this.presets)
      .noCheck()
      .isDetailView()
      .onCallback((colour) => this.pick(colour.replace('#', '')))
      .render(place);
  }
  private pick(digits: string): void {
    this.showColour(digits);
    this.colourTo(digits);
  }
  protected showColour(digits?: string): void {
    this.digits = digits;
    this.preview.hidden = !digits;
    if (digits) this.preview.style.color = `#${this.dimsPreview ? dimmed(digits, this.level) : digits}`;
  }

  /** A bar of colours: a temperature, or one channel of several. */
  protected addBar(root: HTMLElement, bar: LightBar, set: (value: number, colour: string) => void): void {
    const { state, command, range = [0, 100], stops, isInverted = false, read = numberIn } = bar;
    const place = el('div', { class: 'device-light-bar' });
    root.append(place);
    const [least, most] = this.rangeOf(command, range as [number, number]);
    const slider = new MColorSliderView().setRange(least, most).invert(isInverted);
    if (stops) slider.setGradients(stops);
    slider
      .setValue((least + most) / 2)
      .setPickCallback((colour) => set(slider.getValue(), colour))
      .render(place);
    if (!state) return;
    this.follow(state, (value) => {
      const number = read(value);
      if (number !== null) slider.setValue(number);
    });
  }

  /** Runs through the colours by itself. */
  protected addEffect(root: HTMLElement, run: (on: boolean) => void): void {
    if (this.offers('effect')) this.addSwitch(this.addPicturedLine(root, 'icons/effect.png', 'effect'), null, run);
  }
  protected addPicturedLine(root: HTMLElement, icon: string, name: TextKey): HTMLElement {
    const picture = el('img', { class: 'device-row-mark', src: MUI.icon(icon), alt: '' });
    return this.addLine(root, el('span', { class: 'device-line-right' }, picture, text(name)));
  }
}
