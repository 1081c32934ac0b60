/** The push-button in encrypted mode: the gateway learns it in two passes, with another rocker held in each. */
import type { Reply } from '../../../core/gateway';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import type { Step } from '../../kit/learn';
import { learnENOCEAN } from '../requests';
import { withPlainFailure } from '../wizards/wizard';
import { EltakoScreen } from './screen';

const stepOf = (key: TextKey, picture: string): Step => ({
  text: text(key),
  pictures: [`./images/vendors/eltako/${picture}`],
  buttons: ['next'],
});

export class MAddEltakoF6TEncDeviceView extends EltakoScreen {
  protected override readonly stick = undefined;
  protected override readonly refusesKnown = false;
  protected override readonly failure = ['info', 't_error_add_sensor'] as const;
  protected override readonly cancelling = 'leave';

  protected override get defaultName(): string {
    return `Eltako ${MUI.text('button')}`;
  }
  protected override get target(): undefined {
    return undefined;
  }
  /**
   * Learning begins at once where other devices would show settings first. Nothing waits for the
   * promise here.
   */
  override showSettings(): void {
    void this.learn();
  }

  /**
   * The first step only shows what to do. The first pass then returns the device, and its `sid`
   * goes into the second pass, which ties both rockers to the same device. The reply to the second
   * pass is dropped, but a failure in it still ends the whole request.
   */
  protected override async request(): Promise<Reply> {
    await this.step(stepOf('t_learn_eo_eltako_f6t_encrypt_1', 'f6t.gif'));
    const device = await this.pass(stepOf('t_learn_eo_eltako_f6t_encrypt_2', 'f6t_tl.png'));
    await this.pass(stepOf('t_learn_eo_eltako_f6t_encrypt_3', 'f6t_bl.png'), device.sid);
    return device;
  }
  /** Any failure is told alike. */
  private pass(step: Step, sid?: string): Promise<Reply> {
    // Without a `sid` the spread adds nothing, so the first pass does not send the key at all.
    const parameters = { data: this.subtype, ...(sid && { sid }) };
    // The request is made by the step's callback, not when the step is built.
    return this.step(step, () => withPlainFailure(() => this.wait(() => learnENOCEAN(this.gateway, parameters), null)));
  }
}
