/** The current state of every device, and whom to tell about changes. */
import { type DeviceRecord, type StateMap, type StateValue, UNKNOWN_STATE } from '../../script/core/records';
import type { Subscription } from '../../script/core/scope';
import { type Moment, States } from './states';
import { Subscribers } from './subscribers';

export abstract class StateStore {
  protected readonly states = new States();
  private readonly subscribers = new Subscribers();

  /** Called when a command was under way during a read: its answer may tell of before or after. */
  protected abstract readOnceMore(device: DeviceRecord): void;

  getCurrentState(key: string): StateValue {
    return this.states.get(...parseKey(key));
  }
  /** News of this moment, such as a message. What a read brings goes through `takeStates`. */
  setState(key: string, value: StateValue): void {
    const [device, name] = parseKey(key);
    this.states.tell(device, name, value);
    this.subscribers.update(device, name, value);
  }
  /** All that are known of a device, by name. */
  getStates({ index }: DeviceRecord): StateMap {
    return Object.fromEntries(this.states.namesOf(index).map((name) => [name, this.states.get(index, name)]));
  }
  setStates(device: DeviceRecord, states: StateMap): void {
    for (const [name, value] of Object.entries(states)) this.setState(`${device.index}:${name}`, value);
  }
  /** Shows what the user has set, until the device tells its state. The command's answer confirms it or takes it back. */
  showState(key: string, value: StateValue): { confirm(): void; takeBack(): void } {
    const [device, name] = parseKey(key);
    const shown = this.states.show(device, name, value);
    this.subscribers.update(device, name, value);
    return {
      confirm: () => this.states.confirm(device, name, shown),
      takeBack: () => {
        if (this.states.takeBack(device, name, shown))
          this.subscribers.update(device, name, this.states.get(device, name));
      },
    };
  }
  deleteDeviceStates(index: number): void {
    this.states.forget(Number(index));
  }
  /** Nothing is known any more, as after a change of the whole configuration. */
  dropStates(): void {
    this.states.clear();
  }

  // What reads bring

  /** To be kept with a read that begins: its answer may be overtaken by newer states. */
  beginRead(): Moment {
    return this.states.now();
  }
  /** What a read brings that was asked for at that moment. */
  takeStates(device: DeviceRecord, states: StateMap, asked: Moment): void {
    const { index } = device;
    const told = Object.entries(states);
    if (told.length && this.states.isDoubtful(index, asked)) return this.readOnceMore(device);
    for (const [name, value] of told) {
      if (this.states.tell(index, name, value, asked)) this.subscribers.update(index, name, value);
    }
  }
  /** The same where all that the device has is told: what isn't among it isn't known any more. */
  replaceStates(device: DeviceRecord, states: StateMap, asked: Moment): void {
    const gone = this.states.namesOf(device.index).map((name) => [name, UNKNOWN_STATE] as const);
    this.takeStates(device, { ...Object.fromEntries(gone), ...states }, asked);
  }

  // Subscriptions

  subscribeForDevice(
    device: DeviceRecord,
    update: (name: string, value?: StateValue) => void,
    refresh?: () => void,
    noConnection?: () => void,
    spinner?: () => void,
  ): Subscription {
    return this.subscribers.add([device], { update, refresh, noConnection, spinner });
  }
  subscribeForStateOnDevices(names: string[], devices: DeviceRecord[], changed: () => void): Subscription {
    return this.subscribers.add(devices, { update: (name) => names.includes(name) && changed() });
  }
  /** Whether something on the screen shows its states. */
  isSeen(index: number): boolean {
    return this.subscribers.has(index);
  }
  clearSubscribers(): void {
    this.subscribers.clear();
  }
  /** Subscribers of these devices draw anew; without devices, everybody's do. */
  refreshSubscribers(devices?: DeviceRecord[]): void {
    if (!devices) return this.subscribers.refreshAll();
    for (const { index } of devices) this.subscribers.notify('refresh', index);
  }
  showSpinnerForSubscribers(devices: DeviceRecord[]): void {
    for (const { index } of devices) this.subscribers.notify('spinner', index);
  }
  showNoConnectionForSubscriber(index: number): void {
    this.subscribers.notify('noConnection', index);
  }
}

/** "12:level"; a bare index is the device's main value, which has no name. */
function parseKey(key: string): [number, string] {
  const [index = '', ...name] = String(key).split(':');
  return [Number(index), name.join(':')];
}
