/** What few users need of a gateway: its radios, its secondaries, its lock, and how it begins anew. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import { ask, MGateway } from '../../services/gateway';
import { MGatewayExtenderHandler } from '../../services/primaries';
import { MOrphanedDevicesHandler } from '../../services/sync';
import type { GatewayDevice } from '../../services/sync/records';
import type { TextKey } from '../../texts/keys';
import { type Choice, MFormBuilder } from '../../ui/forms';
import { selectField } from '../../ui/forms/choice';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import type { ScreenFor } from '../../ui/screen-names';
import { askToResetAlarm } from './alarm-reset';
import { restartGateway } from './restart';
import { followLock, GatewayScreen, refusedAsLocked, type SystemInfo, saveSetting } from './screen';
import { SentRow } from './sent-row';

/**
 * Each value is shown as it is and sent as it is, so the texts are also what the gateway's answer
 * is compared with.
 */
const REPEATER = ['0', '1', '2'];

/**
 * A button that may be there: `when` is worked out once, at drawing, while `run` is called at each
 * tap.
 */
interface Entry {
  id: string;
  text: TextKey;
  when: boolean;
  run: () => void;
}

/**
 * The form waits for the orphans, since their number decides on a button. `info` is shared with
 * the caller and changed in place, so it must not be replaced by a copy here.
 */
export class MUxaGatewayExpertView extends GatewayScreen {
  /** `info` is the detail screen's own: what changes here is seen there too. */
  constructor(
    record: GatewayRecord,
    readonly info: SystemInfo,
  ) {
    super(record);
  }

  /**
   * Loading isn't awaited, so a change of the lock may come before there is a form.
   */
  protected draw(): void {
    void this.load();
    followLock(this, (isLocked) => this.setLocked(isLocked));
  }
  private async load(): Promise<void> {
    const orphans = await this.wait(() => orphansOf(this.record));
    // The user may have left during the wait, and then neither a form nor a warning has a place to
    // go.
    if (this.scope.ended) return;
    // An empty list is an answer and draws the form without the orphans' button. Only null, a
    // failed request, leads on to the warning.
    if (orphans) return this.drawForm(orphans.length > 0);
    this.leave();
    MNoty.warning(text('t_error_Gateway'));
  }

  /** The lock screen tells what it has done. */
  setLocked(isLocked: boolean): void {
    // The state is stored first, because `lockText` reads it. The label is missing before the form
    // is drawn and where the gateway gets no lock button.
    this.info.locked = isLocked;
    const label = this.content.querySelector('#lock-gateway .btn-text');
    if (label) label.textContent = text(this.lockText).toString();
  }
  /**
   * Names what a tap would do, not what is: an unlocked gateway, or one whose lock is unknown,
   * gets 'lock_gateway'.
   */
  private get lockText(): TextKey {
    return this.info.locked ? 'unlock_gateway' : 'lock_gateway';
  }

  private drawForm(hasOrphans: boolean): void {
    const form = new MFormBuilder();
    const addButtons = (entries: Entry[]): void => {
      for (const { id, text: key, when, run } of entries) if (when) form.addButton(id, text(key), '', run);
    };
    this.addRadios(form);
    addButtons(this.roleEntries());
    // One matching device is enough, whatever the case of its type. A device without a type
    // doesn't count.
    if (SystemData.getDevices(({ info }) => info.type?.toUpperCase() === 'IV').length) this.addRepeater(form);
    addButtons(this.entries(hasOrphans));
    this.content.replaceChildren(form.build());
  }

  /**
   * At most one of the two is shown, since one needs `isPrimary` and the other its opposite.
   * Either the answer or the record suffices to make a gateway a primary.
   */
  private roleEntries(): Entry[] {
    const { record, info } = this;
    const isPrimary = info.type === 'primary' || !!record.info._primary;
    return [
      {
        id: 'connected-gws-btn',
        text: 'extender',
        when: MGateway.isK3(record) && isPrimary,
        run: () => openScreen('connneted-gateways', record),
      },
      {
        id: 'main-gateway',
        text: 'make_main_gateway',
        when: MGateway.isK3(record) && !isPrimary && !MGateway.getLocalPrimary(),
        run: () => void this.appoint(),
      },
    ];
  }
  private entries(hasOrphans: boolean): Entry[] {
    const { record, info } = this;
    const isKxMode = MGateway.isKxMode();
    const isNewer = isKxMode && !MGateway.isK2(record);
    // The lock is looked at when the button is tapped, not when it is drawn, so a change made
    // meanwhile counts. A refusal returns true and thereby keeps the screen from opening.
    const openUnlocked = (screen: ScreenFor<[GatewayRecord]>) => () =>
      refusedAsLocked(info) || openScreen(screen, record);
    return [
      {
        id: 'orphaned-devices-btn',
        text: 'orphaned_devices',
        when: hasOrphans,
        run: openUnlocked('orphaned-devices'),
      },
      { id: 'lock-gateway', text: this.lockText, when: isNewer, run: () => openScreen('lock-gateway', record, this) },
      {
        id: 'alarm-reset',
        text: 'reset_alarm',
        when: isNewer && CFG.defaults.hasAlarm2,
        run: () => void askToResetAlarm(this),
      },
      {
        id: 'change_wifi',
        text: 'change_wifi',
        when: isKxMode && !MGateway.isK3Plus(record),
        run: openUnlocked('change-wifi'),
      },
      { id: 'restart', text: 'restart', when: isNewer, run: () => void this.restart() },
      { id: 'udp_monitor', text: 'udp_monitor', when: true, run: () => openScreen('udp-monitor', record) },
    ];
  }

  /**
   * The lock is checked before the question, so that nobody confirms what is then refused.
   */
  private async appoint(): Promise<void> {
    const { record, info } = this;
    if (refusedAsLocked(info)) return;
    const question = text('make_main_gateway_confirm');
    if (!(await confirmed(question, text('yes'), text('no'), { title: record.name }))) return;
    const isDone = await this.wait(() => new MGatewayExtenderHandler().appoint(record));
    // After the wait the screen may no longer be in use, and leaving then would be wrong.
    if (!this.isInUse) return;
    if (isDone) MNoty.success(text('success_general'));
    else MNoty.warning(text('error_general'));
    this.leave();
  }

  /** The gateway's screen reads it anew once it is back. */
  private async restart(): Promise<void> {
    const { record } = this;
    if (!(await confirmed(text('confirm_restart'), text('yes'), text('no'), { title: record.name }))) return;
    await this.wait(() => restartGateway(record), text('gateway_restarts', record.name));
    this.leave();
  }

  // Radios

  private addRadios(form: MFormBuilder): void {
    // Without the hardware version there are no lists to choose from, and without the modes no
    // value to show.
    const { HWV, RFM } = this.info;
    if (!HWV || !RFM) return;
    const radios = [
      { name: 'rfm-select', type: 868, list: MGateway.getRfmList(HWV), value: modeIn(RFM, 868) },
      { name: 'rfm-select-433', type: 433, list: MGateway.get433RfmList(HWV), value: modeIn(RFM, 433) },
    ];
    for (const { name, type, list, value } of radios) {
      const label = join(text('rf_mode'), ` (${type}MHz)`);
      // A radio for which the hardware has no list gets no row.
      if (list) form.addCustom(this.select({ name, label, list, value }, (data) => this.setMode(type, data)));
    }
  }
  private addRepeater(form: MFormBuilder): void {
    const list = REPEATER.map((value) => ({ text: value, value }));
    const value = String(this.info.IV?.repeater ?? '0');
    const label = join('Iveo ', text('repeater'));
    // A setting counts as saved when what is read back has the chosen value. A missing entry
    // becomes 'undefined', which equals none of the choices.
    const send = (repeater: string) =>
      saveSetting(this.record, 'setConfig', { type: 'IV', repeater }, ({ IV }) => String(IV?.repeater) === repeater);
    form.addCustom(this.select({ name: 'iveo-repeater-select', label, list, value }, send));
  }

  /**
   * Both kinds of rows go through here, so each choice meets the lock check first. A locked
   * gateway gives false, and `tell` isn't called.
   */
  private select(field: Field, tell: (value: string) => Promise<boolean>): HTMLElement {
    const send = async (value: string): Promise<boolean> => !refusedAsLocked(this.info) && tell(value);
    const draw = (value: string, callback: (chosen: string) => void): HTMLElement =>
      selectField({ ...field, value, callback });
    return new SentRow({ value: field.value, draw, send }).element;
  }
  /**
   * The two radios share one text: from 'abcd', type 868 compares 'ab' and type 433 'cd'. So only
   * the half that was set decides on success.
   */
  private async setMode(type: number, data: string): Promise<boolean> {
    const isSet = await saveSetting(this.record, 'setRFM', { data, type }, ({ RFM }) => modeIn(RFM, type) === data);
    // Read again without waiting, to bring the shared `info` up to date. If that fails, the former
    // modes stay and the result is the same.
    void ask(this.gateway, 'GetSI').then(([unread, { RFM }]) => {
      if (!unread && RFM) this.info.RFM = RFM;
    });
    return isSet;
  }
}

/** Both radios' modes are one text. */
const modeIn = (modes: unknown, type: number): string =>
  type === 868 ? String(modes).slice(0, 2) : String(modes).slice(2);

/**
 * What a row needs apart from its callback. `value` is only the first one, as `SentRow` hands
 * `draw` the value to show.
 */
interface Field {
  name: string;
  label: ReturnType<typeof text>;
  list: Choice[];
  value: string;
}

/** Null when the gateway doesn't tell. */
export const orphansOf = (record: GatewayRecord) =>
  new Promise<GatewayDevice[] | null>((resolve) =>
    new MOrphanedDevicesHandler().get(record, (error, list) => resolve(error ? null : (list ?? []))),
  );
