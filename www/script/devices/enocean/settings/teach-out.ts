/** Settings of devices that have to be taught out by hand, while their gateway forgets them. */
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MFormBuilder } from '../../../ui/forms';
import { type Markup, text } from '../../../ui/markup';
import { MPageHandler } from '../../../ui/pages';
import { settle } from '../../../ui/settle';
import type { Removal } from '../../settings/removal';
import { MSimpleSettingsView } from '../../settings/simple';

export abstract class TeachOutSettingsView extends MSimpleSettingsView {
  /**
   * What to do at the device, the button that starts it, and what is said once the gateway has forgotten the device. The
   * user is asked whether it may go when he has pressed that button, or before he reads all that.
   */
  protected abstract readonly teachOut: { hint: () => Markup; start: TextKey; done?: TextKey; asksFirst?: boolean };
  /** The gateway still has the device, which the user wanted to go all the same. */
  protected isForced = false;
  protected readonly strictly: Removal = {
    isStrict: true,
    failed: (error) => {
      this.isForced = true;
      MGateway.evalErrorCode(error);
    },
  };
  protected override readonly removal: Removal = this.strictly;

  protected override async _delete(): Promise<void> {
    const { hint, start, done, asksFirst } = this.teachOut;
    this.isForced = false;
    if (asksFirst && !(await this.mayDelete())) return;
    if (!(await this.told(hint(), start, async () => asksFirst || this.mayDelete()))) return;
    if ((await this.remove()) && done && !this.isForced) await this.told(text(done), 'done');
    if (!this.scope.ended) MPageHandler.back();
  }

  /** Takes the form's place until the button is pressed and the user may go on. False when he has left. */
  private told(content: Markup, button: TextKey, mayGoOn = async (): Promise<boolean> => true): Promise<boolean> {
    return new Promise((resolve) => {
      if (this.scope.ended) return resolve(false);
      this.scope.onEnd(() => resolve(false));
      this.root.replaceChildren();
      new MFormBuilder()
        .addInfo(content, undefined, true)
        .addButton(`${button}-btn`, text(button), 'blue', async () => {
          if (await mayGoOn()) resolve(true);
        })
        .appendTo(this.root);
      settle(this.root);
    });
  }
}
