/** What a drive on an Elero channel can be, for the user to choose. */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import type { Choice } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { isMhz } from '../settings/tables';

/**
 * The value names the icon folder too: `kind('shutter')` shows `icons/shutter/stateless.png`.
 */
const kind = (value: string, name: Markup = text(value), picture = 'stateless'): Choice => ({
  value,
  text: name,
  icon: `icons/${value}/${picture}.png`,
});

function shades(info: DeviceInfo): Choice[] {
  // This `own` is a plain list and hides the imported helper `own` inside the function. A MHz
  // device gets four kinds, others three.
  const own = isMhz(info) ? ['roller', 'flyscreen'] : ['awning'];
  return [
    kind('shutter'),
    kind('blind', join(text('blind'), '/', text('raffstore'))),
    ...own.map((name) => kind(name)),
  ];
}
const KINDS: Record<string, (info: DeviceInfo) => Choice[]> = {
  shading: shades,
  switch: () => [kind('switch')],
  // `undefined` lets the default name step in, so that 'on' can choose the picture
  // `icons/dimmer/on.png`.
  light: () => [kind('dimmer', undefined, 'on'), kind('switch')],
  heater: () => [kind('heater')],
};

/** By the catalog's category. */
export const eleroKinds = (category: string, info: DeviceInfo): Choice[] => own(KINDS, category)?.(info) ?? [];
