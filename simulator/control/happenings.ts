/** The journal of the home in words. */
import type { Home } from '../home';
import type { Happening as Event } from '../journal';
import { controlsOf } from './devices';
import type { Happening } from './model';
import { type Thing, thingOf } from './things';
import { nameOf, valueName } from './words';

const MOST_STATES = 3;

/** As on its card. What it does and doesn't tell, such as playing a sound, stands on none. */
function told({ map }: Thing, { states = {} }: Event): string {
  const controls = controlsOf({ map, states });
  // How well it is heard is no news.
  const news = Object.entries(states).filter(([state]) => state !== 'rssiPercentage');
  const parts = news.map(([state, value]) => {
    const { label = nameOf(state), kind, unit } = controls.find((control) => control.state === state) ?? {};
    if (kind === 'moment' && label) return label.toLowerCase();
    const isNumber = /^-?[\d.]+$/.test(String(value));
    const name = label || (isNumber && !unit ? 'level' : '');
    return [name.toLowerCase(), valueName(String(value)), isNumber && unit].filter(Boolean).join(' ');
  });
  return parts.slice(0, MOST_STATES).join(', ');
}

export const happeningsOf = (home: Home): Happening[] =>
  home.journal.happenings.map((event) => {
    const { gateway, device, rule, what, time } = event;
    const thing = device && thingOf(home, gateway, device);
    return {
      time: time.toTimeString().slice(0, 8),
      what: thing ? `${thing.record?.name ?? thing.name}: ${what ?? told(thing, event)}` : `Rule “${rule}”: ${what}`,
      where: gateway.about.name,
    };
  });
