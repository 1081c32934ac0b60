/** What keeps a gateway from arming its alarm. */
import { meaningOf } from '../../www/modules/gateway/kit/meanings';
import type { SimulatedDevice } from './device';
import { mapOfDevice } from './family';
import { holds, type StateTest } from './watching';

/** A trigger may say what its sensor must tell; else the gateway goes by what it knows of the device. */
export function standsOpen({ about, states }: SimulatedDevice, check: StateTest[] = []): boolean {
  if (check.length) return check.some((test) => test.value in states && !holds(test, states));
  return !!mapOfDevice(about).status?.some((state) => meaningOf(state, states[state.ref.value]) === 'open');
}
