/** Becker's motors: the code on them has their address and key. The key that they come with should be changed first. */
import type { GatewayObject, Params, Reply } from '../../../core/gateway';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { LearnFailure, type Step, type StepAnswer } from '../../kit/learn';
import { readBeckerCode } from '../labels';
import { remoteCommissioningENOCEAN } from '../requests';
import { EnOceanScreen } from '../teachin';

const KEY_LENGTH = 8;
const KEY = /^[\da-f]{8}$/i;

function wrongIn(oldKey: string, newKey: string): TextKey | undefined {
  if (!oldKey) return 'tk_bk_motor_no_old_key';
  if (!newKey) return 'tk_bk_motor_no_new_key';
  if (newKey.length > KEY_LENGTH) return 't_bk_motor_pw_length';
  return KEY.test(newKey) ? undefined : 't_only_digits_letters';
}

export class MAddBkEnOceanDeviceView extends EnOceanScreen {
  protected override readonly instruction = 't_scan_becker_qr_code';
  protected override readonly waiting = 'pleasewait';
  protected override readonly qrCodes = { vendor: 'becker', read: readBeckerCode };

  protected override get defaultName(): string {
    return this.item.text;
  }
  protected override get subtype(): string {
    return this.item.subtype ?? 'becker_motor';
  }
  protected override get target(): string | undefined {
    return this.item.target ?? undefined;
  }

  protected override async request(_gateway: GatewayObject): Promise<Reply> {
    const way = await this.ask(text('t_init_bk_enocean'), 'init_bk_enocean_motor', 'start');
    if (way === 'start') return this.teachWithKey();
    const code = await this.changeKey();
    return this.step({ text: text('t_learn_bk_motor'), buttons: ['start'] }, () => this.commission({ code }));
  }

  /** For a motor whose key was changed before. */
  private teachWithKey(): Promise<Reply> {
    const enter: Step = {
      text: text('t_bk_enocean_enter_pass'),
      fields: (form) => void form.addInputText({ name: 'password', label: text('password') }),
      buttons: ['start'],
    };
    return this.step(enter, ({ value }) => this.commission({ code: value('password') || this.label?.key }));
  }

  private changeKey(): Promise<string> {
    /** The new key of a try whose answer got lost: the motor may have it, and would never again take the old one. */
    let lost: string | undefined;
    const change = async ({ value }: StepAnswer): Promise<string> => {
      const [key, code] = [value('oldKey').trim(), value('newKey').trim()];
      const wrong = wrongIn(key, code);
      if (wrong) throw new LearnFailure(wrong);
      const changeFrom = (old: string): Promise<Reply> =>
        this.commission({ key: old, code, function: 'CodeChange' }, 't_error_set_bk_key');
      await changeFrom(key).catch((error) => {
        if (error.isLost) lost = code;
        else if (lost) return changeFrom(lost);
        throw error;
      });
      return code;
    };
    return this.step(
      {
        text: text('t_bk_enocean_change_pass'),
        fields: (form) =>
          void form
            .addInputText({ name: 'oldKey', label: text('old_key'), value: this.label?.key ?? '' })
            .addInputText({ name: 'newKey', label: text('new_key') }),
        buttons: ['save'],
      },
      change,
    );
  }

  /** All that may go wrong is told in one way, and the step stays for another try. */
  private async commission(keys: Params, failure: TextKey = 't_learn_error'): Promise<Reply> {
    const asked = { ...this.parameters(), adr: this.label?.address, ...keys };
    try {
      return await this.wait(() => remoteCommissioningENOCEAN(this.gateway, asked));
    } catch (error) {
      throw error instanceof LearnFailure ? new LearnFailure(failure, error.reason) : error;
    }
  }
}
