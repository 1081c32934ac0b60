/**
 * The control page: the simulated home as somebody sees it who stands in it. There all is switched by hand, sensors tell
 * what they are made to tell, and what the home's automation does can be watched.
 */
import { takeInHand } from '../families/homematic';
import { pause } from '../gateway/refusal';
import type { Home } from '../home';
import { json, notFound, reply, routes, type WebHandler, type WebRequest } from '../web';
import { roomsOf, touch } from './devices';
import { fileOf } from './files';
import { changeGateway, gatewaysOf } from './gateways';
import { happeningsOf } from './happenings';
import type { ControlModel } from './model';
import { joinNetwork, networksOf, notesOf } from './notes';
import { drawing } from './pictures';

/** How often the home is looked at while a page waits for news, and how long it waits. */
const LOOK = 150;
const LONGEST = 20_000;

const modelOf = (home: Home): ControlModel => ({
  theme: home.app.theme ?? 'ovu',
  rooms: roomsOf(home),
  gateways: gatewaysOf(home),
  networks: networksOf(home),
  phones: home.phones.map(({ phoneWifi }) => phoneWifi),
  notes: notesOf(home),
  happenings: happeningsOf(home),
});

/** Answers when something is other than the page knows it: nothing tells of all that changes in a home. */
function news(home: Home): WebHandler {
  let version = 0;
  let last = '';
  const look = (): void => {
    const now = JSON.stringify(modelOf(home));
    if (now === last) return;
    last = now;
    version++;
  };
  return async ({ query }) => {
    const known = query.get('version');
    const end = Date.now() + LONGEST;
    for (look(); String(version) === known && Date.now() < end; look()) {
      await pause(LOOK);
    }
    return reply(`{"version":${version},"model":${last}}`, 'application/json');
  };
}

/** What the page asks for; false is a refusal. */
type Change = (home: Home, values: Record<string, unknown>) => boolean | Promise<boolean>;
const changes: Record<string, Change> = {
  device: (home, { id, state, value }) => touch(home, id, state, value),
  gateway: (home, { key, name, value }) => changeGateway(home, key, name, value),
  phone: (home, { number, ssid }) => joinNetwork(home, Number(number), String(ssid)),
  /** The app's page tells which kind of device the user has chosen to teach in. */
  hand(home, { kind }) {
    takeInHand(home, kind);
    return true;
  },
};

const change =
  (home: Home, run: Change) =>
  async ({ body }: WebRequest) =>
    (await run(home, JSON.parse(body))) ? json({}) : json({ message: 'This cannot be set.' }, 400);

export function controlPage(home: Home): WebHandler {
  return routes({
    'GET /': () => fileOf('index.html'),
    'GET /news': news(home),
    'GET /picture/': ({ path }) => {
      const [, theme = '', name = ''] = /^\/picture\/([^/]+)\/(.+)$/.exec(path) ?? [];
      const svg = drawing(theme, name);
      return svg ? reply(svg, 'image/svg+xml', 200, { 'cache-control': 'max-age=3600' }) : notFound();
    },
    'GET /page/': ({ path }) => fileOf(path.slice('/page/'.length)),
    ...Object.fromEntries(Object.entries(changes).map(([name, run]) => [`POST /${name}`, change(home, run)])),
  });
}
