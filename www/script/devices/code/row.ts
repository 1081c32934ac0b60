/** The row of a learned remote control, with its first keys. */
import { type CodeEntry, codesOf } from '../../../modules/gateway/systems/code';
import { sendCode } from '../../services/small';
import { MUI } from '../../ui/mui';
import { type Look, StateRow } from '../kit/rows';
import { keyButton, keyIcon, keysThatFit } from './keys';

/** How many keys with a picture a line holds. */
const ROOM: Record<string, number> = { phone: 4, tablet: 6 };

export class MIrCodeListItem extends StateRow {
  protected readonly look: Look = {
    states: [],
    picture: ({ _target }) => keyIcon(_target === 'shading' ? 'shutter' : _target),
  };
  private keys!: HTMLElement;

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.keys = container;
    this.drawKeys();
  }
  private drawKeys(): void {
    const press = ({ code }: CodeEntry) => sendCode(this._device, code);
    this.keys.replaceChildren();
    for (const entry of keysThatFit(codesOf(this._device.info), ROOM[MUI.device] ?? 4)) {
      keyButton(entry)
        .setCallback(() => void press(entry))
        .render(this.keys);
    }
  }
  /** The first key brings the line of keys with it. */
  protected override _onEdit(): void {
    this.drawKeys();
    if (this.keys.hasChildNodes()) this._ui.item.append(this.keys);
    else this.keys.remove();
  }
}
