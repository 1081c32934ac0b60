/** Two modes of the whole app: the demo with its built-in home, and reaching the gateways through the cloud. */
import { SystemData } from '../../modules/systemdata';
import type { StateValue } from './records';
import { guarded, type Subscription } from './scope';
import { storage } from './storage';

const REMOTE_MODE_KEY = 'isInRemote';

class RemoteHandler {
  readonly _REMOTE_MODE_KEY = REMOTE_MODE_KEY;
  _isRemote = storage.getItem(REMOTE_MODE_KEY) === 'true';
  /** Commands on their second try go by the cloud, whatever the user's switch says. */
  private retries = 0;
  private readonly followers = new Set<() => void>();

  isRemote(): boolean {
    return (this._isRemote || this.retries > 0) && this.isRemoteAvailable();
  }
  /** The same without those second tries. */
  isChosen(): boolean {
    return this._isRemote && this.isRemoteAvailable();
  }
  toggleRemote(): void {
    this._isRemote = !this._isRemote;
    storage.setItem(REMOTE_MODE_KEY, this._isRemote);
    for (const follow of [...this.followers]) guarded(follow);
  }
  /** The user's switch has been turned, by himself or by the app: the gateways are reached on another way. */
  onSwitch(follow: () => void): Subscription {
    this.followers.add(follow);
    return { unsubscribe: () => void this.followers.delete(follow) };
  }
  isRemoteAvailable(): boolean {
    return this.isCloudAccessActivated();
  }
  isCloudAccessActivated(): boolean {
    return (
      SystemData.getGateways((gateway) => gateway.info.sys === 'uxa' && !!gateway.info._cloudAccessActive).length > 0
    );
  }
  /** Lasts for `milliseconds` and is never stored, so that nothing of it outlives the command. */
  useCloudFor(milliseconds: number): void {
    this.retries++;
    setTimeout(() => this.retries--, milliseconds);
  }
  /** The icon's path; it shows the user's switch, not its effect. */
  resolveStateIcon(): string {
    return `icons/remote/remote-${this._isRemote ? 'on' : 'off'}.png`;
  }
}

/** What the demo needs of the layers above it; the start-up object fills it in. */
interface DemoHooks {
  setState(key: string, value: StateValue): void;
  dropStates(): void;
  openDashboard(): void;
  startUI(): void;
}

class DemoHandler {
  _isDemo = false;
  readonly _exludedInDemo = ['settings', 'task-list', 'login', 'alarm', 'add-device', 'scene-list', 'elero-sync-prg'];
  _cloudDemoStates: Record<string, unknown> = {};
  hooks!: DemoHooks;

  isDemo(): boolean {
    return this._isDemo;
  }
  excludedInDemo(page: string): boolean {
    return this._exludedInDemo.includes(page);
  }
  /** The user's configuration stays where it is stored: the demo lives in memory and ends with the app. */
  async startDemo(): Promise<void> {
    const { demoConfig, demoStates, cloudDemoStates } = await import('./demo');
    if (this._isDemo) return;
    this._isDemo = true;
    SystemData.enterDemo(structuredClone(demoConfig));
    this.hooks.dropStates();
    for (const [key, value] of demoStates) this.hooks.setState(key, value);
    this._cloudDemoStates = cloudDemoStates;
    this.hooks.openDashboard();
  }
  exitDemo(): void {
    this._isDemo = false;
    this.hooks.dropStates();
    SystemData.leaveDemo();
    this.hooks.startUI();
  }
  _getCloudStates(): Record<string, unknown> {
    return this._cloudDemoStates;
  }
}

export const MRemoteHandler = new RemoteHandler();
export const MDemoHandler = new DemoHandler();
