/** Teaches Elero drives in: a channel of the gateway is chosen first, then the drive is bound to it. */
import type { GatewayObject } from '../../core/gateway';
import { own } from '../../core/own';
import type { GatewayRecord } from '../../core/records';
import { destroy, View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { iconButton } from '../../ui/header';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { settle } from '../../ui/settle';
import type { CatalogItem } from '../catalogs/items';
import { offerHelp } from '../kit/lan/help';
import { isMhz } from '../settings/tables';
import { MEleroBindingView } from './binding';
import { type Channel, MEleroChannelSelectView } from './channels';
import { prepareRadio } from './ids';

/** What a category's drives are, unless the user says otherwise. */
const FIRST_KINDS: Record<string, string> = { shading: 'shutter', light: 'dimmer' };

export class MAddErDeviceView extends View {
  /** The catalog's category, which decides what kinds the user may choose from. */
  readonly category: string;
  kind: string;
  private readonly place = el('div');
  private readonly prevBtn = iconButton('icons/arrow/left.png', MUI.text('back'), () => this.selectChannel());
  private step?: View;

  /** `backArrow` belongs to the screen that this one is shown on. It hides while a step here has an arrow of its own. */
  constructor(
    readonly room: number,
    readonly item: CatalogItem,
    readonly gateway: GatewayRecord,
    private readonly backArrow?: HTMLElement | null,
  ) {
    super();
    this.category = item.subtype ?? item.category ?? '';
    const usual = own(FIRST_KINDS, this.category) ?? (this.category || 'shutter');
    this.kind = (isMhz({ sys: 'uxa', vendor: item.vendor }) && item.target) || usual;
  }

  get uxa(): GatewayObject | null {
    return MGateway.getUXA(this.gateway);
  }

  render(root: HTMLElement): void {
    this.prevBtn.hidden = true;
    if (this.backArrow) this.backArrow.after(this.prevBtn);
    else root.append(this.prevBtn);
    root.append(this.place);
    this.scope.onEnd(() => {
      this.prevBtn.remove();
      this.showOuterArrow(true);
    });
    void this.begin();
  }

  private async begin(): Promise<void> {
    const { uxa, gateway } = this;
    const failure = uxa ? await busy(null, () => prepareRadio(uxa, gateway)) : 't_error_getting_gw_info';
    if (this.scope.ended) return;
    if (!failure) return this.selectChannel();
    MNoty.warning(text(failure));
    if (failure === 'error_setting_EID') MPageHandler.back();
    else this.offerRetry(failure);
  }
  private offerRetry(failure: TextKey): void {
    const form = new MFormBuilder().addInfo(text(failure), undefined, true);
    form.addButton('retry-btn', text('retry'), 'blue', () => void this.begin());
    fill(this.place, form.build());
  }

  selectChannel(): void {
    this.showStep(new MEleroChannelSelectView(this), 'step1');
    this.showPrevBtn(false);
    this.showOuterArrow(true);
  }
  bind(channel: Channel): void {
    const { kind, item } = this;
    this.showStep(new MEleroBindingView(this, channel, kind, item.target, item.vendor), 'step2');
    this.showPrevBtn(true);
    this.showOuterArrow(false);
  }
  /** The step before ends first: it may have to stop the gateway's programming mode. */
  private showStep(step: View, helpPage: string): void {
    destroy(this.step);
    fill(this.place);
    settle(this.place);
    this.step = this.show(step, this.place);
    // There is help for shades alone.
    if (this.category === 'shading') offerHelp(step.scope, 'elerorollladen', helpPage);
  }

  showPrevBtn(isVisible: boolean): void {
    this.prevBtn.hidden = !isVisible;
  }
  private showOuterArrow(isVisible: boolean): void {
    this.backArrow?.classList.toggle('replaced', !isVisible);
  }
}
