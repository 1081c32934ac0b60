/** The pictures that show where an Eltako device is touched to teach it in. */
import { own } from '../../../core/own';
import type { CatalogItem } from '../../catalogs/items';
import { spread } from '../../choice';
import { codeOf } from './guides';

/** Models that look alike, and those whose picture has a shorter name; kinds stand for models with names of any language. */
const NAMES = spread({
  'TF-FGB/FFG7B': 'tf-fgb',
  'TF-FTE/FFTE-RW': 'tf-fte',
  'TF-FTSB FTFSB': 'tf-ftsb',
  FFKB: 'tf-fkb',
  FHMB: 'tf-hmb',
  FIH55B: 'fih65b-wg',
  FLGTF55: 'fco2tf',
  'FMT55/2': 'fmh2',
  'FMT55/4': 'fmh4',
  'FSSG-230V': 'tf100a-230v',
  FTR65DSB: 'ftr65ds',
  FUTH: 'ftaf55d - ftaf65d',
  FB55EB: 'tf-bsb',
  FD62NPN: 'fl62',
  'FKS-H': 'tf-fks',
  'FSTAP-AL/SZ': 'fstap',
  'FSR61/8-24V': 'fsr61-8-24-v',
  FMS14: 'fms14',
  FMS61: 'fms61np-230v',
  'FSR14-2X': 'fsr14-2x',
  'FSR14-4X': 'fsr14-4x',
  'FSR14M-2X': 'fsr14m',
  'PL-SAM1L PL-SAM2 PL-SAM2L PL-SAMDU PL-SAMDR PL-SAMTEMP': 'fplg14',
  eltako_button1: 'tf-1ft',
  eltako_button2: 'tf-2zt',
  eltako_button4: 'tf-4ft',
});
/** The two parts of a button with six rockers. */
const PARTS: Record<string, string> = { eltako_button4: 'f6t65b_1', eltako_button2: 'f6t65b_2' };

/** Pictures after the first one, and how often they are shown before it comes again. */
const CYCLES = spread<readonly [count: number, loopCount: number]>({
  'tf-fte tf-fkb tf-fke ftke ftk f6t65b_1 f6t65b_2': [1, 1],
  'tf-rwb tf-hmb tf-ftsb tf-bsb55 tf-bsb': [2, 2],
  'tf-bhsb-tf tf-bhsb-fbh tf-trhb-fhk tf-trhb55-fhk tf-trhb-tf61 tf-trhb55-tf61': [3, 2],
  'tf-trsb-fhk tf-trsb55-fhk tf-trsb-tf61 tf-trsb55-tf61': [3, 4],
  'tf-dtb': [4, 4],
});
/** A model has a code, such as "TF-1FT"; other names are words of the user's language. */
const CODE = /[A-Z]\d|-/;
/** Such as "FUTH from 17/19". */
const DATED = /\d\d\/\d\d$/;

function nameOf(item: CatalogItem, kind = item.subtype ?? ''): string {
  const code = codeOf(item);
  if (code.endsWith('F6T65B')) return own(PARTS, kind) ?? 'f6t65b';
  const { text, oldname = text } = item;
  const known = NAMES.get(CODE.test(code) ? code : kind) ?? NAMES.get(code);
  return known ?? (DATED.test(oldname) ? code : oldname).toLowerCase().replaceAll('/', '-');
}

/** The model's picture, or several that take turns. */
export const modelPictures = (item: CatalogItem, kind?: string): string[] => picturesNamed(nameOf(item, kind));

export function picturesNamed(name: string): string[] {
  const [count, loopCount = 1] = CYCLES.get(name.split(' ')[0] ?? '') ?? [];
  if (!count) return [`./images/vendors/eltako/${name}_image.png`];
  const turn = Array.from({ length: count }, (_, index) => index + 1);
  const cycle = [0, ...Array.from({ length: loopCount }, () => turn).flat()];
  return cycle.map((number) => `./images/vendors/eltako/${name}_image_${number}.png`);
}
