/** Teaches Hoppe's window handle in: first the code in its battery compartment, then the button on the handle. */
import type { Params, Reply } from '../../../core/gateway';
import { text } from '../../../ui/markup';
import { nameOfKind, type Step } from '../../kit/learn';
import { readHoppeCode } from '../labels';
import { EnOceanScreen } from '../teachin';

const pictureOf = (name: string): string[] => [`./images/vendors/hoppe/${name}.png`];

export class MAddHoppeEWindowHandleView extends EnOceanScreen {
  protected override readonly instruction = 't_efenster_qr_code';
  protected override readonly waiting = 't_efenster_learn_press_btn';
  protected override readonly qrCodes = { vendor: 'hoppe', read: readHoppeCode };

  /** The catalog names the maker here, under whom the gateways don't know the handle. */
  protected override get vendor(): string {
    return 'general';
  }
  protected override get target(): string {
    return 'window';
  }
  protected override get defaultName(): string {
    return `${this.item.manufacturer ?? this.vendor} ${nameOfKind('window')}`;
  }
  protected override getLearnPictures(): readonly string[] {
    return pictureOf('e-fenstergriff_back');
  }
  protected override parameters(): Params {
    return { ...super.parameters(), key: this.label?.key };
  }

  protected override request(): Promise<Reply> {
    const press: Step = {
      text: text('t_efenster_learn'),
      pictures: pictureOf('e-fenstergriff'),
      buttons: { start: text('start') },
    };
    const teach = (): Promise<Reply> => this.wait(() => this.send());
    return this.step(press, () => this.unlessKnown(teach, press));
  }
}
