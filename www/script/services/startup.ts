/** After the sign-in: finds the stored gateways in the network again and brings them, and what is known of them, up to date. */
import { CFG } from '../core/config';
import { address } from '../core/format';
import { MDemoHandler } from '../core/modes';
import type { RequestFailure } from '../core/operations';
import type { GatewayRecord } from '../core/records';
import { request } from '../core/web';
import { MEvents } from '../ui/events';
import { MAccountHandler, registeredSids } from './account';
import { prepareAlarm } from './alarm';
import { MCloudHandler } from './cloud';
import { delayOffers, type FirmwareOffer, findOffers, isDelayed, resetDelay } from './firmware/offers';
import { MGateway, sameMac, uxaGateways } from './gateway';
import { MGatewayExtenderHandler } from './primaries';
import { refreshGateway } from './refresh';
import { searchNetwork } from './search';

export interface AvailableUpdate {
  info: FirmwareOffer[];
  gateway: GatewayRecord;
}

class StartUpHandler {
  /** Each run has a list of its own, so that a slow one adds nothing to its successor's. */
  private _updates: AvailableUpdate[] = [];

  update(): void {
    const updates: AvailableUpdate[] = [];
    this._updates = updates;
    const offered = (gateway: GatewayRecord, info: FirmwareOffer[]): void => {
      if (!info.length || isDelayed(gateway) || updates !== this._updates) return;
      updates.push({ info, gateway });
      MEvents.trigger(MEvents.UXA_UPDATE_AVAILABLE);
    };
    const account = new MAccountHandler();
    const auth = account.getAuth();
    const success = (): void => void findGateways(offered);
    // Without the account service the gateways at home are there all the same; only a refused login ends it.
    const failure = ({ status }: RequestFailure): void => {
      if (status < 400 || status >= 500) success();
    };
    if (auth) account.loginWithAuth(auth, account.isPermanentlyLoggedIn(), { success, failure }, true);
  }

  /** The list itself: the update dialog takes out what the user has dealt with. */
  getAvailableUpdates = (): AvailableUpdate[] => this._updates;
  delayUpdate = delayOffers;
  resetDelayUpdate = resetDelay;

  /** Calls back only when the update service has answered. */
  checkForGatewayUpdate(
    record: GatewayRecord,
    ccVersion: string | null | undefined,
    done: (offers: FirmwareOffer[]) => void,
  ): void {
    findOffers(record, ccVersion).then(done, () => {});
  }

  initAlarmRules(record?: GatewayRecord | null, done?: () => void): void {
    void prepareAlarm(record).then(done);
  }

  /** Tells the cloud which gateways belong to the account. */
  registerSids(): void {
    const Authorization = new MAccountHandler().getAuth();
    if (!Authorization) return;
    const known = registeredSids.list();
    const sids = uxaGateways().map(({ info }) => info.sid);
    for (const sid of sids) {
      if (!sid || known.includes(sid)) continue;
      const url = address`${CFG.links.cloudServer}/service/connectSID?sid=${sid}`;
      request({ url, headers: { Authorization } }).catch(() => {});
    }
  }

  /** After another configuration was loaded: what it says of the gateways may be old. */
  checkLoaded(): void {
    this.update();
    this.checkForPrimary();
  }

  checkForPrimary(): void {
    if (MGateway.hasPrimaryCandidates()) void new MGatewayExtenderHandler().checkRoles();
  }

  /** The cloud's stand-in among the gateways, where the user has one. */
  refreshCloudGateway(): void {
    new MCloudHandler().updateCloudGateway(undefined, true);
  }
}

async function findGateways(offered: (gateway: GatewayRecord, offers: FirmwareOffer[]) => void): Promise<void> {
  const found = await searchNetwork();
  if (MDemoHandler.isDemo()) return;
  for (const record of uxaGateways().filter(({ info }) => info.mac)) {
    const isFound = found.some(({ MAC }) => sameMac(MAC, record.info.mac));
    if (isFound) void refreshGateway(record, found, (offers) => offered(record, offers));
    else if (CFG.defaults.hasAlarm2 && MGateway.hasAlarm2(record)) MEvents.trigger(MEvents.ALARM_UPDATE);
  }
}

export const MStartUpHandler = new StartUpHandler();
