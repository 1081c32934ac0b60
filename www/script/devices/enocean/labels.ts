/** What the QR codes on EnOcean products say. Each maker has a rule of its own, which goes by the parts' places. */
import { spread } from '../choice';

export interface EnOceanLabel {
  address?: string;
  /** The security key, which some devices need to be taught in. */
  key?: string;
  /** What the device is, where its product number tells. */
  subtype?: string;
  category?: string;
  target?: string;
  /** Eltako's product series. */
  br?: string;
}

/** Long ids hold the address at their end. */
const ADDRESS = /^(?:30S)?(?:[\dA-F]{4})?([\dA-F]{8})$/;
/** The security key on a label: 32 digits, or 8 on those of motors. */
const KEY = /^14Z(?:[\dA-F]{8}|[\dA-F]{32})$/;

/**
 * Parts are joined by "+" and begin with an identifier: "30S000005123456+1P004000000006+10Z1+14Z…". A code that was cut off
 * ends within its key, with which the device would never be understood.
 */
function partsOf(code: string, most: number): string[] | undefined {
  const parts = code.trim().toUpperCase().split('+');
  const isWhole = parts.every((part) => !part.startsWith('14Z') || KEY.test(part));
  return isWhole && parts.length >= 2 && parts.length <= most ? parts : undefined;
}
const addressIn = (part = ''): string | undefined => ADDRESS.exec(part)?.[1];
const keyIn = (part?: string): string | undefined => part?.slice('14Z'.length) || undefined;

// Opus

type Product = readonly [subtype: string, category: string, target?: string];

const OPUS = '004';
const OPUS_PRODUCTS = spread<Product>({
  '000000005 00000000F': ['opus_bridge_switch1k', 'switch'],
  '000000006': ['opus_bridge_switch2k', 'switch'],
  '000000004': ['opus_bridge_blind', 'shutter', 'shutter'],
  '000000003 00000001B 00000001E': ['opus_bridge_dimmer', 'light'],
  '010000009 01000000A': ['f6-02-01', 'button'],
  '010000029': ['afriso_water_eco', 'water'],
  '010000028': ['afriso_water_con', 'water'],
  '01000001E': ['d5-00-01', 'contact', 'window'],
  '010000025': ['f6-10-00', 'window', 'window'],
  '010000016': ['hoppe_door', 'door', 'door'],
  '01000002E': ['f6-05-02', 'smoke'],
  '000000008': ['opus_sms_std', 'motion'],
  '00000000B': ['opus_sms_aw', 'motion'],
  '000000009': ['opus_sms_multifnc', 'motion'],
});

/** A model chosen in the catalog takes its own code only. */
export function readOpusCode(code: string, chosen?: string): EnOceanLabel | undefined {
  const [device, product = '', , key] = partsOf(code, 4) ?? [];
  const [subtype, category, target] = OPUS_PRODUCTS.get(product.slice(5)) ?? [];
  const address = addressIn(device);
  if (!address || product.slice(2, 5) !== OPUS || !subtype || (chosen && subtype !== chosen)) return undefined;
  return { address, key: keyIn(key), subtype, category, target };
}

// Eltako

/** The product numbers' last three digits, of which all begin with "000"; and those of series 62. */
const ELTAKO_PRODUCTS: readonly [subtype: string, category: string, ids: string, ofSeries62: string][] = [
  [
    'eltako_tf_switch',
    'switch',
    '3E8 3EA 3E9 3EB 3FB 400 410 413 414 418 437',
    '435 42F 42E 430 460 46A 4B7 4B8 46D 500 3FD 404 405 462 46E 45F 46B 46C 483 484 461 4FF 45B 4BA 468 4F9',
  ],
  ['eltako_tf_blind', 'shading', '3EC 402 415 41C 436 3F2', '42C 42D 4F7 4F8 401 403 46F 470 4BE 4BF'],
  ['eltako_tf_dimmer', 'light', '3ED 3F5 3EE 3EF 3F4 3F6 3F7 416 417 3F0 3F1', '42B 42A 469 3F8 3F9 412 45D 45E'],
  ['eltako_tf_alarm', 'siren', '3FA 3F3 3FE 3FF', ''],
];

/** Codes have a short form as well: the product's number, "#" and the address. */
export function readEltakoCode(code: string): EnOceanLabel | undefined {
  const [id = '', short] = code.trim().toUpperCase().split('#');
  const [device, product = ''] = partsOf(code, Number.POSITIVE_INFINITY) ?? [];
  const address = addressIn(short ?? device);
  const number = short === undefined ? product.slice(-6) : id;
  for (const [subtype, category, ids, ofSeries62] of ELTAKO_PRODUCTS) {
    const has = (list: string): boolean => list.split(' ').some((digits) => `000${digits}` === number);
    const isOf62 = has(ofSeries62);
    if (address && (isOf62 || has(ids))) return { address, subtype, category, ...(isOf62 && { br: '62' }) };
  }
  return undefined;
}

// Others

export function readBeckerCode(code: string): EnOceanLabel | undefined {
  const [device, , , key] = partsOf(code, 5) ?? [];
  const address = addressIn(device);
  return address ? { address, key: keyIn(key) } : undefined;
}

export function readRehauCode(code: string): EnOceanLabel | undefined {
  const [device, product = '', key] = partsOf(code, 5) ?? [];
  const address = addressIn(device);
  return address && product.slice(6) === '00000000' ? { address, key: keyIn(key) } : undefined;
}

/** The key stands in the fourth part or, where that is a short one, in the fifth. */
export function readHoppeCode(code: string): EnOceanLabel | undefined {
  const [, , , fourth = '', fifth] = partsOf(code, 6) ?? [];
  const key = keyIn(fourth.length > 5 ? fourth : fifth);
  return key ? { key } : undefined;
}
