/** Becker Centronic receivers: taught in by two answers, and a shutter that turns out to be a venetian blind. */
import { expect, it, vi } from 'vitest';
import { notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewaySystem } from '../../core/gateway';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press } from '../testing';
import '../index';

const road = useHome();
/**
 * The type declares learn as optional; the cast lets the tests spy on it.
 */
const BK = Systems.BK as Required<Pick<GatewaySystem, 'learn'>>;

it('is taught in at one new address, and moves as a blind once it is called one', { timeout: 30_000 }, async () => {
  const learn = vi.spyOn(BK, 'learn');
  const device = await taughtIn('Blind', 'Becker Centronic', 'CONTINUE');
  expect(device.info).toMatchObject({ type: 'BK', data: 'blind', _target: 'shutter', vendor: 'becker' });
  // Two requests with one address are expected: the first makes the receiver take it, the second
  // confirms it.
  expect(learn.mock.calls.map(([, parameters]) => parameters)).toEqual(Array(2).fill({ address: device.info.address }));
  const { devices } = road.home.gateways.home;
  // The simulated gateway must hold the address once, so the confirmation didn't create a second
  // device.
  expect(devices.filter(({ about }) => about.address === device.info.address)).toHaveLength(1);

  // On a tablet the row would also show the two position buttons, and the lists of commands below
  // would be longer.
  MUI.device = 'phone';
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const commands = (): string[] => {
    // Forgets the presses of the round before, so that each call returns its own commands only.
    sent.mockClear();
    for (const button of list.querySelectorAll('.img-btn')) press(button);
    return sent.mock.calls.map(([, { value }]) => value);
  };
  expect(commands()).toEqual(['moveUp', 'stop', 'moveDown']);
  device.info._target = 'blind';
  SystemData.saveDevice(device);
  // The list is not rendered again by the test; the row has to renew its buttons by itself when
  // this event arrives.
  MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
  expect(commands()).toEqual(['moveUp3s', 'stop', 'moveDown3s']);
});

it('is not stored unless the receiver confirms', async () => {
  const known = SystemData.getDevices().length;
  const learn = vi.spyOn(BK, 'learn');
  // The first answer repeats the address and is accepted, so the teach-in goes on to its second
  // request.
  learn.mockImplementationOnce((_gateway, parameters, done) => done(null, { ...parameters }));
  // The second answer comes without an error but also without a reply, which has to count as a
  // failed confirmation.
  learn.mockImplementationOnce((_gateway, _parameters, done) => done(null));
  openScreen('add-device', 2);
  await tapOn('Blind', 'Becker Centronic', 'CONTINUE');
  await settled(() => expect(notice()).toBe('Actuator confirmation failed'));
  expect(SystemData.getDevices()).toHaveLength(known);
});
