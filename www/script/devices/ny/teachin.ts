/** Teaches NY receivers in: by their own remote control, or by an address that the app makes up for them. */
import { XC } from '../../core/host';
import { text } from '../../ui/markup';
import { explainMissingRemote, freeAddress, LearnScreen, learnWith } from '../kit/learn';

const ADDRESSES = 2 ** 32;
const madeUpAddress = (): string => XC.getHexVal(Math.floor(ADDRESSES * Math.random()), 8);

export class MAddNyDeviceView extends LearnScreen {
  protected readonly system = 'NY';
  protected override readonly instruction = 't_learnRemoteControl';
  protected override get defaultName(): string {
    return `${this.item.vendor ?? this.item.text} ${this.kindName}`;
  }

  protected override renderStartButton(): void {
    super.renderStartButton();
    explainMissingRemote(this._formBuilder, 'missing_remote');
    this._formBuilder.addButton('next-btn', text('next'), '', () => void this.learnWithoutRemote());
  }

  /** The receiver has nothing to report, so an answer without a result is a success too. */
  learnWithoutRemote(): Promise<void> {
    return this.teach((gateway) =>
      this.wait(async () => {
        const address = await freeAddress('NY', gateway, madeUpAddress);
        await learnWith('NY', gateway, { adr: address });
        return { address };
      }),
    );
  }
}
