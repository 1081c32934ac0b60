/** Whether a gateway's radio is set to what a device needs; the learn screens ask before they teach it in. */
import type { GatewayObject } from '../../core/gateway';
import { MGateway } from '../gateway';

export class MRfmHandler {
  /** True, false, or null without an answer. `mode` is a code of `MGateway.getRfmValue`. */
  checkRfmCompatibility(
    gateway: GatewayObject,
    mode: string,
    done: (fits: boolean | null) => void,
    is433 = false,
  ): void {
    if (gateway._gateway && !MGateway.isKx(gateway._gateway)) return done(true);
    gateway._executeRequest('GetSI', null, null, (error, reply) => {
      if (error || !reply) return done(null);
      // Two digits for the 868 MHz radio, the rest for the one of 433 MHz.
      const modes = String(reply.RFM ?? '');
      const set = is433 ? modes.slice(2) : modes.slice(0, 2);
      done(set.toLowerCase() === mode.toLowerCase());
    });
  }
}
