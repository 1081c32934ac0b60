/** Offers newer firmware for all gateways that the start's checks have found behind. */
import { MDemoHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { type AvailableUpdate, MStartUpHandler } from '../../services/startup';
import { Dialog } from '../../ui/dialogs/dialog';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MOverlay } from '../../ui/overlay';
import { picture } from '../../ui/widgets';
import { isUpdatable, offerLines, runFirmwareUpdate, updateConfirmed } from './firmware';

export class MUxaUpdateDialog extends Dialog {
  private isAsking = false;

  protected build(dialog: HTMLElement): void {
    dialog.classList.add('firmware-updates');
    const rows = MStartUpHandler.getAvailableUpdates().map((update) => this.rowFor(update));
    dialog.append(
      el('h2', { class: 'dialog-title caps' }, text('update_available')),
      el('ul', { class: 'dialog-body' }, ...rows),
    );
  }

  private rowFor(update: AvailableUpdate): HTMLElement {
    const { info: offers, gateway } = update;
    const name = el('strong', null, `${gateway.name} (${gateway.info.ip ?? ''})`);
    const row = el('li', null, picture('settings/gateway.png'), el('div', null, name, ...offerLines(offers)));
    const buttons = el('div', { class: 'firmware-buttons' });
    this.button(text('update_later'), () => this.postpone(gateway, row)).render(buttons);
    this.button(text('update_now'), () => void this.start(update), 'blue').render(buttons);
    row.append(buttons);
    return row;
  }

  private postpone(gateway: GatewayRecord, row: HTMLElement): void {
    MStartUpHandler.delayUpdate(gateway);
    forget(gateway);
    row.remove();
    if (!MStartUpHandler.getAvailableUpdates().length) this.hide();
  }

  /** When the user doesn't confirm, the dialog opens again. */
  private async start({ info: offers, gateway }: AvailableUpdate): Promise<void> {
    if (this.isAsking) return;
    this.isAsking = true;
    const goesOn = await isUpdatable(gateway);
    this.isAsking = false;
    if (!goesOn || !this.isOpen) return;
    this.hide();
    isUpdating = true;
    const isConfirmed = await updateConfirmed(gateway);
    if (isConfirmed) await runFirmwareUpdate(offers, gateway);
    isUpdating = false;
    if (isConfirmed) MStartUpHandler.update();
    else offerUpdates();
  }
}

/** One dialog for all gateways. While one of them is updated, the others wait. */
let shown: MUxaUpdateDialog | null = null;
let isUpdating = false;

function forget({ index }: GatewayRecord): void {
  const updates = MStartUpHandler.getAvailableUpdates();
  // The list is the start-up service's own.
  for (let place = updates.length - 1; place >= 0; place--) {
    if (updates[place]!.gateway.index === index) updates.splice(place, 1);
  }
}

/** The offer can wait until the user has dealt with what is on the screen. */
const IN_A_MOMENT = 2_000;
let waiting: ReturnType<typeof setTimeout> | undefined;

export function offerUpdates(): void {
  clearTimeout(waiting);
  if (isUpdating || MDemoHandler.isDemo() || !MStartUpHandler.getAvailableUpdates().length) return;
  if (!shown?.isOpen && MOverlay.top()) {
    waiting = setTimeout(offerUpdates, IN_A_MOMENT);
    return;
  }
  shown?._detach();
  shown = new MUxaUpdateDialog().show();
}
