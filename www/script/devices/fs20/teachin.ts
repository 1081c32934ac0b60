/** Teaches FS20 devices in: by their remote control, or by pairing them with an address that the gateway makes up. */
import { FS20 } from '../../../modules/gateway/systems/fs20';
import type { GatewayObject, Reply } from '../../core/gateway';
import { LearnScreen, learned, registered } from '../kit/learn';

export class MAddFS20DeviceView extends LearnScreen {
  protected readonly system = 'FS20';
  protected override readonly instruction = 'fs20_learn_info';
  protected override readonly radio = { mode868: '13' };
  protected override readonly choices = [
    ['learn_options_select', 'learn_options', { with_rc: 'with_remote_control', without_rc: 'without_remote_control' }],
  ] as const;

  protected override parameters(): null {
    return null;
  }
  protected override request(gateway: GatewayObject): Promise<Reply> {
    if (this.chosen('learn_options_select') === 'with_rc') return super.request(gateway);
    return this.wait(() => pair(gateway));
  }
}

/** Every receiver pairs as a dimmer, whatever it drives. */
async function pair(gateway: GatewayObject): Promise<Reply> {
  const { address } = await learned((done) => FS20.pairing(gateway, { data: 'dimmer' }, done), 'request_error');
  await registered((done) => FS20.addSensor(gateway, address, done), 'request_error');
  return { address };
}
