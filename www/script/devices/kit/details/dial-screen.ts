/** The detail screen of whatever heats: a dial for the wanted temperature, rows of modes, and what is measured. */
import type { StateValue } from '../../../core/records';
import { ControlScreen } from './control-screen';
import { Dial, type DialScale } from './dial';
import type { MeasureLine } from './measures';
import type { ModeRow } from './modes';

/** From cold to warm. */
const WARMING = ['#A6B6CA', '#EB8F8F', '#EB3F3A'] as const;

export abstract class DialScreen extends ControlScreen {
  /** The states of the wanted and of the measured temperature. Without a wanted one there is no dial. */
  protected readonly target: string | null = 'state';
  protected readonly measured: string | null = 'temperature';
  protected readonly scale: Readonly<Partial<DialScale>> = {};
  protected readonly modes: readonly ModeRow[] = [];
  protected readonly measures: readonly MeasureLine[] = [];

  /** For devices that count otherwise than in degrees. */
  protected toDegrees(value: StateValue): StateValue {
    return value;
  }
  protected heatTo(degrees: number): void {
    const { target } = this;
    if (target) this.set(target, degrees, 'tempTo', degrees);
  }

  protected renderControls(root: HTMLElement): void {
    if (this.target) this.renderDial(root, this.target);
    for (const row of this.modes) this.addModes(root, row);
    if (this.measures.length) this.addMeasures(root, this.measures);
  }
  private renderDial(root: HTMLElement, target: string): void {
    const scale: DialScale = { range: [5, 30], step: 0.5, unit: '°C', colours: WARMING, ...this.scale };
    const dial = new Dial(root, scale, (degrees) => this.heatTo(degrees));
    this.follow(target, (value) => dial.show(this.toDegrees(value)));
    if (this.measured) this.follow(this.measured, (value) => dial.showMeasured(value));
  }
}
