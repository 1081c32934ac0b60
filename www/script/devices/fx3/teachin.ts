/** Teaches FX3 receivers in: the gateway learns the keys of their remote control one after another. */
import type { Fx3Code } from '../../../modules/gateway/systems/fx3';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type LearnFailure, LearnScreen, learnWith, resultsIn } from '../kit/learn';
import { forgetAddresses } from '../settings/addresses';

const keys: Record<string, readonly TextKey[]> = {
  switch: ['on', 'off'],
  light: ['dimmer'],
  shutter: ['up', 'down'],
};

export class MAddFx3DeviceView extends LearnScreen {
  protected readonly system = 'FX3';
  protected override readonly failure = ['error', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    return super.kind || 'switch';
  }

  /** Each key has a step, so there is no form before the first. */
  override showSettings(): void {
    void this.learn();
  }
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const codes: Fx3Code[] = [];
    try {
      for (const key of keys[this.kind] ?? []) codes.push(await this.learnKey(gateway, key));
    } catch (error) {
      // A key that wasn't heard is asked for again. Only a user who leaves ends the loop, with some keys at the gateway.
      const addresses = codes.map(({ address }) => address);
      void forgetAddresses(gateway, 'FX3', addresses);
      throw error;
    }
    return { address: codes.at(-1)?.address, codes };
  }
  private learnKey(gateway: GatewayObject, key: TextKey): Promise<Fx3Code> {
    const name = text(key);
    const now = join(text('learn_by_remote_control_btn_press', name), '...');
    return this.step({ text: text('learn_by_remote_control_btn', name), buttons: ['learn_in'] }, async () => {
      const { address, layer, code } = await this.wait(() => learnFX3(gateway), now);
      return { key, address, layer, code: this.kind === 'light' ? 'dimmer' : code };
    });
  }
  /** Without a reason the gateway has heard no key. */
  protected override tellFailure(failure: LearnFailure): void {
    if (failure.reason) super.tellFailure(failure);
    else MNoty.about(this).info(text('devices_not_found'));
  }
  protected override about({ codes }: Reply): Partial<DeviceInfo> {
    return { functions: { sys: 'uxa', type: 'FX3', codes } };
  }
}

/** One key, which the user presses meanwhile. */
async function learnFX3(gateway: GatewayObject): Promise<Reply> {
  const [code] = resultsIn(await learnWith('FX3', gateway, null), ({ address }) => !!address);
  return code!;
}
