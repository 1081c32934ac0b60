/** The HAUTAU hub: finding and adding it, setting it up, and importing the devices on its bus. */
import { type BusAddresses, discoverWithTimeout, getDeviceList, type HautauEntry } from '../../../modules/lan/hautau';
import type { GatewayRecord } from '../../core/records';
import { MSelectDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { categoryIcon } from '../catalogs/items';
import { AddHubScreen } from '../gateways/add-hub';
import { type HubKind, hubAddress, hubsOf } from '../gateways/hub';
import { type HubDevice, HubImportScreen } from '../gateways/hub-import';
import { HubScreen } from '../gateways/hub-screen';
import { answerTo } from '../kit/lan/home';
import { searched } from '../kit/lan/search';
import { modelOf, recordsOf } from './models';

const SEARCH_TIME = 7500;

const HAUTAU: HubKind = { type: 'hautau', vendor: 'Hautau', addressHint: 't_enter_hautau_ip' };

export class MHautauAddGatewayView extends AddHubScreen {
  protected readonly hub = HAUTAU;
  constructor() {
    super(MUI.text('hautau_gw'));
  }

  protected override renderForm(form: MFormBuilder): void {
    form
      .addInfo(text('t_search_hautau'), undefined, true)
      .addButton('search-btn', text('search'), '', () => void this.search());
    super.renderForm(form);
  }
  private async search(): Promise<void> {
    const found = await searched(discoverWithTimeout, SEARCH_TIME);
    if (this.scope.ended || found === undefined) return;
    const known = new Set(hubsOf(HAUTAU.type).map(({ info }) => hubAddress(info)));
    const fresh = found?.filter(({ ip }) => !known.has(ip)) ?? [];
    if (!fresh.length) return MNoty.about(this).warning(text('t_gatewayNotFound'));
    MNoty.succeeded(this);
    const dialog = new MSelectDlg(fresh.map(({ ip }) => ({ text: ip, value: ip })))
      .setTitle(text('select_gateway'))
      .setCallback((ip) => void this.form.setValue('ip', ip))
      .show();
    this.scope.onEnd(() => dialog.hide());
  }
}

export class MHautauGatewayDetailView extends HubScreen {
  protected readonly hub = HAUTAU;
}

const LAST = 255;
/** Where devices are on the bus unless somebody has moved them. */
const USUAL = [0, 1, 2, 14, ...Array.from({ length: 15 }, (_, index) => 20 + index), 103];

export class MHautauAddDeviceView extends HubImportScreen {
  protected readonly hub = HAUTAU;
  protected readonly missing = 'no_hautau_gw_added';
  protected override readonly instruction = 'connect_devices_to_hautau';
  protected override readonly unreachable = 'error_ip_device_not_reachable';
  protected override readonly empty = 'devices_not_found';
  protected override readonly waiting = 'searching_may_take_some_time';
  private readonly range = new MFormBuilder();

  override render(root: HTMLElement): void {
    super.render(root);
    if (!this.hubs.length) MNoty.warning(text(this.missing));
  }

  protected override extendForm(form: MFormBuilder): void {
    const place = el('div', { hidden: true });
    const ends = { type: 'number', min: 0, max: LAST };
    this.range
      .addInputText({ name: 'adrStart', label: text('adr_range_start'), value: 0, ...ends })
      .addInputText({ name: 'adrEnd', label: text('adr_range_end'), value: 30, ...ends })
      .appendTo(place);
    form
      .addSelect({
        name: 'adr-select',
        label: text('adr_range'),
        value: 'standard',
        list: [
          { text: text('adr_range_standard'), value: 'standard' },
          { text: text('custom'), value: 'custom' },
        ],
        callback: (chosen) => {
          place.hidden = chosen !== 'custom';
        },
      })
      .addCustom(place);
  }

  /** The notice says it all. */
  protected override tellNone(): void {}

  private get addresses(): BusAddresses {
    if (this.form.getValue('adr-select') !== 'custom') return { custom: USUAL };
    const end = (name: string, otherwise: number): number => {
      const number = Number.parseInt(this.range.getValue(name), 10);
      return Number.isNaN(number) ? otherwise : number;
    };
    return { start: end('adrStart', 0), end: end('adrEnd', LAST) };
  }
  protected override isReady(): boolean {
    const errors = rangeErrors(this.addresses);
    if (errors.length) MNoty.within(this).warnings(errors);
    return !errors.length;
  }

  protected async read({ info }: GatewayRecord): Promise<HubDevice[]> {
    const { addresses } = this;
    const entries = await answerTo<HautauEntry[]>((done) => getDeviceList({ ip: hubAddress(info) }, addresses, done));
    return entries.map((entry) => {
      const { info, extra } = recordsOf(entry);
      const { name = 'device', icon } = modelOf(entry) ?? {};
      return {
        name: `${this.item.text} ${MUI.text(name)} - ${entry.address}`,
        icon: icon && categoryIcon(icon),
        info: { ...info, address: entry.address } as HubDevice['info'],
        extra,
      };
    });
  }
}

function rangeErrors(range: BusAddresses): Markup[] {
  if ('custom' in range) return [];
  const isOutside = [range.start, range.end].some((end) => end < 0 || end > LAST);
  return [
    ...(isOutside ? [text('adr_range_out')] : []),
    ...(range.start > range.end ? [text('adr_range_start_bigger_end')] : []),
  ];
}
