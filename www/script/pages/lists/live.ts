/**
 * The states of the devices on a page. They are read when it opens and whenever they may be old, until each gateway, hub
 * and cloud has answered; meanwhile the rows of those that don't say so.
 */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { homeOf, isSameIndex } from '../../../modules/systemdata/identity';
import { groupBy } from '../../core/format';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import { type DeviceRecord, type GatewayRecord, isBehindCloud } from '../../core/records';
import type { Scope } from '../../core/scope';
import { readUntilTold } from '../../devices/reads';
import { isFailureNew } from '../../devices/state-control';
import { MGateway, tellProtected } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { MIpDevicePollHandler } from '../../services/lan';
import { onMissedNews, whileUntold } from '../../services/news';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { refreshElero } from './elero';
import { isOnTopPage } from './shown';

const GATEWAY = 'gateway';
/** The gateway, hub or cloud that tells a device's states. Each is read by itself, so that none holds up the others. */
function sourceOf(device: DeviceRecord): string {
  const { index, info } = device;
  if (isBehindCloud(info)) return 'clouds';
  return CommandHandler.drivers.has(info.sys) ? `device ${index}` : `${GATEWAY} ${info.gateway}`;
}
/** Devices that take seconds to tell their states. */
const isSlow = (device: DeviceRecord): boolean =>
  isBehindCloud(device.info) || !!devicemanager.speechOf(device.info).isSlow;

export class LiveStates {
  /** Devices that are being asked, and those that tell nothing: their rows say so, also those drawn later. */
  private readonly marks = new Map<number, 'asked' | 'lost'>();
  private readonly readings = new Map<string, Scope>();
  private readonly poller = new MIpDevicePollHandler();
  private isReadingElero = false;

  /** `marked` hears when it is known of other devices whether they tell their states. */
  constructor(
    private readonly scope: Scope,
    private readonly page: HTMLElement,
    private readonly devices: () => DeviceRecord[],
    private readonly marked: () => void = () => {},
  ) {
    scope.onEnd(() => this.poller.destroy());
    const ifSeen = (read: () => void) => () => void (isOnTopPage(page) && read());
    const behindGateways = (): DeviceRecord[] => this.devices().filter((device) => !isBehindCloud(device.info));
    onMissedNews(
      scope,
      ifSeen(() => this.readAll(this.devices())),
    );
    whileUntold(
      scope,
      ifSeen(() => this.readAll(behindGateways())),
    );
  }

  /** Some devices on the LAN are asked regularly as long as they are shown. */
  poll(): void {
    this.poller.destroy();
    for (const device of this.devices()) this.poller.register(device);
  }

  /** The user wants to see what is there now. */
  read(): void {
    const devices = this.devices();
    const isReadable = (device: DeviceRecord): boolean => !MDemoHandler.isDemo() || isBehindCloud(device.info);
    for (const device of devices.filter(isReadable)) {
      if (isSlow(device)) this.marks.set(device.index, 'asked');
      else if (isKnownOffline(device)) this.marks.set(device.index, 'lost');
    }
    CommandHandler.refreshSubscribers();
    for (const device of devices) this.showMark(device);
    this.readAll(devices, true);
    void this.readElero(devices.filter(({ info }) => devicemanager.speechOf(info).isAskedByRadio));
  }

  isLost = ({ index }: DeviceRecord): boolean => this.marks.get(index) === 'lost';

  showMark(device: DeviceRecord): void {
    const mark = this.marks.get(device.index);
    if (mark === 'asked') CommandHandler.showSpinnerForSubscribers([device]);
    if (mark === 'lost') CommandHandler.showNoConnectionForSubscriber(device.index);
  }

  /** A gateway that doesn't answer is told when the user has asked, or when that is new. */
  private readAll(devices: DeviceRecord[], isAsked = false): void {
    let hasTold = false;
    const tell = async (gateway?: GatewayRecord): Promise<void> => {
      if (hasTold) return;
      hasTold = true;
      if (gateway && (await tellProtected(gateway))) return;
      if (isOnTopPage(this.page) && !isFailureNew()) MNoty.warning(text('t_error_getting_states'));
    };
    // The network may need a moment longer than the app to wake up.
    const patience = isAsked ? 1 : 2;
    for (const [source, group] of Object.entries(groupBy(devices, sourceOf))) {
      this.readings.get(source)?.end();
      const reading = this.scope.child();
      this.readings.set(source, reading);
      let failures = 0;
      const isNews = source.startsWith(GATEWAY) && (isAsked || !group.some(this.isLost));
      void readUntilTold(group, reading, (missed) => {
        // Whoever comes back to the page has it read anew.
        if (!isOnTopPage(this.page)) return reading.end();
        this.mark(group, missed);
        if (missed.length && ++failures === patience && isNews)
          void tell(MGateway.getGatewayByIndex(homeOf(group[0]!.info)));
      });
    }
  }

  private mark(asked: DeviceRecord[], missed: DeviceRecord[]): void {
    const lost = new Set(missed);
    const isUncovered = (device: DeviceRecord): boolean => !lost.has(device) && this.marks.delete(device.index);
    CommandHandler.refreshSubscribers(asked.filter(isUncovered));
    for (const device of missed) {
      this.marks.set(device.index, 'lost');
      this.showMark(device);
    }
    this.marked();
  }

  private async readElero(devices: DeviceRecord[]): Promise<void> {
    if (!devices.length || this.isReadingElero || MDemoHandler.isDemo()) return;
    this.isReadingElero = true;
    try {
      await refreshElero(devices, this.scope);
    } finally {
      this.isReadingElero = false;
    }
  }
}

function isKnownOffline({ info }: DeviceRecord): boolean {
  if (MRemoteHandler.isRemote()) return false;
  return MHeartbeat.getOfflineGateways().some(({ index }) => isSameIndex(info.gateway, index));
}
