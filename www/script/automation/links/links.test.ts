/*
 * Plays a user who links devices in the link screen, and compares what the simulated gateway then
 * keeps. Most tests add devices, put rules straight into the `rle` records where some must already
 * exist, open the screen of a source, tap and save, and read the records back through `links()`.
 * Ids come from the shared `count`, which has to start afresh before each test. The table at the
 * end asks `pairsOf` directly, without a screen.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { openLinks } from '../../devices/settings/links';
import { MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import './index';
import { pairsOf } from './kinds';
import type { LinkRule } from './records';

const simulated = useHome();
const records = () => simulated.home.gateways.home.records.rle as unknown as Map<string, LinkRule>;
/**
 * Keeps the ids beside the rules, so that tests can tell a rule that was changed in place from one
 * written anew.
 */
const links = () => [...records()].filter(([, { type }]) => type === 'link');
let count = 0;
const add = (name: string, data: string, fields: Partial<DeviceInfo> = {}): DeviceRecord => {
  const sid = String(700 + ++count);
  // `fields` comes last and so wins over the defaults: `{ gateway: 2 }` moves a device to another
  // gateway, `{ type: 'HM' }` changes its system.
  const info = { sys: 'uxa', type: 'ENOCEAN', address: `0B0000${sid}`, sid, data, gateway: 1, ...fields } as DeviceInfo;
  return SystemData.addDevice({ name, info }) as DeviceRecord;
};
const target = ({ info }: DeviceRecord) => ({ device: { id: info.sid, sys: 'uxa', address: info.address } });
/**
 * One level deeper than a target, because `link.device` is itself a reference with a `device`
 * part. Sources are stored by id alone.
 */
const source = ({ info }: DeviceRecord) => ({ device: { device: { id: info.sid } } });
const command = (rule?: LinkRule) => rule?.link?.command;

/** Ticks or unticks devices and saves. The first link of a device begins with "add". */
async function change(device: DeviceRecord, ...names: string[]): Promise<void> {
  await openLinks(device, MGateway.getFirstGw()!);
  // A tap on a ticked device unticks it, so the same call adds and removes.
  await tapOn(...names, 'Save');
  // The page before may still be on its way out when the next one opens.
  await settled(() => expect(document.querySelector('.links')).toBeNull());
}

beforeEach(() => {
  count = 0;
});

describe('links of a heater', () => {
  it('tell valves also how warm it is, and only them, also when an answer gets lost', async () => {
    const [thermostat, valve, heater] = [
      add('Hall', 'eltako_thermo'),
      add('Valve', 'a5-20-01'),
      add('Oven', 'a5-20-04'),
    ];
    // The setpoint rule is the one whose answer goes missing. Were it written a second time, the
    // list of exactly one rule expected further down would not come out.
    loseAnswer(simulated.home, '"command":"temperature"');
    await change(thermostat, 'Add', 'Valve', 'Oven');
    // A Map lists its entries in the order they were added, so this also pins that the setpoint
    // rule is written first.
    const [setpoint, current] = links().map(([, rule]) => rule);
    expect([setpoint, current].map(command)).toEqual(['temperature', 'current_temperature']);
    expect(setpoint?.devices).toEqual([target(valve), target(heater)]);
    expect(current?.devices).toEqual([target(valve)]);
    // The valve was the only target of the `current_temperature` rule, so that rule goes
    // altogether, while the setpoint rule stays for the oven.
    await change(thermostat, 'Valve');
    expect(links().map(([, { devices }]) => devices)).toEqual([[target(heater)]]);
    await change(thermostat, 'Oven');
    expect(links()).toEqual([]);
  });

  it('are told apart by what they say, also when they are written twice', async () => {
    const [thermostat, valve] = [add('Hall', 'eltako_thermo'), add('Valve', 'a5-20-01')];
    add('Oven', 'a5-20-04');
    const rule = (says: string, value: string): LinkRule => ({
      type: 'link',
      devices: [target(valve)],
      link: { ...source(thermostat), command: says, value },
    });
    // The same rule under two ids: saving keeps 3, the first one, and removes 4.
    for (const id of ['3', '4']) records().set(id, rule('current_temperature', 'temperature'));
    records().set('7', rule('temperature', 'setpoint'));
    await change(thermostat, 'Oven');
    const found = Object.fromEntries(links().map(([id, { link, devices }]) => [id, [link?.command, devices?.length]]));
    // Rule 3 still has one target because the oven doesn't take the current temperature; rule 7
    // grows from the valve to valve and oven.
    expect(found).toEqual({ 3: ['current_temperature', 1], 7: ['temperature', 2] });
  });
});

describe('links of a dimmer', () => {
  const values = [
    { command: 'brightness', value: 'level' },
    { command: 'toggle', value: 'state', states: ['on', 'off'] },
  ];

  it('keep targets that this phone doesn’t know, and what another one has ticked meanwhile', async () => {
    const [knob, lamp, other] = [
      add('Knob', 'eltako_dimmer_knob'),
      add('Lamp', 'eltako_dimmer'),
      add('Lamp 2', 'eltako_dimmer'),
    ];
    const unknown = { device: { id: '9999', gateway: '8' } };
    records().set('5', { type: 'link', devices: [unknown], link: { ...source(knob), values } });
    await openLinks(knob, MGateway.getFirstGw()!);
    // The screen must have read rule 5 before it changes below, or Lamp 2 would count as linked
    // from the start. That is why `change` can't be used here.
    await settled(() => expect(document.querySelector('.links .list-item')).not.toBeNull());
    records().set('5', { type: 'link', devices: [unknown, target(other)], link: { ...source(knob), values } });
    await tapOn('Lamp', 'Save');
    // Offered devices come first, in the order of the list, then the targets that no offered
    // device is meant by.
    await settled(() => expect(links()[0]?.[1].devices).toEqual([target(lamp), target(other), unknown]));
  });

  it('go with their last target that is still there', async () => {
    const [knob, lamp] = [add('Knob', 'eltako_dimmer_knob'), add('Path lights', 'eltako_dimmer')];
    // Without a gateway, and with an id that no device here has, this reference counts as gone and
    // can't keep the rule alive.
    const deleted = { device: { id: '9999' } };
    records().set('5', { type: 'link', devices: [deleted, target(lamp)], link: { ...source(knob), values } });
    await change(knob, 'Path lights');
    expect(links()).toEqual([]);
  });

  it('belong to the device of the same gateway, and leave its other links alone', async () => {
    const knob = add('Knob', 'eltako_dimmer_knob');
    add('Lamp', 'eltako_dimmer');
    // Has the knob's id, but at gateway 2, so it is the link of a different device.
    const elsewhere = {
      type: 'link',
      devices: [],
      link: { device: { device: { id: knob.info.sid, gateway: '2' } }, values },
    };
    // This one does belong to the knob, but its command is none that a dimmer's link has, so it
    // must not be taken for the dimmer's rule.
    const level = {
      type: 'link',
      devices: [],
      link: { ...source(knob), values: [{ command: 'level', value: 'co2' }] },
    };
    records().set('5', elsewhere as LinkRule);
    records().set('6', level as LinkRule);
    await change(knob, 'Add', 'Lamp');
    expect(links().slice(0, 2)).toEqual([
      ['5', elsewhere],
      ['6', level],
    ]);
    // The new link gets a rule of its own instead of being added to one of the two.
    expect(links()).toHaveLength(3);
  });

  it('are said to have nothing left to drive when all such devices have gone', async () => {
    const knob = add('Knob', 'eltako_dimmer_knob');
    SystemData.deleteDevices(({ index }) => index !== knob.index);
    // With a stored link but nothing to offer, the notice comes on opening, without a tap on
    // "Add".
    records().set('5', { type: 'link', devices: [], link: { ...source(knob), values } });
    await openLinks(knob, MGateway.getFirstGw()!);
    await settled(() => expect(notice()).toBe(String(text('t_err_no_supported_link_device'))));
  });

  it('can’t be made while the main gateway doesn’t know that of the source', async () => {
    const knob = add('Knob', 'eltako_dimmer_knob', { gateway: 2 });
    add('Lamp', 'eltako_dimmer');
    // There is no rule to extend, so a new one is needed, and making it throws because the source
    // can't be referred to.
    await change(knob, 'Add', 'Lamp');
    expect([notice(), links()]).toEqual([String(text('error_general')), []]);
  });

  it('don’t count as changed while a gateway that restarts leaves them out of its list', async () => {
    const [knob, lamp] = [add('Knob', 'eltako_dimmer_knob'), add('Lamp', 'eltako_dimmer')];
    const link: LinkRule = { type: 'link', devices: [target(lamp)], link: { ...source(knob), values } };
    records().set('5', link);
    await openLinks(knob, MGateway.getFirstGw()!);
    await settled(() => expect(document.querySelector('.links .checked')).not.toBeNull());
    const { home } = simulated.home.gateways;
    // Bound before the spy takes its place, so the mock can still get the real answer.
    const answer = home.answer.bind(home);
    const nothing = new TextEncoder().encode('{"XC_SUC":{}}');
    vi.spyOn(home, 'answer').mockImplementation(async (request) => {
      const reply = await answer(request);
      // Only the list of rules comes back empty; other requests are answered as usual.
      return request.path === '/api/rules' ? { ...reply, body: nothing } : reply;
    });
    await tapOn('Lamp', 'Save');
    // If the short list were believed, the lamp would seem unlinked already, nothing would be
    // written and success would be reported.
    await settled(() => expect(notice()).toBe(String(text('error_general'))));
    expect(links()).toEqual([['5', link]]);
  });

  it('are told when they can’t be read', async () => {
    const knob = add('Knob', 'eltako_dimmer_knob');
    simulated.home.removeHost(simulated.home.gateways.home.ip);
    await openLinks(knob, MGateway.getFirstGw()!);
    await settled(() => expect(notice()).toContain('Failed to retrieve'));
    expect(MPageHandler.has('device-links')).toBe(false);
  });
});

// Columns: kind, system, number of pairs, first pair, last pair. The six buttons of `ip_button6`
// make three short and three long pairs, short ones first; `eltako_button2` has a single pair,
// which is first and last at once.
it.each([
  ['ip_button6', 'HM', 6, ['btn1pressShort', 'btn2pressShort'], ['btn5pressLong', 'btn6pressLong']],
  ['eltako_button2', 'ENOCEAN', 1, ['buttonO', 'buttonI'], ['buttonO', 'buttonI']],
  ['f6-02-01', 'ENOCEAN', 2, ['buttonAO', 'buttonAI'], ['buttonBO', 'buttonBI']],
])('%s has its pairs of buttons', (data, type, length, first, last) => {
  const pairs = pairsOf(add('Button', data, { type }), MGateway.getFirstGw()!);
  expect(pairs).toHaveLength(length);
  expect([pairs[0]?.values, pairs.at(-1)?.values]).toEqual([first, last]);
});
