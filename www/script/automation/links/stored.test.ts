/** The exact records that links are stored as: written by the app, and understood by the gateway. */
import { describe, expect, it } from 'vitest';
import { newDevice } from '../../../../simulator/gateway/device';
import { settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord, StateMap } from '../../core/records';
import { saveLink } from '../../devices/enocean/rehau/links';
import { openLinks } from '../../devices/settings/links';
import { MGateway } from '../../services/gateway';
import './index';

const simulated = useHome();
const home = () => simulated.home.gateways.home;
/**
 * Drops the ids and keeps the order in which the rules were added, so a case lists its rules in
 * the order they are written.
 */
const links = () => [...home().records.rle.values()].filter((rule) => (rule as { type: string }).type === 'link');

/**
 * Each case is used twice: one test expects the app to write `stored`, the other puts the same
 * `stored` into the gateway and plays `runs`. A changed record therefore has to satisfy both.
 */
interface Case {
  name: string;
  /** Kind and system of the source, then of the targets. Their ids are 701, 702 and so on. */
  devices: [data: string, type?: string][];
  /** What the user taps in the link screen of the first device; "Target" is the second one. */
  taps?: string[];
  /**
   * For links that aren't made in the link screen: called instead of opening it, and such cases
   * need no taps.
   */
  make?(source: DeviceRecord, target: DeviceRecord): Promise<unknown>;
  /**
   * Compared whole, so an additional rule or field fails the test.
   */
  stored: object[];
  /** How the first target is set. */
  given?: StateMap;
  /** What the source reports, and what the targets tell then. */
  runs: [reported: StateMap, ...told: StateMap[]][];
}

const target = (id: string, address: string) => ({ device: { id, sys: 'uxa', address } });
/**
 * Just the id, whereas targets written by the link screen also carry their system and address.
 */
const SOURCE = { device: { id: '701' } };
/**
 * The first target of a case, whatever its kind: also a valve or a switch.
 */
const LAMP = target('702', '0B000702');

/**
 * Returns a function for `make`, so the gateway is looked up when the test runs and not while the
 * table is built. The order turns round: `make` gets the sensor first, but the link is saved from
 * the side of the unit, with the sensor's id at the end.
 */
const ventilated = (air: 'co2' | 'humidity') => (sensor: DeviceRecord, unit: DeviceRecord) =>
  saveLink(unit, MGateway.getUXA(MGateway.getFirstGw())!, air, null, sensor.info.sid!);
/**
 * The level is a string, as the gateway also reports it once a range has set it.
 */
const range = (from: number, to: number, value: string) => ({ from, to, value });

/**
 * How `hyst` makes ranges overlap, by the CO₂ case: 1200 lies in 1001 to 1500 and gives level 3.
 * Then 960 lies in 601 to 1000, but is less than 50 below 1001, so level 3 stays. Only 940, which
 * is 61 below, brings level 2. The humidity case has no `given`: 64 lies in 61 to 70, which would
 * mean level 3, yet the unit is in mode `manu` and stays at 0.
 */
const CASES: Case[] = [
  {
    name: 'a push-button toggles',
    devices: [['eltako_button1'], ['eltako_switch']],
    taps: ['Add', 'Target', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP],
        link: { device: SOURCE, values: [{ command: 'toggle', value: 'button', states: ['released'] }] },
      },
    ],
    runs: [
      [{ button: 'pressed' }, { state: 'off' }],
      [{ button: 'released' }, { state: 'on' }],
      [{ button: 'pressed' }, { state: 'on' }],
      [{ button: 'released' }, { state: 'off' }],
    ],
  },
  {
    name: 'a rocker switches on and off',
    devices: [['f6-02-01'], ['switch', 'HM']],
    taps: ['Button B O / Button B I', 'Target', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP],
        link: {
          device: SOURCE,
          values: [
            { command: 'on', value: 'buttonBO', states: ['pressed'] },
            { command: 'off', value: 'buttonBI', states: ['pressed'] },
          ],
        },
      },
    ],
    runs: [
      [{ buttonAO: 'pressed' }, { switchState: 'off' }],
      [{ buttonBO: 'pressed' }, { switchState: 'on' }],
      [{ buttonBI: 'pressed' }, { switchState: 'off' }],
    ],
  },
  {
    name: 'long presses of a Homematic remote switch, however often',
    devices: [['ip_button4', 'HM'], ['eltako_switch']],
    taps: ['Button 3 long press / Button 4 long press', 'Target', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP],
        link: {
          device: SOURCE,
          values: [
            { command: 'on', value: 'btn3pressLong', states: ['true'] },
            { command: 'off', value: 'btn4pressLong', states: ['true'] },
          ],
        },
      },
    ],
    runs: [
      [{ btn3pressLong: true }, { state: 'on' }],
      [{ btn4pressLong: true }, { state: 'off' }],
      [{ btn3pressLong: true }, { state: 'on' }],
    ],
  },
  {
    name: 'a knob dims and toggles',
    devices: [['eltako_dimmer_knob'], ['ip_dimmer', 'HM']],
    taps: ['Add', 'Target', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP],
        link: {
          device: SOURCE,
          values: [
            { command: 'brightness', value: 'level' },
            { command: 'toggle', value: 'state', states: ['on', 'off'] },
          ],
        },
      },
    ],
    runs: [
      [{ level: 40 }, { dimmerLevel: 40 }],
      [{ state: 'on' }, { dimmerLevel: 0 }],
      [{ state: 'off' }, { dimmerLevel: 100 }],
      [{ state: 'off', level: 55 }, { dimmerLevel: 55 }],
    ],
  },
  {
    name: 'a thermostat sets heaters, and tells valves how warm it is',
    devices: [['eltako_thermo'], ['a5-20-01'], ['a5-20-04']],
    taps: ['Add', 'Target', 'Target 2', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP, target('703', '0B000703')],
        link: { device: SOURCE, command: 'temperature', value: 'setpoint' },
      },
      {
        type: 'link',
        devices: [LAMP],
        link: { device: SOURCE, command: 'current_temperature', value: 'temperature' },
      },
    ],
    runs: [
      [{ setpoint: 22.5 }, { setpoint: 22.5, temperature: 20 }, { setpoint: 22.5, temperature: 20 }],
      [{ temperature: 18.5 }, { setpoint: 22.5, temperature: 18.5 }, { setpoint: 22.5, temperature: 20 }],
    ],
  },
  {
    name: 'a Homematic thermostat names its temperatures otherwise',
    devices: [['ip_wallthermo', 'HM'], ['a5-20-01']],
    taps: ['Add', 'Target', 'Save'],
    stored: [
      { type: 'link', devices: [LAMP], link: { device: SOURCE, command: 'temperature', value: 'state' } },
      { type: 'link', devices: [LAMP], link: { device: SOURCE, command: 'current_temperature', value: 'temperature' } },
    ],
    runs: [
      [
        { state: 23, temp: 19.5 },
        { setpoint: 23, temperature: 19.5 },
      ],
    ],
  },
  {
    name: 'a controller tells a valve both',
    devices: [['eltako_futh'], ['a5-20-04']],
    taps: ['Add', 'Target', 'Save'],
    stored: [
      {
        type: 'link',
        devices: [LAMP],
        link: {
          device: SOURCE,
          values: [
            { command: 'current_temperature', value: 'temperature' },
            { command: 'temperature', value: 'setpoint' },
          ],
        },
      },
    ],
    runs: [
      [
        { temperature: 19, setpoint: 24 },
        { temperature: 19, setpoint: 24 },
      ],
    ],
  },
  {
    name: 'a ventilation unit follows the CO₂ by ranges, which overlap',
    devices: [['a5-09-09'], ['d2-20-00']],
    make: ventilated('co2'),
    stored: [
      {
        type: 'link',
        devices: [{ device: { id: '702' } }],
        link: {
          device: SOURCE,
          values: [
            {
              value: 'co2',
              command: 'level',
              hyst: 50,
              ranges: [range(0, 600, '1'), range(601, 1000, '2'), range(1001, 1500, '3'), range(1501, 99_999, '4')],
            },
          ],
        },
      },
    ],
    given: { mode: 'co2' },
    runs: [
      [{ co2: 1200 }, { level: '3', mode: 'co2' }],
      [{ co2: 960 }, { level: '3', mode: 'co2' }],
      [{ co2: 940 }, { level: '2', mode: 'co2' }],
    ],
  },
  {
    name: 'a ventilation unit follows the humidity, but not while it is set by hand',
    devices: [['a5-04-01'], ['d2-20-00']],
    make: ventilated('humidity'),
    stored: [
      {
        type: 'link',
        devices: [{ device: { id: '702' } }],
        link: {
          device: SOURCE,
          values: [
            {
              value: 'humidity',
              command: 'level',
              hyst: 3,
              ranges: [range(0, 50, '1'), range(51, 60, '2'), range(61, 70, '3'), range(71, 100, '4')],
            },
          ],
        },
      },
    ],
    runs: [[{ humidity: 64 }, { level: 0, mode: 'manu' }]],
  },
];

/**
 * `type` comes first although it has a default: a case that leaves out the system passes
 * undefined, which makes it ENOCEAN.
 */
const infoOf = (type = 'ENOCEAN', data: string, index: number) => {
  // Counts from the source: index 0 is 701, the first target 702, the second 703. The address ends
  // in the same number, so index 1 gives the 0B000702 that `LAMP` expects.
  const sid = String(701 + index);
  return { sys: 'uxa', type, data, sid, address: `0B000${sid}`, gateway: 1 };
};

describe.each(CASES)('$name', ({ devices, taps = [], make, stored, given = {}, runs }) => {
  it('is stored so', async () => {
    const [source, first] = devices.map(([data, type], index) => {
      // There are names for three devices; a case with more would need another one here.
      const name = ['Source', 'Target', 'Target 2'][index]!;
      return SystemData.addDevice({ name, info: infoOf(type, data, index) }) as DeviceRecord;
    });
    // The screen belongs to the source, so the first device of a case is the one whose links are
    // opened.
    await (make ? make(source!, first!) : openLinks(source!, MGateway.getFirstGw()!));
    await tapOn(...taps);
    // Saving goes on after the last tap, and a thermostat's two rules are written one after the
    // other, so this waits until the whole list is there.
    await settled(() => expect(links()).toEqual(stored));
  });

  // Leaves out the app: the devices are made at the simulated gateway itself, from the same data,
  // so this test doesn't depend on the one above.
  it('runs at the gateway', () => {
    const [source, ...others] = devices.map(([data, type], index) => newDevice(infoOf(type, data, index)));
    // Before the first report, since the mode decides whether the unit follows its sensor at all.
    others[0]!.set(given);
    home().devices.push(source!, ...others);
    // The ids are strings counted from 1, like "1" and "2" for the two rules of a thermostat.
    for (const [index, rule] of stored.entries()) home().records.rle.set(String(index + 1), rule);
    // The runs of a case build on each other, so their order matters. The knob first dims to 40;
    // its "on" then toggles the lit lamp to 0, and its "off" toggles it back to 100.
    for (const [reported, ...told] of runs) {
      source!.set(reported);
      // Setting a state and reporting it are two steps; the links are expected to have run once
      // the report returns.
      home().report(source!);
      // Each run names one set of states per target, in the order of the devices, even for targets
      // that don't change. States that a run leaves out aren't compared.
      expect(others.map(({ states }) => states)).toEqual(told.map((states) => expect.objectContaining(states)));
    }
  });
});
