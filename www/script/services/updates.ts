/** Receives the gateways' state messages and turns them into device states. */
import { CommandHandler } from '../../modules/commandhandler';
import {
  devicemanager,
  EventListener,
  isAlarmRule,
  startGateway1901Listener,
  startGatewayEventListener,
} from '../../modules/gateway';
import { senderIn } from '../../modules/gateway/kit/radio';
import { macAt } from '../../modules/gateway/presence';
import { devicesMeant, gatewaysAt } from '../../modules/systemdata/identity';
import type { MessageKind, StateMessage } from '../core/gateway';
import { XC } from '../core/host';
import type { GatewayRecord } from '../core/records';
import { logMessage } from '../core/requestlog';
import { guarded, type Subscription } from '../core/scope';
import { MEvents } from '../ui/events';
import { sameMac, uxaGateways } from './gateway';

interface Sender {
  address?: string;
}
type Listener = 'events' | 'states';
type Monitor = (message: StateMessage, sender: Sender, kind: MessageKind) => void;

class UpdateHandler {
  private isListening = false;
  private _monitor: Monitor | null = null;
  private _updateSocketError = false;
  /** Those that could not be opened, as the user has been told. */
  private readonly failed = new Set<Listener>();
  private readonly followers = new Set<() => void>();

  constructor() {
    // Whatever has taken the port may have ended since.
    MEvents.on(MEvents.HEARTBEAT_OK, MEvents.HEARTBEAT_FAILED, () => this.isListening && this.listen());
  }

  /** A listener that is open or opening stays as it is; one that could not be opened gets another try. */
  openSocket(): void {
    if (this.isListening) XC.debugf('Started to open a new socket with an existing one.');
    this.isListening = true;
    this.failed.clear();
    this.listen();
  }
  private listen(): void {
    startGatewayEventListener(this._onUpdate, (error) => this._onOpen('events', error));
    startGateway1901Listener((error) => this._onOpen('states', error));
  }
  /** A listener that could not be opened has been opened after all: messages were missed. */
  onReopened(follow: () => void): Subscription {
    this.followers.add(follow);
    return { unsubscribe: () => void this.followers.delete(follow) };
  }
  stopSocket(done?: () => void): void {
    this.isListening = false;
    EventListener.stop();
    EventListener.stopPort1901();
    done?.();
  }
  /** False while the port that the K2+ firmware update needs is taken. */
  isUpdateSocketOpen = (): boolean => !this._updateSocketError;
  setMonitor(monitor: Monitor): void {
    this._monitor = monitor;
  }
  clearMonitor(): void {
    this._monitor = null;
  }

  private _onOpen(listener: Listener, error?: { message?: string } | null): void {
    if (!this.isListening) return;
    const isUpdatePort = !!error?.message?.includes('1905');
    if (listener === 'events') this._updateSocketError = isUpdatePort;
    if (!error) {
      if (this.failed.delete(listener)) for (const follow of [...this.followers]) guarded(follow);
      return;
    }
    XC.debugf(`Error starting Socket: ${error.message}`, 'warn');
    const isKnown = this.failed.has(listener);
    this.failed.add(listener);
    if (!isKnown && !isUpdatePort) MEvents.trigger(MEvents.SOCKET_OPEN_FAILED);
  }

  readonly _onUpdate = (received: StateMessage | null, sender: Sender, kind: MessageKind): void => {
    logMessage(sender.address, received);
    const senders = sender.address ? gatewaysHeardAt(sender.address) : null;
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

/** Who has told there who it is, or else whose stored address it is: gateways may have exchanged theirs. */
function gatewaysHeardAt(address: string): GatewayRecord[] {
  const mac = macAt(address);
  if (!mac) return gatewaysAt(address);
  const isThere = ({ info }: GatewayRecord): boolean => (info.mac ? sameMac(info.mac, mac) : info.ip === address);
  return uxaGateways().filter(isThere);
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
  } else if (kind === 'STA' && devicemanager.speechOf(type).tellsStates) {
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
  const adr = senderIn(String(data ?? ''), system);
  // Messages call some systems otherwise than records do.
  for (const device of devicesMeant({ type: system.DM.TYPE, adr }, places)) {
    CommandHandler.setStates(device, system._handleUdpState(device.info, message));
  }
}

export const MUpdateHandler = new UpdateHandler();
