/** Drives Erfal's models that only listen. A step is a movement that is stopped after a moment. */
import { busy } from '../../ui/overlay';
import { imageButton } from '../buttons';
import { type ButtonLine, ButtonScreen, type Look, plainLook, UP_STOP_DOWN } from '../kit/details';
import { MStateControl } from '../state-control';
import { ON_RAILS, railFolder } from './rails';

/** A button, the movement, and the milliseconds for which it lasts. */
type Step = readonly [picture: string, command: string, time: number];

const TILT: readonly Step[] = [
  ['buttons/btn_stepup.png', 'stepUp', 700],
  ['buttons/btn_stepdown.png', 'stepDown', 700],
];
const SLATS: readonly Step[] = [
  ['buttons/btn_stepleft.png', 'moveUp', 250],
  ['buttons/btn_stepright.png', 'moveDown', 2500],
];
const stepsOf: Record<string, readonly Step[]> = { blind: TILT, venetian: TILT, lamella: SLATS };

const LEFT_STOP_RIGHT: readonly ButtonLine[] = [
  ['btn_left', 'moveUp'],
  ['btn_stop', 'stop'],
  ['btn_right', 'moveDown'],
];

export class MErfalErfalStatelessDetailView extends ButtonScreen {
  private readonly product = this._device.info._target || this._device.info.data || '';
  private readonly isOnRail = ON_RAILS.includes(this.product);
  protected override readonly look: Look = plainLook(this.isOnRail ? railFolder : ({ _target }) => _target || 'blind');
  protected readonly commands = this.isOnRail ? LEFT_STOP_RIGHT : UP_STOP_DOWN;

  protected override renderSubControlButtons(): void {
    for (const [picture, command, time] of stepsOf[this.product] ?? []) {
      imageButton(picture)
        .setCallback(() => void this.moveFor(command, time))
        .render(this.subButtons);
    }
  }

  /** The device must stop whatever becomes of the command and of this screen. */
  private async moveFor(command: string, time: number): Promise<void> {
    let isOver = false;
    // A command on its second way may arrive after the "stop", and would run to the end.
    const answered = (): void => {
      if (isOver) this.send('stop');
    };
    const failed = (): void => {
      this._commandFailed();
      answered();
    };
    new MStateControl(this._device, failed).exec({ value: command }, answered);
    await busy(null, () => new Promise((resolve) => setTimeout(resolve, time)));
    isOver = true;
    this.send('stop');
  }
}
