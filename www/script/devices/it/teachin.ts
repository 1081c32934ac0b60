/** Teaches IT devices in: by their own remote control, or by an address that the app makes up for them. */

import type { GatewayObject, Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { text } from '../../ui/markup';
import { explainMissingRemote, freeAddress, LearnScreen, registered } from '../kit/learn';

/** Addresses that no remote control of the family has: four hexadecimal digits between these, then "008.0". */
const FIRST = 0x1111;
const END = 0xeffe + 1;

const madeUpAddress = (): string => {
  const number = FIRST + Math.floor((END - FIRST) * Math.random());
  return `${XC.getHexVal(number, 4)}008.0`;
};

export class MAddItDeviceView extends LearnScreen {
  protected readonly system = 'IT';
  protected override get defaultName(): string {
    return `${this.item.vendor ?? this.item.text} ${this.kindName}`;
  }
  protected override readonly instruction = ['switch', 'dimmer'].includes(this.kind)
    ? 't_learnRemoteControl'
    : 't_learnIT';

  protected override renderStartButton(): void {
    super.renderStartButton();
    const isOpening = ['window', 'door'].includes(this.kind);
    if (!isOpening) explainMissingRemote(this._formBuilder, 'missing_remote_it');
    this._formBuilder.addButton('next-btn', text('next'), '', () => void this.learnWithoutRemote());
  }

  learnWithoutRemote(): Promise<void> {
    return this.teach((gateway) =>
      this.wait(async () => teachAddress(gateway, await freeAddress('IT', gateway, madeUpAddress))),
    );
  }
}

/** The receiver learns the address from a telegram; then the gateway takes it into its list. */
async function teachAddress(gateway: GatewayObject, address: string): Promise<Reply> {
  const digits = address.replace('.', '');
  const telegram = { type: 'IT', data: `${digits.slice(0, 6)}90`, mode: 'learn' };
  for (const [name, parameters] of [
    ['SendSC', telegram],
    ['AddSensor', { type: 'IT', adr: digits }],
  ] as const) {
    await registered((done) => gateway._executeRequest(name, parameters, null, done), 't_learn_error');
  }
  return { address };
}
