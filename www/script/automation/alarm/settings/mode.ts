/** All settings of one mode of the alarm. Each screen reads its rule anew, so that nothing here grows old. */
import { SystemData } from '../../../../modules/systemdata';
import { isBehind } from '../../../../modules/systemdata/identity';
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { type MenuEntry, offered, openEntry } from '../../../pages/entries';
import { refusedInRemote } from '../../../pages/modes';
import { drawTiles } from '../../../pages/tiles';
import { type AlarmMode, MKxAlarmHandler2, type RulesById } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MConfirmDlg } from '../../../ui/dialogs';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { openOnce } from '../../../ui/viewpage';
import { openHome, type RulesHome } from '../../rules/home';
import { MAlarmKeysView } from '../keys/list';
import { MAlarmConfirmationSelectionView } from '../signals/events';
import { MAlarmFrontDoorView } from '../signals/front-door';
import { type AlarmKind, readRules, ruleIdOf } from '../stored';
import { MAlarmDelayView } from './delay';
import { MAlarmSelectionView } from './kinds';

/**
 * Draws nothing until `load` has the rules: `render` checks the gateway, `load` reads, `warns`
 * decides whether there are two rules to set, and `draw` lays out the tiles.
 */
class MAlarmModeSettingsView extends View {
  /**
   * Kept from `render`, because the tiles or the hint are added only after the reading is over.
   */
  private container!: HTMLElement;

  constructor(
    private readonly record: GatewayRecord,
    private readonly mode: AlarmMode,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    this.container = container;
    if (MGateway.hasAlarm2(this.record)) void this.load();
    else this.refuse();
  }
  /**
   * The dialog has a single button, and that one goes back, so nobody stays on an empty page.
   */
  private refuse(): void {
    const body = text('t_error_alarm_feature_not_supported');
    new MConfirmDlg({ body, noCancel: true, callback: () => MPageHandler.back() }).show();
  }

  /**
   * Ends in one of two ways, with tiles or with a hint that the rules can't be had. A refused
   * remote access, a home that doesn't open, a failed reading and a missing rule all lead to the
   * same hint.
   */
  private async load(): Promise<void> {
    const isRefused = refusedInRemote();
    const home = isRefused ? null : await openHome({ mac: this.record.info.mac });
    // A failed reading becomes null here, so that it ends in the hint below and not in an
    // unhandled rejection.
    const rules = home && (await busy(null, () => readRules(home.gateway).catch(() => null)));
    // The page may have been left during the waits above; then nothing is drawn.
    if (this.scope.ended) return;
    // Both rules of the mode must be there, also when no device warns, since the screens behind
    // the tiles are opened with these ids.
    const ids = (['prealarm', 'alarm'] as const).map((kind) => ruleIdOf(this.mode, kind));
    if (home && rules && ids.every((id) => rules[id])) this.draw(home, this.warns(rules));
    else this.container.append(el('p', { class: 'gateway-hint' }, text('t_error_getting_alarmrules')));
  }

  /** Windows that warn before the alarm have settings of their own. */
  private warns(rules: RulesById): boolean {
    // `info.data` is turned into a string before the comparison, whatever type it is stored as.
    const isOne = (data: unknown): boolean => MKxAlarmHandler2.preAlarmDevices.includes(String(data));
    const devices = SystemData.getDevices((device) => isOne(device.info.data) && isBehind(device, this.record));
    // Either is enough: a suitable device behind this gateway, or a trigger already stored in the
    // warning rule. The second keeps that rule within reach when its devices are gone.
    return devices.length > 0 || !!rules[ruleIdOf(this.mode, 'prealarm')]?.trigger?.length;
  }

  /**
   * `warns` shapes the tiles twice: it decides on the entry for the warning devices, and on
   * whether confirmation and front door ask for a rule first.
   */
  private draw(home: RulesHome, warns: boolean): void {
    const { mode, record } = this;
    // Returns the opener and doesn't open by itself: `edit('alarm')` is the function that the tap
    // calls.
    const edit = (kind: AlarmKind) => () => openScreen('edit-alarm', home, mode, kind);
    const icon = 'alarm/configuration.png';
    const page = (id: string, key: TextKey, icon: string, view: View): unknown =>
      openOnce({ id, icon, title: text(key), view });
    /** For the rule that warns or the one that rings, where there are both. */
    const forRule = (id: string, key: TextKey, icon: string, make: (kind: AlarmKind) => View) => () => {
      // Builds the view only once the kind is known, so each opening gets a fresh one.
      const show = (kind: AlarmKind): unknown => page(id, key, icon, make(kind));
      // With both rules in use the selection comes first and calls `show` with the chosen kind.
      // Otherwise `show('alarm')` opens the page without a question.
      if (warns) page('alarm-selection', `${mode}_mode`, `alarm/${mode}.png`, new MAlarmSelectionView(show));
      else show('alarm');
    };
    const entries: MenuEntry[] = [
      { key: 'prealarmdevices', icon, when: () => warns, opens: edit('prealarm') },
      { key: 'alarmdevices', icon, opens: edit('alarm') },
      {
        key: 'activation_delay',
        icon: 'alarm/delay.png',
        // The delay belongs to the mode as a whole, so it gets the record and the mode and no rule
        // id. The same goes for the alarm keys, which take the home in place of the record.
        opens: () => page('alarm-delay', 'activation_delay', 'alarm/delay.png', new MAlarmDelayView(record, mode)),
      },
      {
        key: 'confirmation',
        icon: 'alarm/confirmation.png',
        opens: forRule(
          'alarm-confirmation-selection',
          'confirmation',
          'alarm/confirmation.png',
          (kind) => new MAlarmConfirmationSelectionView(home, ruleIdOf(mode, kind)),
        ),
      },
      {
        key: 'alarmkeys',
        icon: 'alarm/alarmkey.png',
        opens: () => page('alarm-keys', 'alarmkeys', 'alarm/alarmkey.png', new MAlarmKeysView(home, mode)),
      },
      {
        key: 'frontdoor',
        icon: 'alarm/frontdoor.png',
        opens: forRule(
          'alarm-state-check',
          'frontdoor',
          'alarm/frontdoor.png',
          (kind) => new MAlarmFrontDoorView(home, ruleIdOf(mode, kind)),
        ),
      },
    ];
    drawTiles(this.container, offered(entries), (entry) => openEntry(entry));
  }
}

/**
 * Functions that stand in for two classes: they fix the mode, and the caller gives just the
 * record.
 */
export const MAbsenceModeSettingsView = (record: GatewayRecord): View => new MAlarmModeSettingsView(record, 'absence');
export const MPresenceModeSettingsView = (record: GatewayRecord): View =>
  new MAlarmModeSettingsView(record, 'presence');
