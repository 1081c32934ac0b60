/** The settings of a ventilation fan: a menu of screens that speak to the fan itself, and its removal. */
import { Columns } from '../../../ui/columns';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MPageHandler } from '../../../ui/pages';
import { type Item, MMenuListView } from '../../../ui/widgets';
import { confirmed } from '../../confirm';
import { MSimpleSettingsView } from '../../settings/simple';
import { MGealanFanFactory } from '../fans';
import { MGealanDeviceAdvancedView } from './advanced';
import { MGealanDeviceInformationView } from './information';
import { MGealanDeviceNameView } from './name';
import { drawMenu, type FanMenuEntry, SETTINGS_ICON, WIFI_ICON } from './screen';
import { MGealanDeviceWiFiView } from './wifi';

/**
 * Builds the settings of one fan from a single list of entries, which is drawn in one of three
 * ways: as a menu with a button to finish after the setup, as columns on a tablet, or as a plain
 * menu. The screens behind the entries share the one fan object made here from the device's
 * record. The order of the list matters, because the drawing after the setup leaves out the last
 * entry, the removal.
 */
export class GealanFanSettingsView extends MSimpleSettingsView {
  private readonly fan = MGealanFanFactory.getFan(this._device.info);

  override render(root: HTMLElement): void {
    this.root = root;
    // Asked first, so a new fan gets the drawing with the finishing button on a tablet too.
    if (this.isNewDevice) this.drawNew(root);
    else if (MUI.device === 'tablet') this.drawColumns(root);
    else drawMenu(root, this.scope, this.entries());
  }

  /** After the setup there is no other way back. */
  private drawNew(root: HTMLElement): void {
    root.classList.add('device-settings');
    new MFormBuilder().addInfo(this._getLearnSuccessText(), undefined, true).appendTo(root);
    // On a tablet, drawMenu empties the element it was given when a screen opens. With a place of
    // its own, the menu leaves the success text and the button standing.
    const place = el('div');
    root.append(place);
    // Drops the removal, so four of the five entries remain. A new entry has to stand before it in
    // entries().
    drawMenu(place, this.scope, this.entries().slice(0, -1));
    new MFormBuilder().addButton('done-btn', text('done'), 'blue', () => MPageHandler.back()).appendTo(root);
  }

  private drawColumns(root: HTMLElement): void {
    const columns = new Columns(this.scope).render(root);
    const menu = new MMenuListView<Item & { entry: FanMenuEntry }>();
    menu
      .setList(this.entries().map((entry) => ({ text: text(entry.text), icon: entry.icon, entry })))
      .setCallback(({ entry }, index) => {
        // The removal has no view, so the column gets null here and run then asks the question.
        columns.show(entry.view?.() ?? null);
        entry.run?.();
        menu.setActiveFocus(index);
      })
      .render(columns.menu)
      .setActive(0);
  }

  /** Only this phone forgets it: the fan goes on, and the gateway drives it for the others. */
  protected override async _delete(): Promise<void> {
    const look = { title: text('delete_device'), deletes: true };
    const question = text('t_warning_delete_device');
    if (!(await confirmed(question, text('delete_device'), text('cancel'), look))) return;
    this._forgetDevice();
    // The question may be answered after this page has ended. The device is forgotten all the
    // same, but going back then would leave some other page.
    if (!this.scope.ended) MPageHandler.back();
  }

  /**
   * A screen is made only when its view is called, so building the list asks nothing of the fan.
   */
  private entries(): FanMenuEntry[] {
    const { _device: device, fan } = this;
    return [
      {
        text: 'device_information',
        icon: SETTINGS_ICON,
        page: 'deviceinfo',
        view: () => new MGealanDeviceInformationView(device, fan),
      },
      {
        text: 'device_settings',
        icon: SETTINGS_ICON,
        page: 'devicename',
        view: () => new MGealanDeviceNameView(device, fan),
      },
      {
        text: 'wifi_settings',
        icon: WIFI_ICON,
        page: 'devicewifi',
        view: () => new MGealanDeviceWiFiView(device, fan),
      },
      {
        text: 'advanced_settings',
        icon: SETTINGS_ICON,
        page: 'deviceadvanced',
        view: () => new MGealanDeviceAdvancedView(device, fan),
      },
      { text: 'delete_device', icon: 'icons/delete.png', run: () => void this._delete() },
    ];
  }
}
