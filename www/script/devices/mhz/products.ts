/**
 * Teaches an MHZ product in. The user knows its remote control; each look belongs to a radio family, whose own screen
 * then goes on in this place. An awning may have a light, which is a second device.
 */
import type { ModulesInfo } from '../../../modules/cloudservice';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import { destroy, View } from '../../core/view';
import { MCloudConnection, MCloudHandler } from '../../services/cloud';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg } from '../../ui/dialogs';
import { type Child, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { settle } from '../../ui/settle';
import type { CatalogItem } from '../catalogs/items';
import { confirmed } from '../confirm';
import { type Family, familiesOf, hears433, picturesOf } from './remotes';

/** Where a family's own screen takes over. */
const SCREENS: Record<Exclude<Family, 'rt'>, string> = {
  dy: 'MAddMhzMhzDeviceView',
  bk: 'MAddBkDeviceView',
  er: 'MAddErDeviceView',
};
/** When the cloud takes longer than this to answer, the app goes on as if there were no connection to it. */
const LONGEST_CHECK = 5000;

/** Devices with an iO radio come in through the account's connection to their maker's cloud. */
async function hasIoConnection(): Promise<boolean> {
  const modules = await promised<ModulesInfo>((done) => new MCloudHandler().getModulesInfo(done)).catch(() => null);
  if (!modules) return false;
  const connections = await new Promise<unknown[] | null>((resolve) =>
    new MCloudConnection('somfy', modules.somfy?.domain).executeRequest('info', null, resolve),
  );
  return !!connections?.length;
}

const acknowledged = (body: Child): Promise<void> =>
  new Promise((resolve) => {
    new MConfirmDlg({ body, noCancel: true, callback: () => resolve() }).show();
  });

export class MAddMhzDeviceView extends View {
  private root!: HTMLElement;
  private inner?: View;
  private io!: Promise<boolean>;

  constructor(
    private readonly room: number,
    private readonly item: CatalogItem,
    private readonly gateway: GatewayRecord,
    /** On the screen around this one. Elero's steps put an arrow of their own in its place. */
    private readonly backArrow?: HTMLElement | null,
  ) {
    super();
  }
  /** After a success the family's screen only ends. When the user leaves, it is told, and may have to clean up. */
  override onDestroy(): void {
    destroy(this.inner);
  }

  render(root: HTMLElement): void {
    this.root = root;
    const late = new Promise<boolean>((resolve) => {
      const giveUp = (): void => resolve(false);
      this.scope.after(LONGEST_CHECK, giveUp);
      this.scope.onEnd(giveUp);
    });
    this.io = Promise.race([hasIoConnection(), late]);
    const form = new MFormBuilder().addInfo(text('choose_remote'), undefined, true);
    for (const family of familiesOf(this.item, this.gateway)) {
      form
        .addCustom(picturesOf(family))
        .addButton(`search-btn-${family}`, text('next'), 'blue', () => void this.choose(family));
    }
    this.draw(form);
  }
  private draw(form: MFormBuilder): void {
    fill(this.root, form.build());
    settle(this.root);
  }

  private async choose(family: Family): Promise<void> {
    if (family === 'rt') return this.chooseRadio();
    const { subtype = 'shading' } = this.item;
    if (family === 'er') await this.open(SCREENS.er, { ...this.item, subtype }, this.backArrow);
    else await this.open(SCREENS[family], this.item);
  }

  /** RTS and iO remote controls look alike. iO devices are reached through the cloud alone. */
  private async chooseRadio(): Promise<void> {
    const hasIo = await busy(null, () => this.io);
    if (this.scope.ended) return;
    const io: TextKey | null = hasIo ? 'learn_io_conn' : null;
    const [ok, cancel]: TextKey[] = hears433(this.gateway) ? ['learn_rts', io ?? 'cancel'] : [io ?? 'ok', 'cancel'];
    const body = hasIo ? text('t_add_rt_io_device') : text('t_rt_io_hint', CFG.links.cloudGuide);
    const answer = (await confirmed(body, text(ok!), text(cancel!))) ? ok : cancel;
    if (this.scope.ended) return;
    if (answer === 'learn_io_conn') await this.open('MCloudserviceAddDeviceView', 'somfy');
    else if (answer === 'learn_rts') await this.teachRts();
  }
  private async teachRts(): Promise<void> {
    if (this.item.target !== 'awning') return this.open('MAddRtDeviceView', this.item);
    const teach = (next: typeof this.teachLight | null) => this.open('MAddMHZRtDeviceView', this.item, next);
    const form = new MFormBuilder()
      .addInfo(text('t_info_awning_light'), undefined, true)
      .addButton('lighting-yes', text('yes'), 'blue', async () => {
        await acknowledged(text('t_learn_mhz_awning_light', text('awning')));
        if (!this.scope.ended) await teach(this.teachLight);
      })
      .addButton('lighting-no', text('no'), '', () => void teach(null));
    this.draw(form);
  }

  /** Follows the awning's settings, in their place. */
  private readonly teachLight = async (_settings: HTMLElement, show: (view: View) => void): Promise<void> => {
    const light: CatalogItem = {
      text: MUI.text('light'),
      vendor: 'mhz',
      value: 'mhz',
      category: 'light',
      target: 'light',
    };
    await acknowledged(text('t_learn_mhz_awning_light', text('lighting')));
    const LearnView = await views.load('MAddMHZRtDeviceView');
    if (!LearnView) return;
    show(new LearnView(this.room, light, this.gateway));
    // The awning is stored; its light may wait for another day.
    MPageHandler.showBackBtnHeader();
  };

  private async open(name: string, choice: CatalogItem | string, ...more: unknown[]): Promise<void> {
    const LearnView = await views.load(name);
    if (!LearnView || this.scope.ended || this.inner) return;
    const inner = new LearnView(this.room, choice, ...(typeof choice === 'string' ? [] : [this.gateway]), ...more);
    this.inner = inner;
    this.scope.onEnd(() => inner.scope.end());
    this.root.replaceChildren();
    settle(this.root);
    inner.render(this.root);
  }
}
