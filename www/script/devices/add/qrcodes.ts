/** Manufacturers whose devices are taught in by the QR code on them. */
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { CatalogItem } from '../catalogs/items';

const hardwareOf = ({ info }: GatewayRecord): string => String(info.hwv ?? '').toUpperCase();

/**
 * Hardware that matches no configured model counts as having no EnOcean.
 */
const hasEnOcean = (gateway: GatewayRecord): boolean =>
  Object.values(CFG.gateways).some((model) => model.version === hardwareOf(gateway) && model.hasEnOcean);

/**
 * Rules by item type; a type without one suits every gateway. On a K2Plus, opus is left out even
 * if the hardware has EnOcean.
 */
const suits: Record<string, (gateway: GatewayRecord, vendor: string) => boolean> = {
  enocean: (gateway, vendor) => hasEnOcean(gateway) && !(vendor === 'opus' && MGateway.isK2Plus(gateway)),
  hmip: (gateway) => !MGateway.isK2(gateway),
};

/**
 * Inactive entries are dropped before any rule is asked. The vendor's name doubles as the row's
 * text, and the type becomes the value.
 */
export const qrCodeItems = (gateway: GatewayRecord): CatalogItem[] =>
  CFG.learnQrCode
    .filter(({ vendor, type, active }) => active && (suits[type]?.(gateway, vendor) ?? true))
    .map(({ vendor, type }) => ({
      text: vendor,
      vendor,
      manufacturer: vendor,
      value: type,
      target: null,
      qr: true,
    }));
