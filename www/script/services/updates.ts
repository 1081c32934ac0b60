/** Receives the gateways' state messages and turns them into device states. */
import { CommandHandler } from '../../modules/commandhandler';
import {
  devicemanager,
  EventListener,
  Systems,
  startGateway1901Listener,
  startGatewayEventListener,
} from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import type { MessageKind, StateMessage } from '../core/gateway';
import { XC } from '../core/host';
import type { DeviceRecord, StateMap } from '../core/records';
import { MEvents } from '../ui/events';
import { ALARM_RULE_IDS } from './alarm-rules';
import { isBehind } from './gateway';

interface Sender {
  address?: string;
}
type Monitor = (message: StateMessage, sender: Sender, kind: MessageKind) => void;

/** Radio types whose state messages are read. "HMFHT" sends them too, but for the gateway alone. */
const STATE_TYPES = ['HM', 'CM', 'WR', 'IW', 'MIP', 'CL', 'F3', 'BL', 'ER', 'ERFAL'];
/** Their states come as one coded text. */
const CODED_TYPES = ['HM', 'IW', 'ER', 'WR'];

class UpdateHandler {
  private isListening = false;
  private _monitor: Monitor | null = null;
  private _updateSocketError = false;

  /** A listener that is open or opening stays as it is; one that could not be opened gets another try. */
  openSocket(): void {
    if (this.isListening) XC.debugf('Started to open a new socket with an existing one.');
    this.isListening = true;
    startGatewayEventListener(this._onUpdate, this._onOpen);
    startGateway1901Listener(this._onOpen);
  }
  stopSocket(done?: () => void): void {
    this.isListening = false;
    EventListener.stop();
    EventListener.stopPort1901();
    done?.();
  }
  /** False once the port that the K2+ firmware update needs was found taken. */
  isUpdateSocketOpen = (): boolean => !this._updateSocketError;
  setMonitor(monitor: Monitor): void {
    this._monitor = monitor;
  }
  clearMonitor(): void {
    this._monitor = null;
  }

  private readonly _onOpen = (error?: { message?: string } | null): void => {
    if (!error || !this.isListening) return;
    XC.debugf(`Error starting Socket: ${error.message}`, 'warn');
    if (error.message?.includes('1905')) this._updateSocketError = true;
    else MEvents.trigger(MEvents.SOCKET_OPEN_FAILED);
  };

  readonly _onUpdate = (received: StateMessage | null, sender: Sender, kind: MessageKind): void => {
    if (!this.isListening || !received || !isFromKnownGateway(sender)) return;
    // Console lines are plain text and belong to no device.
    const message = kind === 'K2PLUS_MESSAGE' ? received : mergeDevice({ ...received }, sender);
    this._monitor?.(message, sender, kind);
    try {
      if (dispatch(message, sender, kind)) return;
    } catch (error) {
      // A message that can't be read changes no state; the next one may.
      XC.debugf(`Unreadable gateway message: ${error}`, 'warn');
    }
    if (message.type === 'RULE' && (ALARM_RULE_IDS as readonly number[]).includes(Number(message.id))) {
      MEvents.trigger(MEvents.ALARM_UPDATE);
    }
  };
}

function isFromKnownGateway({ address }: Sender): boolean {
  return !address || SystemData.getGateways((record) => record.info.ip === address).length > 0;
}

const gatewayAt = (device: DeviceRecord, address: string): boolean =>
  SystemData.getGateways((record) => isBehind(device, record) && record.info.ip === address).length === 1;

/** The message takes over the fields of the one device that it names on the sending gateway. */
function mergeDevice(message: StateMessage, { address }: Sender): StateMessage {
  if (!message.sid) return message;
  const isElero = message.type?.toLowerCase() === 'er';
  const named = isElero
    ? SystemData.findDevices('address', message.adr ?? '')
    : SystemData.findDevices('sid', message.sid);
  const device = address ? named.find((candidate) => gatewayAt(candidate, address)) : undefined;
  return device ? Object.assign(message, device.info, { adr: device.info.address }) : message;
}

/** True when nothing else may look at the message. */
function dispatch(message: StateMessage, sender: Sender, kind: MessageKind): boolean {
  if (kind === 'EVT') storeLegacyStates(message);
  else if (kind === 'K2PLUS_MESSAGE') {
    CommandHandler.refreshUpdateStates?.(message as unknown as string, sender.address ?? '');
  } else if (kind === 'STA' && message.type === 'ENOCEAN') {
    storeK2PlusStates(message);
    return true;
  } else if (kind === 'STA' && STATE_TYPES.includes(message.type ?? '')) {
    if (message._ver !== 'k2+') storeKxStates(message);
    else if (message.type === 'HM') storeK2PlusStates(message);
  }
  return false;
}

const devicesOf = ({ type, adr }: StateMessage): DeviceRecord[] =>
  SystemData.findDevices('address', adr ?? '').filter((device) => device.info.type === type);

const store = (device: DeviceRecord, states: StateMap): void => {
  for (const [name, value] of Object.entries(states)) CommandHandler.setState(`${device.index}:${name}`, value);
};

function storeK2PlusStates(message: StateMessage): void {
  if (typeof message.state !== 'object') return;
  for (const device of devicesOf(message)) store(device, message.state);
}

function storeKxStates(message: StateMessage): void {
  const { type = '', state, gateway } = message;
  const devices = devicesOf(message).filter(
    ({ info }) => type !== 'ER' || gateway === undefined || Number(info.gateway) === Number(gateway),
  );
  const isCoded = typeof state === 'string' && CODED_TYPES.includes(type);
  for (const device of type === 'WR' ? devices.slice(0, 1) : devices) {
    const states = isCoded ? Systems[type]?._handleState?.(device.info, message) : state;
    if (typeof states === 'object') store(device, states);
  }
}

function storeLegacyStates(message: StateMessage): void {
  const type = message.type === 'FS' ? 'FS20' : message.type;
  const system = devicemanager.getSystem({ sys: 'uxa', type: message.type });
  if (!system?._handleUdpState) return;
  const address = system._resolveAddress
    ? addressIn(system._resolveAddress(message.data))
    : addressIn(message.data, ADDRESS_LENGTH);
  const [device] = SystemData.findDevices('address', address).filter((candidate) => candidate.info.type === type);
  if (device) store(device, system._handleUdpState(device.info, message));
}

/** A telegram as text begins with the address. */
const ADDRESS_LENGTH = 8;

function addressIn(data: unknown, length?: number): string {
  if (typeof data === 'object' && data) return String((data as { address?: string }).address ?? '');
  return String(data ?? '').slice(0, length);
}

export const MUpdateHandler = new UpdateHandler();
