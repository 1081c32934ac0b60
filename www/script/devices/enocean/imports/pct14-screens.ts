/** Brings the device list of the PCT14 software from the cloud into the app, and back. */
import { promised } from '../../../core/async';
import { CFG } from '../../../core/config';
import type { GatewayError, Reply } from '../../../core/gateway';
import { XC } from '../../../core/host';
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { MWebserviceHandler } from '../../../services/account';
import { ask, MGateway, uxaGateways } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import { MListView } from '../../../ui/widgets';
import { chosenGateway } from '../../add/gateway';
import { confirmed } from '../../confirm';
import { GATEWAY_FULL } from '../../kit/learn';
import { MEltakoPCT14Handler, type Mode, storedList } from './pct14';
import type { PCT14Summary } from './pct14-device';
import { HEATERS } from './pct14-kinds';

const FOLDER = 'pct14/0/';
const ICON = 'settings/zireridi_migration.png';

/**
 * Import and export share this folder and differ by file name: config_in.xml is read,
 * config_out.xml is written.
 */
function files(): MWebserviceHandler {
  const service = new MWebserviceHandler();
  service._setCustomUrl(CFG.links.getCCS);
  service._setFilePath(FOLDER);
  return service;
}

export class MPCT14ImportExportView extends View {
  private readonly form = new MFormBuilder();

  render(root: HTMLElement): void {
    this.form
      .addInfo(text('t_info_pct14_import_export', CFG.links.pct14), undefined, true)
      .addButton('import-btn', text('device_import'), 'blue', () => void this._onImport())
      .addButton('export-btn', text('device_export'), '', () => void this._onExport())
      .appendTo(root);
  }

  /**
   * Fetches the list, lets the user choose a gateway, checks that gateway and only then opens the
   * selection. The user may leave the screen during any of these waits, so the scope is looked at
   * after each one before anything more is shown.
   */
  async _onImport(): Promise<void> {
    const list = await busy(null, () => this._getXMLFile());
    if (this.scope.ended) return;
    if (!list) return MNoty.warning(text('request_error'));
    if (!list.includes('<?xml')) return;
    const gateway = await this.chooseGateway();
    // The order matters: without a gateway there is nothing to ask, and a screen that was left
    // must not start another request. _checkGatewayState has shown its own message when it returns
    // false.
    if (!gateway || this.scope.ended || !(await this._checkGatewayState(gateway)) || this.scope.ended) return;
    const view = new MEltakoImportDevicesView(list, gateway);
    // The constructor has already parsed the list, so an unreadable one is turned down before a
    // page opens for it.
    if (view.isReadable) openOnce({ id: 'import-selection', view, icon: ICON, title: text('device_import') });
    else MNoty.warning(text('request_error'));
  }
  /** Empty when there is none. */
  _getXMLFile(): Promise<string> {
    // Failure and success both resolve, so the caller tests for an empty text instead of catching
    // an error. A missing list becomes empty too.
    return new Promise((resolve) =>
      files().getFile(
        'config_in.xml',
        () => resolve(''),
        (_error: unknown, list: string) => resolve(list ?? ''),
      ),
    );
  }
  /** A tap beside the choice leaves the screen. */
  private async chooseGateway(): Promise<GatewayRecord | null> {
    if (!uxaGateways().length) {
      this._showError('t_error_getting_gw_info');
      return null;
    }
    const gateway = await chosenGateway(this.scope, () => !this.scope.ended);
    // Going back is only right while this screen is still the current one; after it has ended, the
    // same call would leave whatever page the user has moved on to.
    if (!gateway && !this.scope.ended) MPageHandler.back();
    return gateway;
  }
  async _checkGatewayState(record: GatewayRecord): Promise<boolean> {
    const gateway = MGateway.getUXA(record)!;
    const [error, { locked }] = await busy(null, () => ask(gateway, '/info'));
    if (error) this._showError('t_error_getting_gw_info');
    else if (locked === true) this._showError('t_info_gateway_locked');
    // Only an explicit true counts as locked, so a gateway whose reply lacks the field may be
    // used.
    return !error && locked !== true;
  }
  _showError(key: TextKey): void {
    // Callers get here after a wait, when the form may already be gone.
    if (!this.scope.ended) this.form.addInfo(text(key), undefined, true);
  }

  /**
   * Sends the list that the last import stored on this phone. Nothing is read from the cloud or
   * from the gateway for it, so without an earlier import there is nothing to export.
   */
  async _onExport(): Promise<void> {
    const list = storedList();
    if (!list) return MNoty.warning(text('t_error_no_xml'));
    const isSaved = await busy(
      null,
      () =>
        new Promise<boolean>((resolve) =>
          files().setFile(
            'config_out.xml',
            list,
            () => resolve(false),
            () => resolve(true),
          ),
        ),
    );
    if (isSaved) MNoty.success(text('t_success_export_xml', CFG.links.pct14));
    else MNoty.warning(text('t_error_export_xml'));
  }
}

/** On some phones the bytes of a name come as characters of their own. */
function readable(name: string): string {
  if (XC.type !== 'iOS') return name;
  // Takes each character for one byte. "KÃ¼che" has the codes 195 and 188 in the middle, which
  // together are the UTF-8 bytes of "ü", and so becomes "Küche".
  const codes = Array.from(name, (character) => character.codePointAt(0) ?? 0);
  // A code above 255 can't be a byte, so the name has been decoded properly before.
  if (codes.some((code) => code > 255)) return name;
  try {
    // Being fatal, the decoder throws on bytes that are not UTF-8. A correct "Küche" has a lone
    // 252, fails here and is returned as it came.
    return new TextDecoder('utf-8', { fatal: true }).decode(new Uint8Array(codes));
  } catch {
    return name;
  }
}

export class MEltakoImportDevicesView extends View {
  private readonly handler = new MEltakoPCT14Handler();
  private readonly list = new MListView<{ text: string; data: PCT14Summary }>();
  /** False for a text that is no device list. */
  readonly isReadable: boolean;
  private isRunning = false;

  constructor(list: string, gateway: GatewayRecord) {
    super();
    this.handler._setGateway(gateway);
    this.isReadable = this.handler.importPCT14Data(list);
  }

  render(root: HTMLElement): void {
    // Only the shown text is made readable; the data keep the name as the list has it.
    const devices = this.handler.getDevices().map((data) => ({ text: readable(data.defaultName), data }));
    new MFormBuilder()
      .addView(this.list.setMultipleSelection(true).setAllPreselected(true).setList(devices))
      .addButton('import-btn', text('import'), 'blue', () => {
        void this._importDevices(this.list.getValues().map(({ data }) => data));
      })
      .appendTo(root);
  }

  async _importDevices(devices: readonly PCT14Summary[]): Promise<void> {
    // A second tap during an import is ignored, as two runs would write into the same handler's
    // list.
    if (this.isRunning) return;
    if (!devices.length) return MNoty.within(this).warning(text('select_device'));
    this.isRunning = true;
    await busy(null, () => this.run(devices));
    this.isRunning = false;
  }
  /**
   * Asks about the operation mode for heating actuators only. A refusal gives undefined, the same
   * as for every other kind.
   */
  private async modeOf({ data, defaultName }: PCT14Summary): Promise<Mode> {
    const isAsked = HEATERS.includes(data);
    return isAsked && (await confirmed(text('t_teachin_eo_operation_mode', readable(defaultName))))
      ? 'operation_mode'
      : undefined;
  }

  /**
   * Teaches the devices in one after another, since each may need an answer from the user first.
   * Failures are collected by name and told together at the end.
   */
  private async run(devices: readonly PCT14Summary[]): Promise<void> {
    const { handler } = this;
    const failed = new Set<string>();
    let isFull = false;
    for (const device of devices) {
      const mode = await this.modeOf(device);
      // An odd reply may end it on the way, which is a failure of this device alone.
      const code = await promised<Reply | undefined>((done) => handler._addToGateway(device, mode, done)).then(
        (reply) => (reply && !reply.address ? '' : null),
        (error: Partial<GatewayError>) => error.code ?? '',
      );
      isFull = code === GATEWAY_FULL;
      // A full gateway has no room for the remaining devices either, so they are not tried.
      if (isFull) break;
      if (code !== null) failed.add(device.defaultName);
    }
    // Saved even when the loop broke off, so that the stored list has the senders of those devices
    // that did get in.
    handler.saveXMLData();
    // These were not written into the list because their tables have no free entry. The set keeps
    // a name from being told twice if teaching it in failed as well.
    for (const name of handler.full) failed.add(name);
    if (!this.scope.ended) MPageHandler.back();
    if (isFull) return MNoty.warning(text('t_error_max_devices'));
    if (!failed.size) return MNoty.success(text('t_success_import_pct14_devices'), 30_000);
    MNoty.warning(text('t_error_import_pct14_devices', [...failed].map(readable).join(', ')), false);
  }
}
