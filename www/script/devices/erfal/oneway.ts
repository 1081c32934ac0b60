/** Drives Erfal's models that only listen. A step is a movement that is stopped after a moment. */
import { inTime, pause } from '../../core/async';
import { isTooLate } from '../../core/patience';
import { busy } from '../../ui/overlay';
import { imageButton } from '../buttons';
import { type ButtonLine, ButtonScreen, type Look, plainLook, UP_STOP_DOWN } from '../kit/details';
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

/** Milliseconds for the answer to a "stop". */
const PATIENCE = 2000;

/** On this screen the directions are the other way round than in the row and for the models that tell where they are. */
const ALONG_THE_RAIL: readonly ButtonLine[] = [
  ['btn_left', 'moveUp'],
  ['btn_stop', 'stop'],
  ['btn_right', 'moveDown'],
];

export class MErfalErfalStatelessDetailView extends ButtonScreen {
  private readonly product = this._device.info._target || this._device.info.data || '';
  private readonly isOnRail = ON_RAILS.includes(this.product);
  protected override readonly look: Look = plainLook(this.isOnRail ? railFolder : ({ _target }) => _target || 'blind');
  protected readonly commands = this.isOnRail ? ALONG_THE_RAIL : UP_STOP_DOWN;

  protected override renderSubControlButtons(): void {
    for (const [picture, command, time] of stepsOf[this.product] ?? []) {
      imageButton(picture)
        .countEachTap()
        .setCallback(() => void this.moveFor(command, time))
        .render(this.subButtons);
    }
  }

  /** The device must stop whatever becomes of the command and of this screen. Before that, a next step would be lost. */
  private async moveFor(command: string, time: number): Promise<void> {
    const begun = Date.now();
    this.send(command);
    await busy(null, async () => {
      await pause(time);
      // After a sleep it would stop another movement.
      if (isTooLate(begun)) return;
      const stopped = new Promise<void>((done) => this._states.exec({ value: 'stop' }, done));
      await inTime(stopped, PATIENCE).catch(() => {});
    });
  }
}
