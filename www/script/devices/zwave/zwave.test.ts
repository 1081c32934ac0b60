/** Z-Wave: the network behind a stick, and devices that are known by their data points. */
import { describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../simulator/config';
import { prepareTrouble } from '../../../../simulator/gateway/trouble';
import { button, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { json } from '../../../../simulator/web';
import { CommandHandler } from '../../../modules/commandhandler';
import { alarmOf, channelOf } from '../../../modules/gateway/systems/zwave';
import { SystemData } from '../../../modules/systemdata';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { press, storedDevice } from '../testing';
import '../index';

const road = useHome();

// The plug has two binary switches, and 37 wins: whole-number keys are walked in ascending order,
// however the literal is written. Nothing fits a level, which leaves the name without its last
// part.
it('names states by the first data point that fits', () => {
  const info = (dpts: object) => ({ address: '5', instance: '0', dpts });
  const plug = info({ 50: { name: 'Power' }, 37: { type: 'SwitchBinary' }, 38: { type: 'SwitchBinary' } });
  expect([channelOf(plug, 'switch'), channelOf(plug, 'power'), channelOf(plug, 'level')]).toEqual([
    '5.0.37',
    '5.0.50',
    '5.0.',
  ]);
  // Water is chosen although smoke has the lower key, so the kind decides here and not the order
  // of the data points.
  const alarm = (name: string) => ({ name, type: 'Alarm' });
  expect(alarmOf(info({ 1: alarm('Smoke'), 2: alarm('Water') }))).toEqual({ kind: 'water', channel: '5.0.2' });
});

it('turns a thermostat on and off by its mode', () => {
  const dpts = { 64: { type: 'ThermostatMode' }, 67: { type: 'Temperature' } };
  const device = storedDevice({ type: 'ZWAVE2', genericType: 8, address: '7', instance: '0', gateway: 1, dpts });
  // Replaces the sending, so the commands are only recorded and the state changes through setState
  // alone.
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const row = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(row);
  // Each round sets the mode before the press, because the row picks its command by the state it
  // finds at that moment. States are keyed by the device's index and the channel.
  for (const mode of ['off', 'heat']) {
    CommandHandler.setState(`${device.index}:7.0.64`, mode);
    press(row.querySelector('[role=switch]'));
  }
  expect(sent.mock.calls.map(([, { value }]) => value)).toEqual(['thermoModeHeat@7.0.64', 'thermoModeOff@7.0.64']);
});

// The timeout holds for each test in the group, as they wait for whole runs of the simulated
// gateway.
describe('the network of a stick', { timeout: 30_000 }, () => {
  // Saves a home whose gateway is the workshop, opens the screen for room 2 and waits for the
  // thermostat. After that the first listing is done, so tests begin with a known list of nodes.
  const open = async (): Promise<void> => {
    SystemData.save(homeConfig(['workshop']));
    openScreen('add-device', 2);
    await tapOn('Blind', 'Fibaro');
    await settled(() => expect(button('Thermostat')).toBeDefined());
  };

  it('offers the nodes that its own gateway lacks, and adds several at once', async () => {
    await open();
    // The stick reports itself as a node, and the screen has to leave it out.
    expect(button('Static PC Controller')).toBeUndefined();
    expect(button('Add')).toHaveProperty('disabled', true);
    // Another stick may have the same number.
    storedDevice({ type: 'ZWAVE2', address: '4', gateway: 1 });
    await tapOn('Inclusion');
    await settled(() => expect(notice()).toBe('Inclusion successful'));
    await settled(() => expect(button('Plug')).toBeDefined());
    await tapOn('Flood sensor', 'Thermostat', 'Add');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    // The flood sensor is stored with address 4 although a device of gateway 1 has that address
    // already. Its room is the one that the screen was opened with. Fields that are not named here
    // are not compared.
    expect(SystemData.getDevices().slice(-2)).toMatchObject([
      { name: 'Flood sensor', room: 2, info: { type: 'ZWAVE2', address: '4', gateway: gatewayIndex('workshop') } },
      { name: 'Thermostat', info: { address: '5', instance: '0', interViewDone: true } },
    ]);
  });

  it('includes a node also when answers get lost', async () => {
    await open();
    const { workshop } = road.home.gateways;
    // Each name stands for one answer to lose. The real gateway handles the request first, and
    // only then is its answer replaced by a 503. The name is then struck off, so a repeated
    // request gets through.
    const lost = ['zwaveInclude', 'zwaveProgress'];
    road.home.addHost(workshop.ip, async (request) => {
      const answer = await workshop.answer(request);
      const index = lost.findIndex((name) => request.body.includes(name));
      if (index < 0) return answer;
      lost.splice(index, 1);
      return json('', 503);
    });
    await tapOn('Inclusion');
    await settled(() => expect(notice()).toBe('Inclusion successful'));
    // Shows that both losses took place. Otherwise the test could pass without any trouble.
    expect(lost).toEqual([]);
  });

  it('includes a node whose progress is told as text', async () => {
    await open();
    const { workshop } = road.home.gateways;
    road.home.addHost(workshop.ip, async (request) => {
      const answer = await workshop.answer(request);
      // Puts quotes around the number, so 100 arrives as the text "100". The opening quote in the
      // pattern keeps it from matching inside a longer key. The body is bytes, hence the decoding
      // and encoding.
      const text = new TextDecoder().decode(answer.body).replace(/("interViewProgress":)(\d+)/g, '$1"$2"');
      return { ...answer, body: new TextEncoder().encode(text) };
    });
    await tapOn('Inclusion');
    await settled(() => expect(notice()).toBe('Inclusion successful'));
  });

  it('asks a node three times that does not come to an end', async () => {
    await open();
    const { workshop } = road.home.gateways;
    // Set up after open, so the listing on opening isn't counted. The one zwaveNodes request
    // expected below is therefore the listing after the failed inclusion.
    const asked = vi.spyOn(workshop, 'answer');
    prepareTrouble(workshop, 'no device answers');
    await tapOn('Inclusion');
    await settled(() => expect(notice()).toBe('Inclusion failed'));
    const count = (name: string): number => asked.mock.calls.filter(([{ body }]) => String(body).includes(name)).length;
    // The same number as INTERVIEWS in the screen. Both have to change together.
    expect(count('zwaveInclude')).toBe(3);
    await settled(() => expect(count('zwaveNodes')).toBe(1));
  });

  // The exclusion works but its answer is lost, so success can only be inferred from the shorter
  // list. With the stick removed, the second attempt has to fail before any exclusion.
  it('loses a node, also when the answer gets lost, and needs its stick', async () => {
    await open();
    loseAnswer(road.home, 'zwaveExclude');
    await tapOn('Exclusion');
    await settled(() => expect(notice()).toBe('Exclusion successful'));
    await settled(() => expect(button('Thermostat')).toBeUndefined());
    road.home.gateways.workshop.sticks.delete('zwave');
    await tapOn('Exclusion');
    await settled(() => expect(notice()).toContain('No Z-Wave USB-Stick'));
  });
});
