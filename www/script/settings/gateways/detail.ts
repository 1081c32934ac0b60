/** The screen of one home gateway: what it is, how it is set, and the way to everything else about it. */
import type { GatewayRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import type { FirmwareOffer } from '../../services/firmware';
import { findOffers } from '../../services/firmware/offers';
import { MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { followMove } from '../../services/moved-gateways';
import { searchAnew } from '../../services/search';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import type { ScreenFor } from '../../ui/screen-names';
import { settle } from '../../ui/settle';
import { MEmptyListView } from '../../ui/widgets';
import { addCloudAccess } from './cloud-access';
import { askToDelete } from './deletion';
import { addFacts } from './facts';
import { isUpdatable, offerBox, runFirmwareUpdate, updateConfirmed, withoutFirmware } from './firmware';
import { addClock, addLight } from './light-and-clock';
import { NameFields } from './names';
import { addPlace } from './place';
import { readSystem, type Trouble } from './reading';
import { restartOf } from './restart';
import { followLock, GatewayScreen, type SystemInfo } from './screen';

export class MUxaGatewayDetailView extends GatewayScreen {
  info: SystemInfo = {};
  /** None while the gateway isn't read, and once it is deleted: leaving then saves nothing. */
  private names: NameFields | null = null;
  /** Only the latest load acts: a page that closes above this one starts another. */
  private loads = 0;
  /** What was done already about a gateway that doesn't answer, until it does. */
  private readonly tried = { search: false, move: false, password: false };
  private opensCloud = false;
  private isDeleted = false;

  protected draw(): void {
    void this.load();
    followLock(this, (isLocked) => {
      this.info.locked = isLocked;
    });
  }
  override onResume(): void {
    void this.load();
  }
  override canDestroy(): boolean {
    return this.names?.save(this) ?? true;
  }

  private async load(): Promise<void> {
    if (this.isDeleted) return;
    const load = ++this.loads;
    const reading = await this.wait(() => readSystem(this.record));
    if (!this.isInUse || load !== this.loads) return;
    if ('trouble' in reading) return this.tellTrouble(reading.trouble);
    Object.assign(this.tried, { search: false, move: false, password: false });
    this.info = reading.info;
    this.drawForm();
  }

  // The gateway as it is

  private drawForm(): void {
    const { record, info, content } = this;
    const form = new MFormBuilder();
    this.names = new NameFields(form, record);
    const cloud = addCloudAccess(form, this, () => {
      this.opensCloud = true;
    });
    for (const add of [addFacts, addLight, addClock, addPlace]) add(form, this);
    const forget = (): void => {
      this.isDeleted = true;
      this.names = null;
    };
    form
      .addDivider()
      .addButton('expert', text('expert_settings'), '', () => openScreen('expert-settings', record, info))
      .addButton('dele-btn', text('delete_gateway'), 'red', () => void askToDelete(record, info, forget));
    content.replaceChildren(form.build());
    if (this.opensCloud) void cloud.choose(true);
    this.opensCloud = false;
    this.offerFirmware(this.loads);
  }

  private offerFirmware(load: number): void {
    MStartUpHandler.checkForGatewayUpdate(this.record, this.info.fwCC, (offers) => {
      if (this.scope.ended || load !== this.loads || !offers.length) return;
      this.content.prepend(offerBox(offers, () => void this.update(offers)));
      // Everything below has just moved away from under the finger.
      settle();
    });
  }
  private async update(offers: FirmwareOffer[]): Promise<void> {
    const { record, scope } = this;
    if (!(await this.wait(() => isUpdatable(record))) || scope.ended || !(await updateConfirmed(record))) return;
    await runFirmwareUpdate(offers, record);
    if (scope.ended) return;
    // The K2+ takes minutes to come back.
    if (MGateway.isK2Plus(record)) this.leave(MUI.device === 'phone' ? 2 : 1);
    else void this.load();
  }

  // A gateway that doesn't tell about itself

  private tellTrouble(trouble: Trouble): void {
    const { record, tried } = this;
    this.names = null;
    const restart = restartOf(record);
    if (trouble === 'silent') return restart ? this.awaitRestart(restart) : void this.search();
    if (trouble === 'protected') {
      this.say('t_info_gw_pw', 'password', 'gateway-password');
      // Who has left the password's page without one may want to see another gateway.
      if (!tried.password) openScreen('gateway-password', record);
      tried.password = true;
      return;
    }
    this.say('error_getting_gw_info', 'retry');
    if (trouble === 'corrupt') void this.repair();
    if (trouble === 'recovery') this.awaitRecovery();
  }

  /** Without a screen the button tries again. */
  private say(what: TextKey, action: TextKey, screen?: ScreenFor<[GatewayRecord]>): void {
    this.content.replaceChildren();
    new MEmptyListView()
      .setDescription(text(what, this.record.name))
      .setActionIcon(screen ? 'settings/gateway.png' : 'icons/refresh.png')
      .setActionText(text(action))
      .setCallback(() => (screen ? openScreen(screen, this.record) : void this.load()))
      .render(this.content);
  }

  /** It may have got a new address. After a second silence phones go back to the list; on tablets it is in sight. */
  private async search(): Promise<void> {
    const { record, tried } = this;
    const load = this.loads;
    if (tried.search) {
      this.say('t_error_Gateway', 'connect', 'gateway-connection-error');
      MNoty.warning(text('t_error_Gateway'));
      if (MUI.device === 'phone') this.leave();
      return;
    }
    tried.search = true;
    const place = await this.wait(async () => followMove(record, await searchAnew()));
    if (!this.isInUse || load !== this.loads) return;
    if (place?.answer === 'itself' && !tried.move) {
      tried.move = true;
      return void this.load();
    }
    this.say('t_error_Gateway', 'connect', 'gateway-connection-error');
    openScreen('gateway-connection-error', record, place?.answer === 'refused' ? place.ip : undefined);
  }

  private async repair(): Promise<void> {
    const { scope } = this;
    const record = withoutFirmware(this.record);
    if (!(await confirmed(text('firmware_corrupt'), text('yes'), text('no'), { title: record.name }))) return;
    const offers = await this.wait(() => findOffers(record).catch(() => []));
    if (scope.ended) return;
    if (!offers.length) return MNoty.warning(text('errorLoadingFile'));
    await runFirmwareUpdate(offers, record);
    if (!scope.ended) void this.load();
  }

  private awaitRestart(restart: Promise<void>): void {
    const load = this.loads;
    this.say('gateway_restarts', 'retry');
    void restart.then(() => {
      if (this.isInUse && load === this.loads) void this.load();
    });
  }

  /** The heartbeat sees to gateways that were left in recovery mode, and asks the user. */
  private awaitRecovery(): void {
    const { HEARTBEAT_RECOVERY_FALSE } = MEvents;
    const isBack = (): boolean => !MHeartbeat.getOfflineGateways().some(({ index }) => index === this.record.index);
    const recovered = this.scope.add(
      MEvents.on(HEARTBEAT_RECOVERY_FALSE, () => {
        if (!isBack()) return;
        recovered.off();
        void this.load();
      }),
    );
    MHeartbeat.beatAtOnce();
  }
}
