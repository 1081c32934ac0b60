/** Where the configuration can be saved to and loaded from, and what else takes devices in or out as a whole. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { type MenuEntry, offered, openEntry } from '../../pages/entries';
import { drawTiles } from '../../pages/tiles';
import { listConfigurations } from '../../services/account/configurations';
import { MSelectDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { MGatewayConfigView } from './on-gateway';
import { askSavingMode } from './saving-mode';

/**
 * Offers the ways to save and load a configuration as tiles, some of which open a screen directly
 * while others ask or check something first. Saving to the account begins with the question
 * whether to make a new configuration or override one; for the latter the names are fetched, and
 * the chosen one goes along to the save page. The gateway entries are left to a helper that shares
 * this view's scope. This key serves both as the entry's key and as the name of the screen that it
 * opens.
 */
const ZIRERIDI = 'migrate_eltako_zireridi';

export class MConfigurationsView extends View {
  /**
   * The helper gets the menu's own scope, since it goes back after a success only while this menu
   * is still there.
   */
  private readonly onGateway = new MGatewayConfigView(this.scope);

  private entries(): MenuEntry[] {
    return [
      { key: 'load_config_cloud', icon: 'settings/load-from-cloud.png', opens: 'list-configs' },
      { key: 'save_config_cloud', icon: 'settings/save-to-cloud.png', opens: () => this.saveToCloud() },
      { key: 'load_config_gateway', icon: 'settings/load-from-gateway.png', opens: () => this.onGateway._load() },
      { key: 'save_config_gateway', icon: 'settings/save-to-gateway.png', opens: () => this.onGateway._save() },
      { key: 'cloud_export', icon: 'settings/cloud-export.png', opens: openExport },
      {
        key: ZIRERIDI,
        icon: 'settings/zireridi_migration.png',
        opens: openZireRidi,
        // A function, so the setting is looked up when it is called and not when the entries are
        // built.
        when: () => CFG.defaults.hasZireRidiImport,
      },
      { key: 'pct14_import_export', icon: 'settings/zireridi_migration.png', opens: 'pct14_import_export' },
    ];
  }

  render(container: HTMLElement): void {
    drawTiles(container, offered(this.entries()), (entry) => openEntry(entry));
  }

  private async saveToCloud(): Promise<void> {
    const mode = await askSavingMode();
    // Closing the dialog without a choice yields undefined, which matches neither branch, so
    // nothing happens.
    if (mode === 'new') openScreen('save-config');
    else if (mode === 'override') await this.chooseName();
  }

  private async chooseName(): Promise<void> {
    const names = await busy(text('pleasewait'), () => listConfigurations().catch(() => null));
    if (this.scope.ended) return;
    if (!names) return MNoty.warning(text('t_error_getting_configs'));
    // An empty list is no failure: there is simply nothing to override, and a select dialog would
    // have no entries.
    if (!names.length) return MNoty.info(text('t_no_configs_yet'));
    new MSelectDlg(names.map((name) => ({ text: name, value: name })))
      .setTitle(text('override_config'))
      .setCallback((name) => openScreen('save-config', name))
      .show();
  }
}

function openExport(): void {
  // The export needs a stored gateway, so without one the user gets a hint in place of the screen.
  if (SystemData.anyUxaGwsStored()) openScreen('cloud_export');
  else MNoty.info(text('gw_is_required'));
}

async function openZireRidi(): Promise<void> {
  if (await confirmed(text('migrate_eltako_zireridi_hint'), text('ok'), text('cancel'))) openScreen(ZIRERIDI);
}
