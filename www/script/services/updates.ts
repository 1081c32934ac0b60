/** Receives the gateways' state messages and turns them into device states. */
import { CommandHandler } from '../../modules/commandhandler';
import {
  devicemanager,
  EventListener,
  isAlarmRule,
  startGateway1901Listener,
  startGatewayEventListener,
} from '../../modules/gateway';
import { devicesMeant, gatewaysAt } from '../../modules/systemdata/identity';
import type { MessageKind, StateMessage } from '../core/gateway';
import { XC } from '../core/host';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';

interface Sender {
  address?: string;
}
type Monitor = (message: StateMessage, sender: Sender, kind: MessageKind) => void;

/** Radio types whose state messages are read. "HMFHT" sends them too, but for the gateway alone. */
const STATE_TYPES = ['ENOCEAN', 'HM', 'CM', 'WR', 'IW', 'MIP', 'CL', 'F3', 'BL', 'ER', 'ERFAL'];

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
    const senders = sender.address ? gatewaysAt(sender.address) : null;
    if (!this.isListening || !received || senders?.length === 0) return;
    // Console lines are plain text and belong to no device.
    const message = kind === 'K2PLUS_MESSAGE' ? received : mergeDevice({ ...received }, senders);
    this._monitor?.(message, sender, kind);
    try {
      dispatch(message, sender, senders, kind);
    } catch (error) {
      // A message that can't be read changes no state; the next one may.
      XC.debugf(`Unreadable gateway message: ${error}`, 'warn');
    }
    if (message.type === 'RULE' && isAlarmRule(message.id)) MEvents.trigger(MEvents.ALARM_UPDATE);
  };
}

/** The gateways from which a message may come; none when it doesn't say where it was sent. */
type Senders = readonly GatewayRecord[] | null;

/** The message takes over the fields of the device that it names on the sending gateway. */
function mergeDevice(message: StateMessage, senders: Senders): StateMessage {
  const [device] = message.sid && senders ? devicesMeant(message, senders) : [];
  return device ? Object.assign(message, device.info, { adr: device.info.address }) : message;
}

function dispatch(message: StateMessage, sender: Sender, senders: Senders, kind: MessageKind): void {
  const { type = '', gateway } = message;
  const places = senders ?? (gateway === undefined ? null : [{ index: gateway }]);
  if (kind === 'EVT') storeEvent(message, places);
  else if (kind === 'K2PLUS_MESSAGE') {
    CommandHandler.refreshUpdateStates?.(message as unknown as string, sender.address ?? '');
  } else if (kind === 'STA' && STATE_TYPES.includes(type)) {
    for (const device of devicesMeant(message, places)) {
      CommandHandler.setStates(device, devicemanager.decodeStates(device.info, message));
    }
  }
}

/** Events are telegrams: each radio system finds the address and the states in them. */
function storeEvent(message: StateMessage, places: Parameters<typeof devicesMeant>[1]): void {
  const { type, data } = message;
  const system = devicemanager.getSystem({ sys: 'uxa', type });
  if (!system?._handleUdpState) return;
  const adr = system._resolveAddress ? addressIn(system._resolveAddress(data)) : addressIn(data, ADDRESS_LENGTH);
  for (const device of devicesMeant({ type: type === 'FS' ? 'FS20' : type, adr }, places)) {
    CommandHandler.setStates(device, system._handleUdpState(device.info, message));
  }
}

/** A telegram as text begins with the address. */
const ADDRESS_LENGTH = 8;

function addressIn(data: unknown, length?: number): string {
  if (typeof data === 'object' && data) return String((data as { address?: string }).address ?? '');
  return String(data ?? '').slice(0, length);
}

export const MUpdateHandler = new UpdateHandler();
