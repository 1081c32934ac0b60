/** All keys of a learned remote control: as a grid, or in the places that its template gives them. */
import { codesOf } from '../../../modules/gateway/systems/code';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { sendCode } from '../../services/small';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { keyButton, widthsOf } from './keys';
import { templateOf } from './templates';

export class MIrCodeDetailView extends View {
  constructor(private readonly device: DeviceRecord) {
    super();
  }

  render(root: HTMLElement): void {
    const codes = codesOf(this.device.info);
    // The widths are worked out for the whole list at once, since each depends on the keys before
    // it. Two picture keys and then a text key give 1, 1 and 3: the text no longer fits beside
    // them, so it starts a line and fills it.
    const widths = widthsOf(codes);
    const grid = el('div', { class: 'remote-grid' });
    for (const [index, entry] of codes.entries()) {
      const place = el('div', { class: `remote-width-${widths[index]}` });
      keyButton(entry)
        .setHeight(3)
        .setCallback(() => void sendCode(this.device, entry.code))
        .render(place);
      grid.append(place);
    }
    root.classList.add('device-detail');
    root.append(grid);
  }
}

export class MIrCodeTemplateDetailView extends View {
  constructor(private readonly device: DeviceRecord) {
    super();
  }

  render(root: HTMLElement): void {
    // With the device given, the template can draw keys without a code faintly. If no template has
    // this name, nothing is shown.
    const template = templateOf(this.device.info._template, this.device);
    root.classList.add('device-detail');
    if (template)
      this.show(
        template.setKeyCallback((key) => this._onKey(key)),
        root,
      );
  }
  private _onKey(key: string): void {
    // The codes are read at each press, so a key learned after drawing works too. A key without an
    // entry only brings the message.
    const entry = codesOf(this.device.info).find((candidate) => candidate.key === key);
    if (entry) void sendCode(this.device, entry.code);
    else MNoty.info(text('key_not_attached'));
  }
}
