/** A detail screen that lists what a device measures. */
import { ControlScreen } from './control-screen';
import type { MeasureLine } from './measures';

export abstract class ValuesScreen extends ControlScreen {
  protected abstract readonly measures: readonly MeasureLine[];

  protected renderControls(root: HTMLElement): void {
    this.addMeasures(root, this.measures);
  }
}
