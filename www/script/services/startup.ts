/** After the sign-in: brings the stored gateways, and what is known of them, up to date. */
import { CFG } from '../core/config';
import { MDemoHandler } from '../core/modes';
import type { RequestFailure } from '../core/operations';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { MAccountHandler, registerSids } from './account';
import { prepareAlarm } from './alarm';
import { MCloudHandler } from './cloud';
import { delayOffers, type FirmwareOffer, findOffers, isDelayed, resetDelay } from './firmware/offers';
import { MGateway, uxaGateways } from './gateway';
import { MHeartbeat } from './heartbeat';
import { MGatewayExtenderHandler } from './primaries';
import { refreshGateway } from './refresh';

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
    const success = (): void => {
      // Who has signed out, or in as somebody else, asks for himself.
      if (account.getAuth() === auth) refreshAll(offered);
    };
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

  registerSids = registerSids;

  /** After another configuration was loaded: what it says of the gateways may be old. */
  checkLoaded(): void {
    this.update();
    this.checkForPrimary();
    // Where its devices are reached is told by the cloud alone.
    this.refreshCloudGateway();
  }

  checkForPrimary(): void {
    if (MGateway.hasPrimaryCandidates()) void new MGatewayExtenderHandler().checkRoles();
  }

  /** The cloud's stand-in among the gateways, where the user has one. */
  refreshCloudGateway(): void {
    new MCloudHandler().updateCloudGateway(undefined, true);
  }
}

type Offered = (gateway: GatewayRecord, offers: FirmwareOffer[]) => void;

/** By index the gateways that were out of reach at the start, and whom to tell of firmware for them. */
const late = new Map<number, Offered>();

function refreshAll(offered: Offered): void {
  if (MDemoHandler.isDemo()) return;
  late.clear();
  for (const record of uxaGateways()) void refresh(record, offered);
}

async function refresh(record: GatewayRecord, offered: Offered): Promise<void> {
  late.delete(record.index);
  if (await refreshGateway(record, (offers) => offered(record, offers))) return;
  late.set(record.index, offered);
  if (CFG.defaults.hasAlarm2 && MGateway.hasAlarm2(record)) MEvents.trigger(MEvents.ALARM_UPDATE);
}

function catchUp(): void {
  for (const record of MHeartbeat.getReturnedGateways()) {
    const offered = late.get(record.index);
    if (offered) void refresh(record, offered);
  }
}
MEvents.on(MEvents.HEARTBEAT_OK, MEvents.HEARTBEAT_FAILED, catchUp);

export const MStartUpHandler = new StartUpHandler();
