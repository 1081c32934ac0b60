/** Loads a configuration out of the account, or deletes it there. */
import { SystemData } from '../../../modules/systemdata';
import { carryOut } from '../../automation/editor/carry-out';
import { CFG } from '../../core/config';
import { RequestFailure } from '../../core/operations';
import { View } from '../../core/view';
import { deleteConfiguration, readConfiguration } from '../../services/account/configurations';
import { type AppData, checkedAppData, decrypted, replaceAppData } from '../../services/backup/app-data';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';

/**
 * Either the complete, checked data or the key of the text that tells why there is none. Reading
 * goes from the account through decryption to the check, and each stage that fails ends it with a
 * problem of its own; only then does the view act on the result. With a callback the data goes to
 * whoever opened the page, without one it replaces what the app holds and the dashboard opens.
 * Deleting shares the page but needs no password, and announces itself by an event so that lists
 * can redraw.
 */
type Read = { data: AppData } | { problem: TextKey };

/** Everything is read, decrypted and checked here, before anything is replaced. */
async function readAppData(name: string, password: string): Promise<Read> {
  const encrypted = await readConfiguration(name, 'devices').catch(() => null);
  if (!encrypted) return { problem: 't_error_getting_config' };
  const found = await decrypted(encrypted, password);
  if ('problem' in found) return found;
  const { content } = found;
  // The content tells the two formats apart. With a "system" key it already holds home and scenes
  // together; without one it is the home alone, and the scenes must be read separately.
  if ('system' in content) return checked(content, 't_error_loading_data');
  return readOlder(name, password, content);
}
const checked = async (value: unknown, problem: TextKey): Promise<Read> => {
  const data = await checkedAppData(value);
  return data ? { data } : { problem };
};

/** Older records hold the home itself, and the scenes in a field of their own, which may be empty. */
async function readOlder(name: string, password: string, system: object): Promise<Read> {
  let isLost = false;
  const macros = await readConfiguration(name, 'macros').catch((failure) => {
    // The handler returns nothing, so macros is undefined after any failure. Only a RequestFailure
    // with status 0 counts as lost and ends the load; one with status 404, say, goes on as a home
    // without scenes.
    isLost = failure instanceof RequestFailure && failure.status === 0;
  });
  if (isLost) return { problem: 't_error_getting_config' };
  // Scenes of the former home would switch what the new one doesn't have.
  if (!macros) return checked({ system, scenes: { groups: [] } }, 't_error_loading_devices');
  const found = await decrypted(macros, password);
  // The same decryption serves both fields and names the devices in its problem. Here it was the
  // scenes that failed, so that one key is exchanged; other problems pass unchanged.
  if ('problem' in found)
    return { problem: found.problem === 't_error_loading_devices' ? 't_error_loading_macros' : found.problem };
  return checked({ system, scenes: found.content }, 't_error_loading_data');
}

export class MConfigurationsEditView extends View {
  _configName = '';
  private readonly form = new MFormBuilder();

  constructor(readonly _callback?: (data: AppData) => void) {
    super();
  }
  setConfigName(name: string): this {
    this._configName = name;
    return this;
  }

  render(container: HTMLElement): void {
    // The warning is left out when a callback takes the data, since nothing is replaced then, and
    // when there are no gateways yet.
    if (!this._callback && SystemData.getGateways().length)
      this.form.addInfo(text('load_config_replaces'), undefined, true);
    this.form
      .addPasswordInput({
        name: 'pw-input',
        label: text('password'),
        placeholder: text('password').toString(),
        enterCb: () => void this.load(),
      })
      .beginInline()
      .addButton('request-delete', text('delete_config'), 'red', () => void this.delete())
      .addButton('request-load', text('load_config'), 'blue', () => void this.load())
      .appendTo(container);
  }

  private async load(): Promise<void> {
    // Trimmed just as saving trims it. A space typed at the end would otherwise make a different
    // password, and decryption would not fit.
    const password = this.form.getValue('pw-input').trim();
    if (!password) return MNoty.within(this).info(text('t_error_password'));
    const read = await busy(text('load_config'), () => readAppData(this._configName, password));
    if (this.scope.ended) return;
    if ('problem' in read) return MNoty.warning(text(read.problem));
    if (this._callback) {
      // The page closes before the callback runs, so that whatever the callback opens or draws
      // isn't closed in its place.
      MPageHandler.back(1);
      this._callback(read.data);
    } else takeOver(read.data);
  }

  private async delete(): Promise<void> {
    const { _configName: name } = this;
    const isDeleted = await carryOut({
      question: text('t_delete_config_confirm'),
      deletes: name,
      waiting: text('delete_config'),
      request: () => deleteConfiguration(name),
      done: 't_success_delete_config',
      failed: 't_error_delete_config',
    });
    if (!isDeleted) return;
    // Triggered even when this page has gone meanwhile, because the configuration is deleted all
    // the same and an open list must drop it. Only going back depends on the page still being
    // there.
    MEvents.trigger(MEvents.CONFIG_DELETED);
    if (!this.scope.ended) MPageHandler.back();
  }
}

/** Nothing of the former home is left on the screen. */
function takeOver(data: AppData): void {
  // The data is replaced first, so that the dashboard opened below is drawn from the new home.
  replaceAppData(data);
  if (CFG.defaults.hasBackupReminder) new MBackupInfoDlg().canDisplay((reminder) => reminder.setItem());
  openScreen('dashboard');
  MNoty.success(text('t_loadedConfig'));
  MStartUpHandler.checkLoaded();
}
