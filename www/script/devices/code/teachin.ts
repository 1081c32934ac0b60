/** Adds a remote control without any keys yet. For a television the user may choose one with its keys in fixed places. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openOnce } from '../../ui/viewpage';
import { type CatalogItem, CODE_DEVICES } from '../catalogs/items';
import { FIRST_OUTPUT } from './lists';
import { TEMPLATES, templateOf } from './templates';

/** Categories of devices that have a few keys at most. */
const PLAIN = ['bell', 'light', 'siren', 'switch', 'garage', 'shading'];
/** Milliseconds until a screen without a choice goes on, so that it is seen to come and go. */
const PAUSE = 500;

export class MAddIrCodeDeviceView extends View {
  private readonly form = new MFormBuilder();
  private readonly subtype?: string;
  private isSaved = false;

  constructor(
    private readonly room: number,
    { subtype }: CatalogItem,
    private readonly gateway?: GatewayRecord,
  ) {
    super();
    // The category of all code devices says nothing of this one.
    if (subtype !== CODE_DEVICES) this.subtype = subtype;
  }

  render(container: HTMLElement): void {
    if (PLAIN.includes(this.subtype ?? '')) this.scope.after(PAUSE, () => this._save());
    else this.renderChoice(container);
  }

  private renderChoice(container: HTMLElement): void {
    const list = [
      { value: '', text: text('no_template') },
      ...TEMPLATES.map((value, index) => ({ value, text: join(text('tv_template'), ` ${index + 1}`) })),
    ];
    const preview = new MFormBuilder().addButton('preview-btn', text('preview'), '', () => this._onTemplatePreview());
    const place = preview.build();
    place.hidden = true;
    const callback = (template: string): void => {
      place.hidden = !template;
    };
    this.form
      .addInfo(text('choose_template_info'), undefined, true)
      .addSelect({ name: 'template', label: text('set_template'), list, value: '', callback })
      .addCustom(place)
      .addButton('next-btn', text('next'), 'blue', () => this._save())
      .appendTo(container);
  }
  private get template(): string {
    return this.form.getValue('template');
  }

  private _onTemplatePreview(): void {
    const view = templateOf(this.template);
    if (view) openOnce({ id: 'preview', view, title: text('preview'), icon: 'icons/code/ir.png' });
  }

  private _save(): void {
    if (!this.gateway || this.isSaved) return;
    this.isSaved = true;
    const { subtype, gateway } = this;
    const info = {
      sys: 'uxa',
      type: 'CODE',
      gateway: gateway.index,
      ...(subtype && { subtype }),
      address: FIRST_OUTPUT,
      _target: 'other',
      ...(!PLAIN.includes(subtype ?? '') && { _template: this.template }),
      ircodes: { name: 'name', sys: 'uxa', type: 'custom', codes: [] },
    };
    // Several remote controls share an output.
    const device = SystemData.addDevice({ name: MUI.text('remote_control'), room: this.room, info }, false, true);
    if (device) MEvents.trigger(MEvents.DEVICE_ADDED, device.index);
  }
}
