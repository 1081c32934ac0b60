/** What every kind of device offers to the editors reads as words, in every language. */
import { beforeAll, expect, it } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { families } from '../../../../simulator/gateway/family';
import { createHome } from '../../../../simulator/home';
import { cloudDevices } from '../../../../simulator/services/cloud-devices';
import { described } from '../../../../simulator/services/connections';
import { readTables } from '../../../../tools/texts';
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { GatewayIds } from '../../services/gateway-ids';
import { loadTexts, XC_Text } from '../../texts';
import { LANGUAGES } from '../../texts/languages';
import { devicesFor, MSensorElements } from './elements';
import { type Offer, offersOf, type Use } from './offers';
import { watchable } from './rule-triggers';
import { MRulesSensorTexts, MSensorTexts } from './texts';
import { coloursOf, commandParts, optionsOf } from './values';

/** One of each kind, as the simulated gateway teaches it in. */
function kindsAt(gateway: GatewayRecord): [name: string, info: Partial<DeviceInfo>][] {
  const { home } = createHome().gateways;
  return Object.entries(Systems).flatMap(([name, { DM }]) =>
    Object.keys(DM.MAP).map((kind): [string, Partial<DeviceInfo>] => {
      // Without `fieldsOf` the kind itself becomes `data`. A `mod` among the fields picks another
      // family to learn from than the system's own type.
      const fields = DM.fieldsOf?.(kind) ?? { data: kind };
      const type = fields.mod ?? DM.TYPE;
      // `learn` may give one record, a list or nothing: `[x].flat()` makes a list of each, and its
      // first entry counts. Undefined spreads to no fields below.
      const [learned] = [families.of(type)?.learn?.({ type }, home)].flat();
      // Later spreads win: the fixed address and sid only fill gaps in what was learned, and the
      // kind's own fields override both.
      const about = { type: DM.TYPE, address: '3', sid: '900', ...learned, ...fields };
      // A fan like the others, by its model.
      if (kind === 'ventra301') about.type = 'fan';
      if (type === 'grp') Object.assign(about, { common_type: 'grp', type: kind, id: '7', _supportPosition: true });
      return [`${name} ${kind}`, { ...about, sys: 'uxa', gateway: gateway.index } as Partial<DeviceInfo>];
    }),
  );
}
/** What the phone drives itself has words of its own, and takes part in the app's scenes. */
const OF_PHONE: Partial<DeviceInfo>[] = [
  { sys: 'gealan', type: 'fan' },
  { sys: 'alpha2', type: 'heater' },
  { sys: 'sonos', type: 'play' },
];
const ofClouds = Object.entries(cloudDevices()).flatMap(([module, devices]) =>
  devices.map((device): [string, Partial<DeviceInfo>] => [
    `${module} ${device.name}`,
    { ...device, react: undefined, sys: 'cloudservice', module, states: described(device) } as Partial<DeviceInfo>,
  ]),
);

// Runs once, ahead of all gateways. The table must be loaded first, since the loop replaces only
// keys that are already there.
beforeAll(async () => {
  await loadTexts('en');
  // Each text is its key in brackets, so that everything else stands out.
  for (const key of Object.keys(XC_Text)) XC_Text[key] = `[${key}]`;
});

type Texts = typeof MSensorTexts;
function* wordsOf(offer: Offer, use: Use, texts: Texts, info: DeviceInfo): Iterable<string> {
  // A state with neither options nor colours is tried with the number 7, so that its unit gets
  // spoken too. Colour commands without options get no value.
  const values = optionsOf(offer) ?? (coloursOf(offer.ref.value) ? [] : [7]);
  if (use !== 'action') {
    yield texts.channel(offer, true, info);
    for (const value of values) yield texts.event(offer, value, info);
    return;
  }
  // The last argument asks for the list form, because otherwise a command named "state" would give
  // an empty label.
  yield texts.action(offer, undefined, info, true);
  for (const value of values) yield texts.action(offer, value, info);
  // A command with several parts is spoken once as a whole, each part with its first option, or 5
  // where it has none.
  const parts = commandParts(offer).map((part) => ({ value: part.ref.value, ext: optionsOf(part)?.[0] ?? 5 }));
  if (parts.length) yield texts.action(offer, parts, info);
}

const USES: Use[] = ['trigger', 'condition', 'action'];
function* offered(gateway: GatewayRecord): Iterable<[device: DeviceRecord, offer: Offer, use: Use, texts: Texts]> {
  const tasks = { trigger: 'getTriggerDevices', condition: 'getConditionDevices', action: 'getActionDevices' } as const;
  const ids = new GatewayIds(gateway, []);
  for (const info of OF_PHONE) {
    const device = { index: 0, name: String(info.sys), info } as DeviceRecord;
    for (const offer of offersOf(device, 'action', { for: 'task', gateway }))
      yield [device, offer, 'action', MSensorTexts];
  }
  // Each use is walked twice: the task editor's elements with the task texts, then the devices of
  // rules and the alarm with the rule texts, as the two differ in units and some words.
  for (const use of USES) {
    for (const element of MSensorElements[tasks[use]](gateway))
      for (const offer of element.events) yield [element, offer, use, MSensorTexts];
    for (const device of devicesFor(use, ids)) {
      const isAction = use === 'action';
      const offers = isAction ? offersOf(device, use, { for: 'alarm', gateway }) : watchable(device, use, gateway);
      for (const offer of offers) yield [device, offer, use, MRulesSensorTexts];
    }
  }
}

const UNITS = 's Sek min Min h W Wh kWh mA V Volt Hz °C °F K lx kLx klx ppm ppb dB mbar bar mm m³ l s m km'.split(' ');
/** "3.0.37": where a Z-Wave device has its state. */
const POINT = /\d+\.\d+\.\d+/;
/**
 * The point is tested first, since digits and dots are separators and "3.0.37" would vanish in the
 * split. The degree sign is one as well, so "7 °C" leaves "C", which passes only with the sign put
 * back.
 */
const isPlain = (rest: string): boolean =>
  !POINT.test(rest) &&
  rest.split(/[\s\d.,:()/%°-]+/).every((word) => !word || UNITS.includes(word) || UNITS.includes(`°${word}`));

it.each(['home', 'workshop', 'cellar'] as const)('at the gateway "%s"', (key) => {
  const { gateways = [], rooms } = homeConfig([key]);
  const gateway = gateways[0]!;
  const devices = [...kindsAt(gateway), ...ofClouds].map(([name, info], index) => ({ index, name, info }));
  // Has to come before `offered` is walked: offers may look up devices in this shared store, as
  // `untoldValues` does.
  SystemData.save({ gateways, rooms, devices: devices as DeviceRecord[] });
  // A device lost on saving would otherwise go unchecked, and the test would still pass.
  expect(SystemData.getDevices()).toHaveLength(devices.length);
  const rows = readTables();
  // A set, because many devices share a text and would report the same missing language again.
  const raw = new Set<string>();
  for (const [{ name, info }, offer, use, texts] of offered(gateway))
    for (const said of wordsOf(offer, use, texts, info)) {
      // With the bracketed keys cut out, "[temperatureTo] 7 °C" leaves " 7 °C", which is plain. A
      // name without a text stays bare and is noted.
      if (!isPlain(said.replace(/\[[^\]]*\]/g, ''))) raw.add(`${name}, ${use}: ${said}`);
      for (const [, text = ''] of said.matchAll(/\[([^\]]*)\]/g))
        if (rows[text]?.length !== LANGUAGES.length) raw.add(`only ${rows[text]?.length} languages: ${text}`);
    }
  // Comparing the whole list shows every finding in one run, not just the first.
  expect([...raw]).toEqual([]);
});
