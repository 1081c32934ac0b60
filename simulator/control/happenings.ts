/** The journal of the home in words. */
import type { Home } from '../home';
import type { Happening as Event } from '../journal';
import { recordOf } from '../recognising';
import type { Happening } from './model';
import { nameOf, valueName } from './words';

const MOST_STATES = 3;

function told({ states = {} }: Event): string {
  const parts = Object.entries(states).map(([state, value]) =>
    [nameOf(state).toLowerCase(), valueName(String(value))].filter(Boolean).join(' '),
  );
  return parts.slice(0, MOST_STATES).join(', ');
}

export const happeningsOf = (home: Home): Happening[] =>
  home.journal.happenings.map((event) => {
    const { gateway, device, rule, what, time } = event;
    const name = device && (recordOf(home, gateway, device)?.name ?? device.about.name ?? device.about.address);
    return {
      time: time.toTimeString().slice(0, 8),
      what: name ? `${name}: ${what ?? told(event)}` : `Rule “${rule}”: ${what}`,
      where: gateway.about.name,
    };
  });
