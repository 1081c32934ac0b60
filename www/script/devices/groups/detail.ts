/** Pulls all shutters of a group to one position. */
import { MBlindDetailView } from '../kit/details';

export class MGroupShutterDetailView extends MBlindDetailView {
  protected override readonly product = 'shutter';
  /** A group has no position of its own. */
  protected override readonly start = 50;
  protected override readonly moveCommand = 'position';
  protected override readonly commands = [
    ['btn_down', 'down'],
    ['btn_stop', 'stop'],
    ['btn_up', 'up'],
  ] as const;

  protected override fetchStates(): void {}
}
