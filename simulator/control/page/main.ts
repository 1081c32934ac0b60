/** The control page in the browser: four parts of one home, which follow it live. */
import type { ControlModel } from '../model';
import { deviceList, findIn } from './devices';
import { el } from './dom';
import { gatewayList } from './gateways';
import { journal, noteList } from './notes';
import { watchHome } from './server';
import { wear } from './theme';

/**
 * The cast hides a missing element: an id that the page lacks gives null, and fails only where it
 * is used.
 */
const byId = <T extends HTMLElement>(id: string): T => document.getElementById(id) as T;
const part = (name: string): HTMLElement => byId(`part-${name}`);

/**
 * Each key serves twice: as the address after the hash, and after "part-" as the id of the
 * element.
 */
const PARTS = { devices: 'Devices', gateways: 'Gateways', notes: 'Codes & logins', journal: 'Journal' };

const search = byId<HTMLInputElement>('search');
const tabs = Object.entries(PARTS).map(([id, name]) => {
  const tab = el('a', { href: `#${id}` }, name);
  byId('tabs').append(tab);
  return { id, tab };
});

/** The address remembers the part, so that it is still there after a reload. */
function open(): void {
  // An empty or unknown hash opens the first part, the devices.
  const chosen = tabs.find(({ id }) => location.hash === `#${id}`) ?? tabs[0]!;
  for (const { id, tab } of tabs) {
    part(id).hidden = id !== chosen.id;
    tab.ariaCurrent = id === chosen.id ? 'page' : null;
  }
  search.hidden = chosen.id !== 'devices';
  scrollTo(0, 0);
}
addEventListener('hashchange', open);
// Loading the page fires no hashchange, so the first part is opened by hand.
open();

const show = {
  devices: deviceList(part('devices')),
  gateways: gatewayList(part('gateways')),
  notes: noteList(part('notes')),
  journal: journal(part('journal')),
};
const find = (): void => {
  byId('nothing').hidden = findIn(part('devices'), search.value);
};
search.oninput = find;

void watchHome((model: ControlModel | null) => {
  // Null means that the home can't be reached: the notice appears, and the last known state stays
  // on the page.
  byId('lost').hidden = !!model;
  if (!model) return;
  wear(model.theme);
  show.devices(model.rooms);
  show.gateways(model);
  show.notes(model.notes);
  show.journal(model.happenings);
  // Searches again, because new cards arrive unhidden and names may have changed.
  find();
});
