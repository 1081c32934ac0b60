/** A detail screen on which a shade is pulled to its position, and its slats are turned. */
import { own } from '../../../core/own';
import type { DeviceCommand, StateValue } from '../../../core/records';
import {
  MShadingBlindSliderView,
  MShadingSliderHorizontalView,
  MShadingSliderView,
  MShadingTdbuSliderView,
  MShutterSliderView,
} from '../../../ui/controls';
import { el, fill } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { numberIn } from '../../state-control';
import { type ButtonLine, UP_STOP_DOWN } from '../buttons';
import { ControlScreen } from './control-screen';

/** Pulled down; pulled down with slats; drawn sideways; a cloth between two rails; a plain column of segments. */
export type SliderKind = 'shade' | 'slats' | 'curtain' | 'rails' | 'segments';
type PictureKind = Exclude<SliderKind, 'rails' | 'segments'>;

/** Products that close sideways, by the names of their pictures. */
const CURTAINS: Record<string, string> = { curtain: 'curtain', lamella: 'lamella', lamella_rail: 'lamella' };
const TILT_STEP = 10;
const mirrored = (value: number): number => 100 - value;
/** A state that isn't known any more, or is no percentage, leaves the shade where it was last. */
const lastTold = (start: number) => {
  let last = start;
  return (value: StateValue): number => {
    const told = numberIn(value) ?? -1;
    if (told >= 0 && told <= 100) last = told;
    return last;
  };
};

export abstract class MBlindDetailView extends ControlScreen {
  /** What is drawn. A product without a picture of its own is drawn as a shutter. */
  protected readonly product: string = this._device.info._target ?? 'shutter';
  /** In place of the slider that the product, the tilt and the second rail suggest. */
  protected readonly slider?: SliderKind;

  /** The states, all in percent: the position, the upper rail where there are two, and the tilt of the slats. */
  protected readonly position: string = 'position';
  protected readonly top: string | null = null;
  protected readonly tilt: string | null = null;
  /** The device counts from the other end. */
  protected readonly isInverted: boolean = false;
  protected readonly isTiltInverted: boolean = false;
  protected readonly step: number = 10;
  /** Slats that turn all the way, from closed over open to closed, or half of it. */
  protected readonly slats: 'full' | 'half' = 'full';

  protected readonly moveCommand: string = 'moveTo';
  protected readonly tiltCommand: string = 'lamellaTo';
  protected readonly commands: readonly ButtonLine[] = UP_STOP_DOWN;
  /** The second row, such as the steps of a blind. */
  protected readonly steps: readonly ButtonLine[] = [];
  /** Where the slider and its slats stand while nobody knows how they are; by default fully open. */
  protected readonly start?: number;
  /** Where a command leads, for devices that don't tell it for a while: `{ up: 0, down: 100 }`. */
  protected readonly ends: Readonly<Record<string, number>> = {};

  protected moveTo(position: number): void {
    this.send(this.moveCommand, position);
  }
  protected tiltTo(tilt: number): void {
    this.send(this.tiltCommand, tilt);
  }
  /** Both rails move with one command. */
  protected moveRailsTo(top: number, bottom: number): void {
    this.send('position', [
      { value: 'top', ext: top },
      { value: 'bottom', ext: bottom },
    ]);
  }

  private showPosition = (_position: number): void => {};

  protected renderControls(root: HTMLElement): void {
    const kind = this.sliderKind();
    const place = el('div', { class: `device-slider ${this.tilt || kind === 'curtain' ? 'wide' : ''}`.trim() });
    root.append(place);
    if (kind === 'rails') this.renderRails(place);
    else if (kind === 'segments') this.renderSegments(place);
    else this.renderSlider(place, kind);
    for (const lines of [this.commands, this.steps]) if (lines.length) this.addButtons(root, lines, 'wide');
  }
  private sliderKind(): SliderKind {
    if (this.slider) return this.slider;
    if (this.top) return 'rails';
    if (own(CURTAINS, this.product)) return 'curtain';
    return this.tilt ? 'slats' : 'shade';
  }

  private renderSlider(place: HTMLElement, kind: PictureKind): void {
    const { tilt } = this;
    const slider = this.makeSlider(kind)
      .invert(this.isInverted)
      .setStep(this.step)
      .setPositionDisplay(true)
      .setCallback((position) => this.moveTo(position));
    const turned = this.isTiltInverted ? mirrored : Number;
    if (tilt)
      slider
        .setLamella(true)
        .setLamellaStep(TILT_STEP)
        .setLamellaCallback((value) => this.tiltTo(turned(value)));
    slider.render(place);
    this.showPosition = (position) => slider.setValue(position, true);
    const start = this.start ?? this.open;
    const [position, angle] = [lastTold(start), lastTold(start)];
    this.follow(this.position, (value) => this.showPosition(position(value)));
    if (tilt) this.follow(tilt, (value) => slider.setLamellaValue(turned(angle(value)), true));
  }
  private makeSlider(kind: PictureKind): MShadingSliderView | MShadingSliderHorizontalView {
    const { product } = this;
    if (kind === 'slats') return new MShadingBlindSliderView().setLamellaType(this.slats);
    if (kind === 'shade') return new MShadingSliderView().setType(product);
    const direction = this._device.info._direction === 'rtl' ? 'rtl' : 'ltr';
    return new MShadingSliderHorizontalView().setType(own(CURTAINS, product) ?? 'curtain').setDirection(direction);
  }

  private renderRails(place: HTMLElement): void {
    const slider = new MShadingTdbuSliderView()
      .invert(this.isInverted)
      .setStep(this.step)
      .setPositionDisplay(true)
      .setCallback(({ top, bottom }) => this.moveRailsTo(top, bottom))
      .render(place);
    // While nothing is known of the cloth, it is drawn over the whole window.
    if (this.top) this.follow(this.top, (value) => slider.setValueTop(numberIn(value) ?? this.open, true));
    this.follow(this.position, (value) => slider.setValue(numberIn(value) ?? mirrored(this.open), true));
  }

  private renderSegments(place: HTMLElement): void {
    const shown = el('output', { class: 'device-position' });
    const write = (position: number): void => fill(shown, text('position'), ` ${position}%`);
    place.before(shown);
    const slider = new MShutterSliderView()
      .setRange(this.open, mirrored(this.open))
      .setStep(this.step)
      .setCallback((position) => {
        write(position);
        this.moveTo(position);
      }, write)
      .render(place);
    this.showPosition = (position) => {
      if (slider.held) return;
      slider.setValue(position);
      write(position);
    };
    this.follow(this.position, (value) => this.showPosition(numberIn(value) ?? this.open));
  }

  /** Fully open, as the device counts. */
  private get open(): number {
    return this.isInverted ? 100 : 0;
  }

  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    super.send(value, ext);
    const end = this.ends[value];
    if (end !== undefined) this.showPosition(end);
  }
}
