import { expect, it } from 'vitest';
import type { DeviceInfo } from '../../../script/core/records';
import { Systems } from '../systems';
import { alike, type CommandStatusMap, commandMapOf, type Descriptor, describe } from './kinds';

it.each([
  ['off', { type: 'enum', name: 'off', ref: { value: 'off' } }],
  ['temp:-40-65/0.5°C', { type: 'float', ref: { extMeta: '-40-65', step: 0.5, scale: 0.5, unit: '°C' } }],
  ['onFor:s', { type: 'int', ref: { value: 'onFor', unit: 's' } }],
  ['wakeup_cycle "wakeup cycle"=10 s|100 s', { name: 'wakeup cycle', ref: { options: ['10 s', '100 s'] } }],
  ['state=on!alarm|off', { ref: { options: ['on', 'off'] }, marks: { on: 'alarm' } }],
  ['position:0-100%!open', { ref: { extMeta: '0-100', unit: '%' }, marks: { '>0': 'open' } }],
  ['StepUp~', { name: 'StepUp', isRelative: true }],
  ['toggle>state=on|off', { isRelative: true, sets: [{ state: 'state', to: ['on', 'off'] }] }],
  [
    'dimTo:0-100%>level&state',
    { ref: { extMeta: '0-100', unit: '%' }, sets: [{ state: 'level' }, { state: 'state' }] },
  ],
  [
    'alarm(sound=off|high, seconds:1-60)',
    {
      type: 'multi',
      ref: { extMeta: [{ ref: { ext: '%e', extMeta: ['off', 'high'] } }, { type: 'int', ref: { extMeta: '1-60' } }] },
    },
  ],
])('reads %s', (word, expected) => {
  expect(describe(`first, ${word}, last`)).toMatchObject([{ name: 'first' }, expected, { name: 'last' }]);
});

it('gives editors descriptors of their own, which they may complete', () => {
  const { dimmer } = alike('dimmer lamp', { status: 'level:0-100' });
  commandMapOf(dimmer).status![0]!.ref.extMeta = '0-50';
  expect(commandMapOf(dimmer).status![0]!.ref.extMeta).toBe('0-100');
});

it('tells the telegrams by which a trigger knows a device, and reads them', () => {
  const info = (type: string, address: string): DeviceInfo => ({ sys: 'uxa', type, data: 'switch', address });
  for (const [device, state, on, off] of [
    [info('IT', '1A2B008.0'), 'switchState', '1A2B0090', '1A2B0080'],
    [info('FS20', 'A1B20100'), 'state', 'A1B20100state=on', 'A1B20100state=off'],
  ] as const) {
    const { generateTriggerCode, parseTriggerCode, DM, _handleUdpState } = Systems[device.type!]!;
    const events = DM.getCommandStatusMap(device).event.map(({ ref }: { ref: object }) => ref);
    expect(events).toEqual([{ value: 'on' }, { value: 'off' }]);
    const codes = events.map((ref: object) => generateTriggerCode(ref, device));
    expect(codes).toEqual([on, off]);
    expect(codes.map((code: string) => parseTriggerCode(code, device))).toEqual(['on', 'off']);
    expect(_handleUdpState!(device, { data: off })).toEqual({ [state]: 'off' });
  }
});

it('knows a device by the most that its record tells', () => {
  const map = (info: Partial<DeviceInfo>) => Systems.ENOCEAN!.DM.getCommandStatusMap({ type: 'ENOCEAN', ...info });
  expect(map({ data: 'eltako_switch', vendor: 'eltako' }).status).toHaveLength(1);
  expect(map({ data: 'unheard-of' })).toEqual({});
});

/** Some versions of a kind know more than its table. */
const OF_SOME = ['lock', 'unlock', 'open', 'close', 'state=on', 'state=off'];
/** What a kind's fields may name: a command, a state, one of several values, and "state=on". */
function namesOf({ type, name, ref: { value, options = [], extMeta } }: Descriptor): string[] {
  const parts = type === 'multi' ? (extMeta as Descriptor[]).flatMap(namesOf) : [];
  const values = [...options, ...(Array.isArray(extMeta) ? extMeta : [])].map((one) => `${value}=${one}`);
  return [name, value, ...values, ...parts];
}

it('names in its other fields only what the kind can do and tell', () => {
  const maps = Object.entries(Systems).flatMap(([system, { DM }]) =>
    DM.fieldsOf
      ? Object.entries<CommandStatusMap>(DM.MAP).map(([kind, map]) => ({ of: `${system} ${kind}`, map }))
      : [],
  );
  const unknown = maps.flatMap(({ of, map: { command = [], status = [], words, shownIn, onlyForAlarm = [] } }) => {
    const known = [...OF_SOME, ...[...command, ...status].flatMap(namesOf)];
    const named = [...Object.keys({ ...words, ...shownIn }), ...onlyForAlarm];
    return named.filter((name) => !known.includes(name)).map((name) => `${of}: ${name}`);
  });
  expect(unknown).toEqual([]);
});
