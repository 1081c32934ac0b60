/** Asks the maker's update service for newer firmware, and remembers which offers the user has put off. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { CC_VERSION_LENGTH } from '../../../modules/gateway/firmware';
import { CFG } from '../../core/config';
import { XC } from '../../core/host';
import { asText, optional } from '../../core/readers';
import type { GatewayRecord } from '../../core/records';
import { buildSettings } from '../../core/settings';
import { storage } from '../../core/storage';
import { request } from '../../core/web';
import { MUI } from '../../ui/mui';

/** One part of a firmware update: the gateway's own firmware, or that of its second chip. */
export interface FirmwareOffer {
  name: 'fw' | 'fwCC';
  text: string;
  version: string;
  link: string;
}

/** What the update service says of one hardware has either of two forms; nobody vouches for the types. */
interface VendorOffer {
  path: unknown;
  version?: unknown;
  cc_version?: unknown;
  cc_path?: unknown;
}
interface SimpleOffer {
  update?: unknown;
  version?: unknown;
  link?: unknown;
}
const textOf = (value: unknown): string => optional(asText)(value) ?? '';

/** Fails when the service can't be asked; anything that it says otherwise than in its two forms offers nothing. */
export async function findOffers(record: GatewayRecord, ccVersion?: string | null): Promise<FirmwareOffer[]> {
  const { version, hwv, firmware, mac } = record.info;
  const query = new URLSearchParams({
    vendor: CFG.defaults.vendorName,
    hwv: (version === 'EA' ? 'k2pfw_ea' : hwv) ?? '',
    swv: firmware ?? '',
    platform: XC.type,
    macAdr: mac ?? '',
  });
  const { status, text } = await request({ url: `${CFG.links.updateCheck}?&${query}` });
  if (status >= 400) throw new Error(`update service: ${status}`);
  return readOffers(text, firmware ?? '', ccVersion).filter(({ link }) => isTrusted(link));
}

function readOffers(text: string, firmware: string, ccVersion?: string | null): FirmwareOffer[] {
  const answer = parse(text);
  const first = Array.isArray(answer) ? (answer[0] as VendorOffer | undefined) : undefined;
  if (first?.path) return vendorOffers(first, firmware, ccVersion);
  const { update, version, link } = (answer ?? {}) as SimpleOffer;
  return /^(true|1)$/i.test(String(update)) ? [offer('fw', textOf(version), textOf(link))] : [];
}

function vendorOffers(found: VendorOffer, firmware: string, ccVersion?: string | null): FirmwareOffer[] {
  const offers: FirmwareOffer[] = [];
  const linkTo = (path: unknown): string => CFG.links.webservice + textOf(path).replace(/^\//, '');
  const isNewer = UXAGatewayAdmin.K2.compareFwVersions;
  const newCC = textOf(found.cc_version).slice(0, CC_VERSION_LENGTH);
  const newest = textOf(found.version);
  if (ccVersion && newCC && isNewer(ccVersion, newCC)) offers.push(offer('fwCC', newCC, linkTo(found.cc_path)));
  if (isNewer(firmware, newest)) offers.push(offer('fw', newest, linkTo(found.path)));
  return offers;
}

const offer = (name: FirmwareOffer['name'], version: string, link: string): FirmwareOffer => ({
  name,
  text: MUI.text(name === 'fw' ? 'firmware' : 'fwCC'),
  version,
  link,
});

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** What is flashed must come from the maker, and nobody on the way may change it. */
function isTrusted(link: string): boolean {
  const hosts = [...buildSettings.firmwareHosts, new URL(CFG.links.webservice).hostname];
  try {
    const { protocol, hostname } = new URL(link);
    return protocol === 'https:' && hosts.includes(hostname);
  } catch {
    return false;
  }
}

const DELAYED = 'delayedUpdates';
const TWO_DAYS = 2 * 24 * 60 * 60 * 1000;

const delays = (): Record<string, string> => storage.getJson(DELAYED) ?? {};
const macOf = ({ info }: GatewayRecord): string => String(info.mac ?? '');

/** Until when offers for a gateway are held back; the start of time brings them back. */
const delayUntil = (record: GatewayRecord, time: number): void =>
  storage.setJson(DELAYED, { ...delays(), [macOf(record)]: new Date(time).toString() });

export const delayOffers = (record: GatewayRecord): void => delayUntil(record, Date.now() + TWO_DAYS);
export const resetDelay = (record: GatewayRecord): void => delayUntil(record, 0);
export const isDelayed = (record: GatewayRecord): boolean =>
  new Date(delays()[macOf(record)] ?? 0).getTime() > Date.now();
