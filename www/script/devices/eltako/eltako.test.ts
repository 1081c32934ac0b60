/** A switch of series 64 is found on the Wi-Fi, added and switched on the simulated home. */
import { expect, it, vi } from 'vitest';
import { button, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press } from '../testing';
import '../index';

// Gives the tests in this file the simulated home.
useHome();

it('is added once, and switched', async () => {
  // Taken before the spy is set. Read inside the replacement, `search` would be the spy itself and
  // call itself without end.
  const { search } = Systems.Eltako!;
  // The screen asks for 5000 milliseconds; the real search runs with 1000 instead, which keeps the
  // test short.
  vi.spyOn(Systems.Eltako!, 'search').mockImplementation((_time, done) => search(1000, done));
  openScreen('add-device', 2);
  await tapOn('Switch', 'Eltako (Series 64)', 'ESR64 hall', 'Next');
  await settled(() => expect(document.querySelector('#add-device')).toBeNull());
  const device = SystemData.getDevices().at(-1)!;
  expect(device).toMatchObject({ name: 'ESR64 hall', room: 2, info: { mod: 'eltako', type: 'switch', gateway: 1 } });

  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  // A function, so that each try of `settled` reads the picture anew.
  const icon = (): string | null | undefined => list.querySelector('.device-row-icon')?.getAttribute('src');
  press(list.querySelector('[role=switch]'));
  await settled(() => expect(icon()).toContain('icons/switch/on.png'));

  // The second search finds the same switch, whose MAC is now among the stored devices. It must be
  // named as present and not be offered again.
  openScreen('add-device', 2);
  await tapOn('Switch', 'Eltako (Series 64)');
  await settled(() => expect(document.body.textContent).toContain('already present'));
  expect(button('ESR64 hall')).toBeUndefined();
});
