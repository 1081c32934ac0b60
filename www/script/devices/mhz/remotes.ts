/** The remote controls that come with MHZ's products. Each belongs to a radio family, which teaches the product in. */
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import type { CatalogItem } from '../catalogs/items';
import { spread } from '../choice';

/** "dy" is MHZ's own system. */
export type Family = 'dy' | 'rt' | 'bk' | 'er';

/** Whose remote controls drive a product: by its name in the catalog, else by what it is. They are shown in this order. */
const families = spread({
  'roller double_roller': 'dy rt',
  Solix: 'dy',
  ZIP: 'rt bk er',
  's_Onro shutter ext_raffstore': 'rt er',
  flyscreen: 'er',
  'pleated honey horizontal_blind blind raff_roller roman vertical_blind lamella_rail rail curtain awning': 'rt',
  'shading_system window_awning Case': 'rt',
});

/** MHZ's own remote controls and the RTS ones send on 433 MHz. */
export const hears433 = ({ info }: GatewayRecord): boolean => !!MGateway.get433RfmList(String(info.hwv ?? ''));

export function familiesOf({ name, target }: CatalogItem, gateway: GatewayRecord): Family[] {
  const offered = (families.get(name ?? '') ?? families.get(target ?? '') ?? '').split(' ').filter(Boolean) as Family[];
  return offered.filter((family) => family !== 'dy' || name === 'Solix' || hears433(gateway));
}

/** What is shown of each family: the maker, how many pictures of wall buttons there are, and whether there is a logo. */
const makers: Record<Family, [name: string, wallButtons: number, hasLogo?: boolean]> = {
  dy: ['MHZ', 2],
  rt: ['Somfy RTS / iO', 1, true],
  bk: ['Becker', 1, true],
  er: ['Elero', 2, true],
};

export function picturesOf(family: Family): HTMLElement {
  const [maker, wallButtons, hasLogo] = makers[family];
  const pictures = (...names: string[]): HTMLElement[] =>
    names.map((name) => el('img', { src: MUI.icon(`vendors/mhz/${family}/${name}.png`), alt: '' }));
  // One look for two radios: which of them it is stands on the remote control.
  const marks = family === 'rt' && el('span', { class: 'marks' }, ...pictures('rts_icon', 'io_icon'));
  return el(
    'div',
    { class: 'mhz-remote' },
    el('strong', null, ...(hasLogo ? pictures('logo') : []), maker),
    el('div', null, ...pictures('wallbutton_1', 'wallbutton_2').slice(0, wallButtons), marks),
    el('div', null, ...pictures('button_1', 'button_2')),
  );
}
