/** Newer firmware for one gateway: what there is, and the way to it. */
import type { GatewayRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import { type FirmwareOffer, MFirmwareHandler } from '../../services/firmware';
import { ask } from '../../services/gateway';
import { MStartUpHandler } from '../../services/startup';
import { el } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MButtonView } from '../../ui/widgets';
import { gatewayOf } from './screen';

export const offerLines = (offers: FirmwareOffer[]): HTMLElement[] =>
  offers.map((offer) => el('p', null, offer.text, ': ', offer.version));

/** A locked gateway can't be updated; one that doesn't answer may just be in need of it. */
export async function isUpdatable(record: GatewayRecord): Promise<boolean> {
  const [error, { locked }] = await ask(gatewayOf(record), '/info');
  if (error) MNoty.warning(text('errorgettingsysteminfo'));
  else if (locked) MNoty.warning(text('t_info_unlock_gateway'));
  return !locked;
}

export const updateConfirmed = ({ name }: GatewayRecord): Promise<boolean> =>
  confirmed(text('updateFirmwareAlert'), text('update_now'), text('cancel'), { title: name });

/** Lasts until the user has closed the dialog that tells how far the update is. */
export async function runFirmwareUpdate(offers: FirmwareOffer[], record: GatewayRecord): Promise<void> {
  await new Promise<void>((resolve) => MFirmwareHandler.runUpdate(offers, record, resolve));
  MStartUpHandler.resetDelayUpdate(record);
}

/** The same gateway as one to which every published firmware is newer, since its own is damaged. */
export const withoutFirmware = (record: GatewayRecord): GatewayRecord => ({
  ...record,
  info: { ...record.info, firmware: '0.0.0' },
});

/** What the screen of a gateway says above everything else. */
export function offerBox(offers: FirmwareOffer[], update: () => void): HTMLElement {
  const box = el('section', { class: 'firmware-offer' });
  box.append(el('h2', { class: 'caps' }, join(text('update_available'), ':')), ...offerLines(offers));
  new MButtonView().setId('update-now').setText(text('update_now')).setType('blue').setCallback(update).render(box);
  return box;
}
