/** Leads through the move from a ZireRidi to a gateway: five pages, each in the place of the one before. */
import { CODES, UXAGatewayAdmin } from '../../../../modules/gateway';
import { SystemData } from '../../../../modules/systemdata';
import { devicesMeant } from '../../../../modules/systemdata/identity';
import { Importer, type Moved, type ZireRidiDevice } from '../../../../modules/zireridi';
import { MValidator } from '../../../core/validator';
import { View } from '../../../core/view';
import { uxaGateways } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MInputDlg } from '../../../ui/dialogs';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { openOutside } from '../../../ui/outside';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { settle } from '../../../ui/settle';
import { confirmed } from '../../confirm';

/**
 * A location with this text counts as none, like an empty one; its device goes to the room for
 * roomless devices.
 */
const NOWHERE = 'undefined';

/** Whether the gateway takes this password, or none. True also when it doesn't answer: the move itself will tell. */
const lets = (ip: string, password?: string): Promise<boolean> =>
  new Promise((resolve) => {
    const { K2 } = UXAGatewayAdmin;
    // The password is sent as a hash, and null stands for none. Only the error code for a wrong
    // password gives false; success and any other error give true.
    K2.getGatewayInfos(ip, password ? K2.hash(password) : null, (reply) =>
      resolve(reply?.error?.code !== CODES.password),
    );
  });

/** The wizard stays where it is, for another try. */
function tellLeft(devices: readonly ZireRidiDevice[]): void {
  // A device without a name is told by its address.
  const names = devices.map(({ name, address }) => name || address).join(', ');
  MNoty.warning(join(text('zireridi_import_error'), '. ', text('t_error_import_pct14_devices', names)), false);
}

/**
 * The pages pass their results on through the fields: page 2 sets the address of the ZireRidi,
 * page 4 that of the gateway and, where one is needed, the password. The import on page 5 reads
 * all three, so no page may be skipped.
 */
export class MZireRidiImport extends View {
  private root!: HTMLElement;
  private zireRidi = '';
  /**
   * The gateway's IP, not its index; empty as long as none is chosen.
   */
  private gateway = '';
  /**
   * Kept as it was typed, since the importer is given it in that form; undefined for a gateway
   * that asks for none.
   */
  private password?: string;

  render(root: HTMLElement): void {
    this.root = root;
    this.renderPage1();
  }

  /**
   * Builds a fresh form and puts it in place of everything in the root, so input of the page
   * before survives only in the fields. The picture comes first, then the instruction, then what
   * `build` adds.
   */
  private page(instruction: TextKey, build?: (form: MFormBuilder) => void, picture?: HTMLElement): MFormBuilder {
    const form = new MFormBuilder();
    if (picture) form.addCustomElement(picture);
    form.addInfo(text(instruction), undefined, true);
    build?.(form);
    this.root.replaceChildren(form.build());
    settle(this.root);
    return form;
  }

  renderPage1(): void {
    const picture = el('img', { class: 'device-picture', src: MUI.icon('settings/zireridi_migration2.png'), alt: '' });
    const next = (form: MFormBuilder): void =>
      void form.addButton('next-btn', text('next'), 'blue', () => this.renderPage2());
    this.page('zireridi_migration_wizade_page_1', next, picture);
  }

  renderPage2(): void {
    // Uses `form` before the next statement has set it. That works because it runs on a tap or on
    // Enter, when the page is already built; a call while building would throw.
    const next = (): void => this.onNextPage2(form);
    const form = this.page('zireridi_migration_wizade_page_2', (page) => {
      page.addInputText({ name: 'ip', label: 'ZireRidi IP', value: this.zireRidi, enterCb: next });
      page.addButton('next-btn', text('next'), 'blue', next);
    });
  }
  private onNextPage2(form: MFormBuilder): void {
    const typed = form.getValue('ip').trim();
    if (!this._validateIp(typed)) return;
    this.zireRidi = typed;
    this.renderPage3();
  }
  /**
   * An empty text is told as a missing IP, anything else that fails as an invalid one. Page 4
   * passes undefined when it has no gateway, and so gets the second message.
   */
  _validateIp(typed?: string): boolean {
    const isRight = MValidator.validateIP(typed ?? '');
    if (!isRight)
      MNoty.within(this).warning(text(typed === '' ? 'validation_error_ip_required' : 'validation_error_ip_invalid'));
    return isRight;
  }

  renderPage3(): void {
    this.page('zireridi_migration_wizade_page_3', (form) => {
      form.addLink({ value: text('open_webbrowser'), center: true, callback: () => this._openWebbrowser() });
      form.addButton('next-btn', text('next'), 'blue', () => this.renderPage4());
    });
  }
  _openWebbrowser(): void {
    openOutside(`http://${this.zireRidi}`);
  }

  renderPage4(): void {
    const gateways = uxaGateways();
    // `another` is set only from two gateways on. Then the user has to choose; a single gateway is
    // taken at once, and with none the IP stays empty.
    const [only, another] = gateways;
    const ipOf = (index: unknown): string => gateways.find((gateway) => gateway.index === index)?.info.ip ?? '';
    this.gateway = another ? '' : (only?.info.ip ?? '');
    this.page('zireridi_migration_wizade_page_4', (form) => {
      if (another) {
        const list = gateways.map(({ index, name }) => ({ value: index, text: name }));
        form.addSelect({
          name: 'gateway',
          label: text('gateway'),
          list: [{ value: '', text: text('please_choose') }, ...list],
          value: '',
          callback: (index: unknown) => {
            // The disabled field only shows the choice, while the next step reads this.gateway, so
            // both have to be set. The entry "please choose" matches no gateway and empties them
            // again.
            this.gateway = ipOf(index);
            form.setValue('gateway-ip', this.gateway);
          },
        });
      }
      const label = join(text('gateway'), ' IP');
      form.addInputText({ name: 'gateway-ip', label, value: this.gateway, disabled: true });
      form.addButton('next-btn', text('next'), 'blue', () => void this.onNextPage4());
    });
  }
  private async onNextPage4(): Promise<void> {
    if (!this._validateIp(this.gateway || undefined)) return;
    // Dropped before the gateway is asked, so that the import gets a password only if the dialog
    // has set one for this gateway.
    this.password = undefined;
    const isOpen = await busy(null, () => lets(this.gateway));
    // The view may have been left during the wait; then neither a page nor a dialog may appear.
    if (this.scope.ended) return;
    if (isOpen) this.renderPage5();
    else this._requestGatewayPw();
  }
  /** The dialog stays until the gateway takes the password. */
  _requestGatewayPw(): void {
    const dialog = new MInputDlg()
      .setLabel(text('gatewayPwProtected2'))
      .isPassword()
      .setCallback(async (password) => {
        // An empty input is refused here, because lets would send it as null, which asks whether
        // the gateway opens without a password.
        const isRight = !!password && (await lets(this.gateway, password));
        if (this.scope.ended) return;
        if (!isRight) return MNoty.warning(text('gatewayPwProtected2'));
        dialog.hide();
        this.password = password;
        this.renderPage5();
      })
      .show();
    // Leaving the wizard takes the open question with it.
    this.scope.onEnd(() => dialog.hide());
  }

  renderPage5(): void {
    this.page('zireridi_migration_wizade_page_5', (form) => {
      form.addButton('start-btn', text('start'), 'blue', () => void this._onImport());
    });
  }
  async _onImport(): Promise<void> {
    if (!(await confirmed(text('confirm_import_zireridi')))) return;
    const importer = new Importer(this.zireRidi);
    // The gateway takes over the base address of the ZireRidi, so that the devices go on obeying
    // without being taught in again.
    importer.options.setBaseAddress = true;
    const moved = await busy(
      null,
      () =>
        new Promise<Moved | null>((resolve) =>
          importer.importTo(this.gateway, this.password, (error, devices = [], left = []) =>
            resolve(error ? null : { devices, left }),
          ),
        ),
    );
    if (!moved) return MNoty.warning(text('zireridi_import_error'));
    // Recorded before the rest is reported, so what was moved stays in the configuration even if
    // the user never tries again.
    this._addDevicesToConfig(moved.devices);
    if (moved.left.length) return tellLeft(moved.left);
    MNoty.success(text('zireridi_import_success', moved.devices.length));
    // If the view has ended, going back would close a page that isn't the wizard's.
    if (!this.scope.ended) MPageHandler.back();
  }

  _addDevicesToConfig(devices: readonly ZireRidiDevice[]): void {
    // The records need the gateway's index, which is found by its IP; 1 serves where no gateway
    // has that IP.
    const gateway = uxaGateways().find(({ info }) => info.ip === this.gateway)?.index ?? 1;
    // After a second try the devices of the first one are in the list again.
    const added = devices.filter(({ address: adr }) => !devicesMeant({ adr }, [{ index: gateway }]).length);
    for (const { name, location, vendor = 'eltako', ...device } of added) {
      const place = !location || location === NOWHERE ? text('roomless_devices').toString() : location;
      // The first room of that name is used, and one is added only where there is none.
      const room =
        SystemData.getRooms((known) => known.name === place)[0] ?? SystemData.addRoom({ name: place, type: 'other' });
      const { op = '', type = '', data = '', address = '', virtual = '', senderID = '', sid = '' } = device;
      const { deviceProtocol = '' } = device;
      // Lists the fields one by one, so a new field of the ZireRidi's devices reaches the record
      // only if it is added here. The cast below keeps the type check from noticing a missing one.
      const info = { sys: 'uxa', op, type, data, address, virtual, senderID, deviceProtocol, sid, vendor, gateway };
      SystemData.addDevice(
        { name: name || text('device').toString(), room: room.index, info: info as never },
        true,
        true,
      );
    }
  }
}
