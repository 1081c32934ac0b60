/** Leads the user through a teach-in: a step at a time, with what went wrong told where he stands. */
import type { TextKey } from '../../../texts/keys';
import { type Child, el } from '../../../ui/dom';
import { type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MBaseUxaAddDeviceView } from './base';
import { LearnFailure, ToldFailure } from './request';
import { Instructions } from './stage';
import { type Step, type StepAnswer, StepScreen } from './step';

export abstract class GuidedScreen extends MBaseUxaAddDeviceView {
  /** What is shown while the gateway listens: what the user has to do on the device meanwhile. */
  protected readonly waiting: TextKey | Markup = 'searching';
  /**
   * What is said when nothing was taught in and there is no better reason: as a notice, or "instead" of the text that
   * told the user what to do.
   */
  protected readonly failure: readonly [kind: 'info' | 'warning' | 'error' | 'instead', text: TextKey] = [
    'info',
    'devices_not_found',
  ];

  /**
   * Shows a step and gives the user's answer, or what `run` makes of it. When that fails, the reason is told and the
   * step stays for another try. A step that is left without an answer fails, so `finally` can clean up behind it.
   */
  protected step(step: Step): Promise<StepAnswer>;
  protected step<T>(step: Step, run: (answer: StepAnswer) => Promise<T>): Promise<T>;
  protected step(
    step: Step,
    run: (answer: StepAnswer) => Promise<unknown> = async (answer) => answer,
  ): Promise<unknown> {
    return new Promise((resolve, reject) => {
      let isRunning = false;
      const left = (): void => {
        if (!isRunning || this.scope.ended) reject(new LearnFailure());
      };
      const answered = async (answer: StepAnswer): Promise<void> => {
        const { scope } = this.stage;
        isRunning = true;
        try {
          resolve(await run(answer));
          MNoty.succeeded(this);
        } catch (error) {
          if (!(error instanceof LearnFailure) || this.scope.ended) return reject(error);
          if (scope.ended) screen.show(this.stage, left);
          this.tellFailure(error);
        } finally {
          isRunning = false;
        }
      };
      const screen = new StepScreen(step, (answer) => void answered(answer));
      screen.show(this.stage, left);
    });
  }

  /** A question or an instruction with a button for each text key; the answer is the key. */
  protected async ask(question: Child, ...answers: TextKey[]): Promise<TextKey> {
    return (await this.step({ text: question, buttons: answers })).name as TextKey;
  }

  /**
   * Covers the app while the gateway is at work, and says what to do on the device now, with the step's pictures. Nothing
   * can be tapped under it: no steps and questions in there.
   */
  protected async wait<T>(
    work: () => Promise<T>,
    content: Child = typeof this.waiting === 'string' ? text(this.waiting) : this.waiting,
  ): Promise<T> {
    const scope = this.scope.child();
    const now = new Instructions();
    now.draw(scope, content, this.stage.pictures);
    try {
      return await busy(content && now.element, work);
    } finally {
      scope.end();
    }
  }

  protected tellFailure(failure: LearnFailure): void {
    if (failure instanceof ToldFailure) return;
    const { textKey } = failure;
    if (textKey) return MNoty.about(this).warning(text(textKey));
    const [kind, key] = this.failure;
    if (kind === 'instead') this.tellInstead(key);
    else MNoty.about(this)[kind](text(key));
  }
  /** Replaces the text that said what to do. Each failure gets a new element, so that a second one is seen and read out. */
  protected tellInstead(key: TextKey): void {
    const told = el('div', { class: 'learn-text learn-failed', role: 'alert' }, text(key));
    this._$root.querySelector('.learn-text')?.replaceWith(told);
  }
}
