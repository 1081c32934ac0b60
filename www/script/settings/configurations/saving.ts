/** Saves the configuration in the account, encrypted with a password that nobody but the user has. */
import { AES } from '../../../modules/crypt';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { DeviceRecord, RoomRecord } from '../../core/records';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { refused } from '../../pages/rules';
import { listConfigurations, saveConfiguration } from '../../services/account/configurations';
import { type AppData, currentAppData } from '../../services/backup/app-data';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openOnce } from '../../ui/viewpage';
import { MButtonView } from '../../ui/widgets';
import { nameRules, passwordRules } from '../secret-name';
import { MConfigDevicesView } from './devices';

/**
 * A record with a mark that says whether it goes into the configuration. The page collects a name,
 * a password and the choice between all devices and some; for the latter, a second page gets the
 * marked copies held here. Saving checks the input, looks for an earlier configuration of that
 * name, asks before replacing it, and then encrypts and sends the data. The marks are read only at
 * that point and are stripped from what is sent.
 */
export type Selectable<T> = T & { selected: boolean };
/**
 * Everything starts out selected, so choosing "some" without opening the selection still saves all
 * rooms and devices. The spread copies one level deep: the mark sits on the copy, while nested
 * values are still shared with the store.
 */
const selectable = <T>(records: T[]): Selectable<T>[] => records.map((record) => ({ ...record, selected: true }));

/** The reminder comes when the page has gone. */
const PAUSE = 350;
const sameName = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

export class MSaveConfigView extends View {
  private readonly form = new MFormBuilder();
  /** Copies: a mark for this one configuration must not get into the store. */
  private readonly _customizedRooms: Selectable<RoomRecord>[] = selectable(SystemData.getRooms());
  private readonly _customizedDevices: Selectable<DeviceRecord>[] = selectable(SystemData.getDevices());

  constructor(private readonly _namePreset?: string) {
    super();
  }

  render(container: HTMLElement): void {
    const choose = new MButtonView()
      .setId('selectBtn')
      .setText(text('select_devices'))
      .setCallback(() => this.chooseDevices())
      .show(false);
    // The selection button starts hidden, matching the preset mode "all", and shows only while
    // "some" is chosen.
    const modes = [
      { value: 'all', name: text('devices_all') },
      { value: 'some', name: text('devices_some') },
    ];
    this.form
      .addCaption(text('attention'), 'strong')
      .addInfo(text('t_config_storage_infos_1'), undefined, true)
      .addInfo(el('strong', null, text('t_config_storage_infos_2')), undefined, true)
      .addInputText({
        name: 'name-input',
        label: text('name'),
        value: this._namePreset,
        placeholder: text('name').toString(),
      })
      .addPasswordInput({
        name: 'pw-input',
        label: text('password'),
        placeholder: text('password').toString(),
        showStrength: true,
      })
      .addRadioGroup('mode', '', 'all', modes, (mode) => choose.show(mode === 'some'))
      .addView(choose, { textAlign: 'center' })
      .addButton('saveBtn', text('save'), 'blue', () => void this.save())
      .appendTo(container);
  }

  private chooseDevices(): void {
    // The arrays themselves are handed over, not copies, because save() later reads the marks from
    // these same records.
    const view = new MConfigDevicesView(this._customizedRooms, this._customizedDevices);
    openOnce({ id: 'device-selection', icon: 'settings/configurations.png', title: text('select_devices'), view });
  }

  private async save(): Promise<void> {
    // The values come back in the order of the field names, which the destructuring relies on.
    const [typedName, typedPassword] = ['name-input', 'pw-input'].map((field) => this.form.getValue(field));
    const [name, password] = [typedName!.trim(), typedPassword!.trim()];
    const isPartial = this.form.getValue('mode') === 'some';
    // Only devices count here. A partial save with rooms but no device is refused, whereas in mode
    // "all" the marks are ignored.
    const hasNone = isPartial && !this._customizedDevices.some(({ selected }) => selected);
    const rules = [...nameRules(name), ...passwordRules(password)];
    if (refused(this, [...rules, [hasNone, text('select_device_warning')]])) return;

    // Another phone may have saved one under this name meanwhile.
    const names = await busy(text('pleasewait'), () => listConfigurations().catch(() => null));
    if (this.scope.ended) return;
    if (!names) return MNoty.warning(text('t_error_getting_configs'));
    // An exact match goes first. With "home" and "Home" both stored, typing "Home" picks "Home",
    // not the earlier "home"; typing "HOME" matches neither exactly and picks the first, "home".
    const existing = names.find((one) => one === name) ?? names.find((one) => sameName(one, name));
    if (existing && !(await this.mayReplace(existing))) return;
    const isSaved = await busy(text('save'), () => this.send(name, password, isPartial, existing));
    if (isSaved) this.succeed(!!existing);
    else MNoty.warning(text('t_error_saving_config'));
  }

  private mayReplace(title: string): Promise<boolean> {
    // With a preset the user came to override, so the question differs from the one for a name
    // that happens to be taken. It is asked in both cases, as the name may have been edited since.
    const question = this._namePreset ? 't_error_configname_override' : 't_error_configname_duplicate';
    return confirmed(text(question), text('yes'), text('no'), { title });
  }

  /** The service tells names apart by case, the user doesn't: the one that is replaced keeps its name. */
  private async send(name: string, password: string, isPartial: boolean, existing = name): Promise<boolean> {
    // Collecting, encrypting and sending all lie within the try, so a failure in any of them
    // becomes false and the caller shows one warning.
    try {
      const data = isPartial ? this.selected(currentAppData()) : currentAppData();
      await saveConfiguration(existing, await AES.encodeString(JSON.stringify(data), password));
      return true;
    } catch {
      return false;
    }
  }

  /** Scenes may need devices that were left out. */
  private selected({ system, scenes, ...more }: AppData): AppData {
    // Takes the mark off again while filtering: { id: 1, selected: true } becomes { id: 1 }, and a
    // record with selected false drops out.
    const chosen = <T>(records: Selectable<T>[]): T[] =>
      records.filter(({ selected }) => selected).map(({ selected: _mark, ...record }) => record as T);
    // Only the first group loses its macros; the others are kept as they are. Groups [{ macros:
    // [a, b] }, g2] become [{ macros: [] }, g2], and without any scenes the result is a single
    // group with no macros.
    const [first, ...others] = scenes?.groups ?? [];
    const [rooms, devices] = [chosen(this._customizedRooms), chosen(this._customizedDevices)];
    return {
      system: { ...system, rooms, devices },
      scenes: { ...scenes, groups: [{ ...first, macros: [] }, ...others] },
      ...more,
    };
  }

  private succeed(isReplaced: boolean): void {
    // The event and the message come even when the user has left the page, since the configuration
    // is saved by then. Only going back needs the page.
    MEvents.trigger(MEvents.CONFIG_ADDED);
    MNoty.success(text('t_savedConfig'));
    if (!this.scope.ended) MPageHandler.back(isReplaced ? 1 : 0);
    if (CFG.defaults.hasBackupReminder) setTimeout(() => new MBackupInfoDlg().show(text('reminder_gw_backup')), PAUSE);
  }
}
