/*
 * Lets one LiveStates read a device from the simulated home while its gateway fails in two ways,
 * and checks the notice each time. The stages share that gateway and the notices on screen, so
 * they depend on their order.
 */
import { expect, it, vi } from 'vitest';
import { notice, settled, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import { MStateControl } from '../../devices/state-control';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { LiveStates } from './live';

const simulated = useHome();

it('says why no states come: another phone has given the gateway a password, or it is off', async () => {
  const { page, view } = MPageHandler.current()!;
  const states = new LiveStates(page.scope!, view, () => SystemData.getDevices().slice(0, 1));
  const gateway = simulated.home.gateways.home;
  gateway.password = 'secret-8';
  // A reading by `read()` counts as asked for, so its first missed answer is told already.
  states.read();
  await settled(() => expect(notice()).toContain('password protected'));
  simulated.home.removeHost(gateway.ip);
  states.read();
  await settled(() => expect(notice()).toContain('Failed to retrieve device status'));

  // Who has just read that a command failed isn't told the same once more.
  const refused = vi.fn(() => MNoty.warning('not executed'));
  new MStateControl(SystemData.getDevices()[0]!, refused).exec({ value: 'on' });
  await settled(() => expect(refused).toHaveBeenCalled());
  states.read();
  // A notice that must not come can't be waited for, so the reading gets 100 ms to fail before the
  // check.
  await pause(100);
  expect(notice()).toContain('not executed');
});
