/** What can be touched besides the devices of the gateways: remote controls, and what is set with vendors' own apps. */
import { commandMapOf, type Descriptor } from '../../www/modules/gateway/kit/kinds';
import { type CodeEntry, codesOf } from '../../www/modules/gateway/systems/code';
import { pressedKeys } from '../families/code';
import type { SimulatedGateway } from '../gateway/gateway';
import type { Home } from '../home';
import { devicesOnLan } from '../lan';
import { isAt, recordOf } from '../recognising';
import type { Thing } from './things';

type Keys = readonly Pick<CodeEntry, 'key' | 'code'>[];

/** A remote control tells nothing itself: gateways hear the codes of its keys. */
export const statusOfKeys = (keys: Keys): Descriptor[] =>
  keys.map(({ key }) => ({ type: 'enum', name: key, ref: { value: key, options: ['pressed'] } }));
export function press(gateway: SimulatedGateway, keys: Keys, name: string): boolean {
  const key = keys.find((entry) => entry.key === name);
  if (key) gateway.automation.heard(key.code);
  return !!key;
}

const remote = (
  gateway: SimulatedGateway,
  keys: Keys,
  { id, name, record }: Pick<Thing, 'id' | 'name' | 'record'>,
) => ({
  id,
  name,
  record,
  about: `${gateway.about.name} · CODE`,
  info: record?.info ?? { sys: 'uxa', type: 'CODE' },
  states: {},
  map: { status: statusOfKeys(keys) },
  set: (state: string) => void press(gateway, keys, state),
});

/** Only the app knows which keys it has learned; those that were pressed for a task alone belong to no device. */
function remotesAt(home: Home, gateway: SimulatedGateway): Thing[] {
  const { mac, name } = gateway.about;
  const own = gateway.devices.filter(({ about }) => about.type === 'CODE');
  const known = own.map((device) => recordOf(home, gateway, device));
  const learned = home.app.devices.filter(
    (record) => record.info.type === 'CODE' && !known.includes(record) && isAt(home, gateway, record),
  );
  const pressed = pressedKeys(gateway);
  return [
    ...learned.map((record) =>
      remote(gateway, codesOf(record.info), { id: `${mac} remote ${record.index}`, name: record.name, record }),
    ),
    ...(pressed.length ? [remote(gateway, pressed, { id: `${mac} keys`, name: `Remote control at ${name}` })] : []),
  ];
}

const ownApps = (home: Home): Thing[] =>
  devicesOnLan(home).flatMap(({ vendor, name, ip, ownApp }) => {
    if (!ownApp) return [];
    const { states } = ownApp;
    return {
      id: `own app ${ip}`,
      about: 'In its vendor’s own app',
      name,
      record: home.app.devices.find(({ info }) => info.mod === vendor && info.address === ip),
      info: { sys: 'uxa', mod: vendor, address: ip, ...ownApp.info },
      states,
      map: commandMapOf(ownApp),
      set: (state, value) => void Object.assign(states, { [state]: value }),
    };
  });

export const otherThings = (home: Home): Thing[] => [
  ...home.others().flatMap((gateway) => remotesAt(home, gateway)),
  ...ownApps(home),
];
