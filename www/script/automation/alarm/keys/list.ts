/** The keys that arm and disarm one mode of the alarm. */
import type { DeviceRecord } from '../../../core/records';
import type { AlarmMode } from '../../../services/alarm';
import { saveRule } from '../../../services/save-rule';
import { FramedScreen } from '../../../settings/gateways/screen';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { openOnce } from '../../../ui/viewpage';
import { MButtonView, MListView } from '../../../ui/widgets';
import { deviceText } from '../../editor/devices';
import { type DeviceReference, deviceOf, isMeant } from '../../model/references';
import { pressName } from '../../model/texts';
import type { RulesHome } from '../../rules/home';
import { readRules } from '../stored';
import { MAddAlarmKeyView } from './form';
import { type Key, keysIn, pairIn, withKey } from './pair';
import { getTriggerSkeleton, keyDevices } from './presses';

/**
 * Every load reads the rules and draws the list from them. The form hands a changed key back
 * through `save`, which writes both rules and loads again, so the list shows what is stored and
 * not what was typed.
 */
export class MAlarmKeysView extends FramedScreen {
  constructor(
    private readonly home: RulesHome,
    private readonly mode: AlarmMode,
  ) {
    super();
  }

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const { home, mode } = this;
    // A failed read becomes null, to tell it from a gateway without such rules, for which an empty
    // list and the button are still drawn.
    const rules = await this.wait(() => readRules(home.gateway, 'alarmactivation').catch(() => null));
    if (this.scope.ended) return;
    // Loading also follows a save, so the former list has to go first.
    this.content.replaceChildren();
    if (rules) this.drawKeys(keysIn(pairIn(rules, mode), home.ids));
    else this.content.append(el('p', { class: 'gateway-hint' }, text('t_error_getting_alarmrules')));
  }

  private drawKeys(keys: Key[]): void {
    const { ids } = this.home;
    const devices = keyDevices(ids);
    // Devices without a key in this mode, so that adding can't give one device two keys.
    const free = devices.filter((device) => !keys.some((key) => isMeant(key.device, device, ids)));
    const rows = keys.map((key) => {
      const device = deviceOf(key.device, ids);
      const presses = [key.arming, key.disarming];
      // A press that is missing in one rule, or has an empty status, shows as "?", so a key that
      // can only arm reads like "Button 1 short press / ?".
      const subtext = presses.map((press) => (press?.status && pressName(press.status, device?.info)) || '?');
      return { text: deviceText(device), subtext: subtext.join(' / '), icon: 'alarm/alarmkey.png', key };
    });
    // The key's own device isn't among the free ones, so it is put back into the choice for
    // editing. If the stored device no longer exists, just the free ones are offered.
    new MListView()
      .setList(rows)
      .setAutoScroll(false)
      .setPlaceholder(text('t_info_no_alarm_key_saved'))
      .setCallback(({ key }) =>
        this.edit(key, [...free, ...devices.filter((one) => isMeant(key.device, one, ids))], true),
      )
      .render(this.content);
    // The hint takes the place of the button but not of the list, so stored keys can still be
    // opened and removed.
    if (!devices.length) {
      const hint = text('t_info_no_supported_device_alarm');
      return this.content.append(el('p', { class: 'gateway-hint' }, hint));
    }
    const place = el('div', { class: 'centered below-list' });
    new MButtonView()
      .setText(text('add'))
      .setType('blue')
      .setCallback(() => this.add(free))
      .render(place);
    this.content.append(place);
  }

  private add(free: DeviceRecord[]): void {
    const [first] = free;
    // There can be supported devices and yet no free one, when each has its key already.
    if (first) this.edit(getTriggerSkeleton(first, this.home.ids), free, false);
    else MNoty.info(text('t_info_all_keys_used'));
  }

  private edit(key: Key, devices: DeviceRecord[], isStored: boolean): void {
    // The form may choose another device, so the former one is kept to find the triggers to
    // replace. A new key has none, and withKey then looks for the key's own device.
    const before = isStored ? key.device : null;
    const save = (changed: Key | null): Promise<void> => this.updateRules(before, changed);
    const view = new MAddAlarmKeyView(this.home.ids, key, devices, isStored, save);
    openOnce({ id: 'add-alarm-key', icon: 'settings/gateway.png', title: text('add_key'), view });
  }

  /** Both rules are read anew, since other phones and new sensors change them too. */
  private async updateRules(before: DeviceReference | null, key: Key | null): Promise<void> {
    const { gateway, ids } = this.home;
    const isSaved = await busy(text('pleasewait'), async () => {
      const rules = await readRules(gateway, 'alarmactivation').catch(() => null);
      // Without the current rules nothing is written, as a pair built from nothing would lack the
      // other keys.
      if (!rules) return false;
      const { arming, disarming } = withKey(pairIn(rules, this.mode), before, key, ids);
      let isComplete = true;
      // A failure doesn't stop the second save, and a rule that was saved isn't taken back. One
      // failure of two is enough for the warning.
      for (const { id, rule } of [arming, disarming]) {
        await saveRule(gateway, id, rule).catch(() => {
          isComplete = false;
        });
      }
      return isComplete;
    });
    if (!isSaved) MNoty.warning(text('t_info_error_saving_trigger'));
    // Loaded after a failure too, since one of the two rules may have changed.
    void this.load();
  }
}
