/** The alarm's settings: its two modes, the PIN, what it writes to whom, and its state. */
import type { GatewayRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { type MenuEntry, offered, openEntry } from '../../../pages/entries';
import { drawTiles } from '../../../pages/tiles';
import type { AlarmMode } from '../../../services/alarm';
import { uxaGateways } from '../../../services/gateway';
import { MHeartbeat } from '../../../services/heartbeat';
import { MStartUpHandler } from '../../../services/startup';
import { hasFactoryPin } from '../../../settings/gateways/pin';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { openOnce } from '../../../ui/viewpage';
import { isReady } from '../../tasks/gateways';
import { MAbsenceModeSettingsView, MPresenceModeSettingsView } from './mode';
import { MAlarmStatusView } from './status';

/**
 * Keyed by the mode names, so that openMode can look up by its argument. The values are plain
 * functions, called without `new`.
 */
const MODES = { absence: MAbsenceModeSettingsView, presence: MPresenceModeSettingsView };

export class MAlarmSettings2View extends View {
  constructor(private readonly record: GatewayRecord) {
    super();
  }

  /**
   * Each `opens` is an arrow function, so `this.record` is read at the tap and not while the list
   * is built. `choosePin` takes no record: it works on all UXA gateways and not just on the one
   * whose settings are shown.
   */
  private readonly entries: MenuEntry[] = [
    { key: 'absence_mode', icon: 'alarm/absence.png', opens: () => this.openMode('absence') },
    { key: 'presence_mode', icon: 'alarm/presence.png', opens: () => this.openMode('presence') },
    { key: 'pin', icon: 'alarm/pin.png', opens: choosePin },
    { key: 'messages', icon: 'alarm/messages.png', opens: () => this.openMessages() },
    { key: 'state', icon: 'alarm/status.png', opens: () => this.openStatus() },
  ];

  render(container: HTMLElement): void {
    drawTiles(container, offered(this.entries), (entry) => openEntry(entry));
    // The cloud sends the messages of gateways that it knows.
    MStartUpHandler.registerSids();
    // Not awaited: the tiles can be used while the gateways are still being asked.
    void this.findDefaultPin();
  }
  override onResume(): void {
    // Coming back starts the search again, which is how a second gateway with the factory PIN gets
    // its turn after the first one was changed.
    void this.findDefaultPin();
  }

  /**
   * The mode names everything here: 'absence' gives the id `absence-mode-settings`, the icon
   * `alarm/absence.png` and the title key `absence_mode`. A gateway that isn't ready opens
   * nothing.
   */
  private async openMode(mode: AlarmMode): Promise<void> {
    const { record } = this;
    if (!(await isReady(record))) return;
    const view = MODES[mode](record);
    openOnce({ id: `${mode}-mode-settings`, icon: `alarm/${mode}.png`, title: text(`${mode}_mode`), view });
  }
  private async openMessages(): Promise<void> {
    if (await isReady(this.record)) openScreen('messages-settings', this.record);
  }
  private openStatus(): void {
    const view = new MAlarmStatusView(this.record);
    openOnce({ id: 'alarm-state', icon: 'alarm/status.png', title: join(text('alarm'), text('state')), view });
  }

  /** One gateway at a time: the next visit finds the next. */
  private async findDefaultPin(): Promise<void> {
    // Gives the first record that still takes the factory PIN, or null.
    const found = await busy(null, async () => {
      // Nobody waits for those that are known to be off.
      const offline = MHeartbeat.getOfflineGateways().map(({ index }) => index);
      const gateways = uxaGateways().filter(({ index }) => !offline.includes(index));
      // One request after the other, and the first hit ends the loop, so later gateways aren't
      // asked in vain.
      for (const record of gateways) if (await hasFactoryPin(record)) return record;
      return null;
    });
    // The scope is looked at twice because the user can leave during the search and again while
    // isReady runs. Going on after that would have `back()` close some other page.
    if (this.scope.ended || !found || !(await isReady(found)) || this.scope.ended) return;
    // This page goes before the PIN page comes, so that leaving the PIN page doesn't lead back
    // here.
    MPageHandler.back();
    openScreen('alarm-pin-settings', found);
    MNoty.info(text('t_info_change_default_pin'));
  }
}

/** With several gateways one is chosen first, on a page that the changed PIN closes as well. */
async function choosePin(): Promise<void> {
  const gateways = uxaGateways();
  // `pagesBelow` is 0 when the PIN page opens straight from the settings and 1 when the page for
  // choosing a gateway lies in between.
  const change = async (record: GatewayRecord, pagesBelow = 0): Promise<void> => {
    if (await isReady(record)) openScreen('alarm-pin-settings', record, pagesBelow);
  };
  // An empty list goes the other way too, so the index 0 is read only where there is exactly one.
  if (gateways.length === 1) await change(gateways[0]!);
  else openScreen('gateway-select', ({ data }: { data: GatewayRecord }) => void change(data, 1));
}
