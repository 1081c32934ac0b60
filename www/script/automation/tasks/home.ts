/** What the cards of a task know of the gateway that will run it. Lists that have to be asked for are loaded once. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord, GatewayInfo, GatewayRecord } from '../../core/records';
import { MPushHandler, type PushDevice } from '../../services/account/push';
import { askList, MGateway } from '../../services/gateway';
import { type DeviceElement, MSensorElements } from '../model/elements';
import { filterNotifications, type NotificationAction } from '../model/messages';
import type { Offer, Use } from '../model/offers';
import { conversionOf, inShownUnit } from '../model/units';

/** A phone that gets push messages, and the address by which the service reaches it. */
type PushReceiver = PushDevice & { endpoint: string };

const DEVICES: Record<Use, (gateway: GatewayRecord) => DeviceElement[]> = {
  trigger: MSensorElements.getTriggerDevices,
  condition: MSensorElements.getConditionDevices,
  action: MSensorElements.getActionDevices,
};

/** Some devices are listed twice: as one behind the gateway, and by an address of their own. */
const isFirst = ({ index }: DeviceElement, place: number, all: DeviceElement[]): boolean =>
  all.findIndex((device) => device.index === index) === place;

export class TaskHome {
  readonly uxa: GatewayObject;
  readonly isKx: boolean;
  private readonly offered: Partial<Record<Use, DeviceElement[]>> = {};
  /** None until they have been read. */
  receivers?: PushReceiver[];
  private messages?: NotificationAction[];
  private sounds?: string[];

  constructor(readonly gateway: GatewayRecord) {
    this.uxa = MGateway.getUXA(gateway)!;
    this.isKx = MGateway.isKx(gateway);
  }

  devices(use: Use): DeviceElement[] {
    this.offered[use] ??= DEVICES[use](this.gateway)
      .filter(isFirst)
      .map((device) => ({
        ...device,
        events: device.events.map((offer) => inShownUnit(offer, conversionOf(device.info, offer.ref.value))),
      }));
    return this.offered[use];
  }
  get players(): DeviceRecord[] {
    return SystemData.getDevices(({ info }) => devicemanager.kindOf(info).sounder === 'player');
  }
  /** Outside clouds and the gateway speak to each other only with its cloud access. */
  get reachesClouds(): boolean {
    const { _cloudAccessActive, _token }: GatewayInfo = this.gateway.info;
    return !!(_cloudAccessActive && _token);
  }

  // Each of these rejects when the list can't be read.

  async readReceivers(): Promise<PushReceiver[]> {
    this.receivers ??= await promised<PushReceiver[]>((done) =>
      MPushHandler.getPushDevices((error, list) => done(error, (list ?? []) as PushReceiver[])),
    );
    return this.receivers;
  }
  async readMessages(): Promise<NotificationAction[]> {
    if (this.messages) return this.messages;
    const [error, actions] = await askList(this.uxa, '/api/actions');
    if (error) throw error;
    this.messages = filterNotifications(actions);
    return this.messages;
  }
  async readSounds(): Promise<string[]> {
    if (this.sounds?.length) return this.sounds;
    const files = await promised<unknown>((done) => this.uxa.getFiles('', done));
    this.sounds = Array.isArray(files) ? files.filter((path) => String(path).includes('.mp3')) : [];
    return this.sounds;
  }
}

export const offerOf = (device: DeviceElement | undefined, event: unknown): Offer | undefined =>
  device?.events.find(({ ref }) => String(ref.value) === String(event));
