/** What every detail screen of a device has: its states, its commands, and a notice when one fails. */
import { CommandHandler } from '../../../modules/commandhandler';
import { NO_ANSWER } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import { type DeviceCommand, type DeviceRecord, isBehindCloud, isKnown, type StateValue } from '../../core/records';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { onMissedNews, whileUntold } from '../../services/news';
import type { TextKey } from '../../texts/keys';
import type { MImageBtnView } from '../../ui/buttons';
import { type Child, el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { imageButton } from '../buttons';
import { Followed } from '../follow';
import { planReads, type ReadPlan } from '../reads';
import { commandOf, MStateControl } from '../state-control';
import { waitingMark } from '../waiting';

/** Milliseconds. */
const BETWEEN_TRIES = 5000;
const LONGEST_COVER = 5000;

export abstract class DeviceScreen extends View {
  protected readonly _states: MStateControl;
  /** Behind a cloud or a LAN hub: nobody reports its states, and it may be out of reach. */
  protected readonly isBehindHub: boolean;
  /** How the device is read after a command, where that isn't as usual: see `reads.ts`. */
  protected readonly reads?: ReadPlan;
  /** For devices that first have to be woken up to tell their states. */
  protected readonly refreshes: boolean = false;
  /** For devices whose list shows what the screen has left them at only when they are asked once more. */
  protected readonly readsWhenLeft: boolean = false;
  /** Without it, the screen goes on showing what is known when the device can't be read. */
  protected readonly tellsSilence: boolean = true;
  /** Told when a command has failed; "%s" stands for the device's name. With null, only the controls go back. */
  protected readonly failure: TextKey | null = 'error_device_not_reachable';
  private readonly followed = new Followed((state) => this._states.get(state));
  private message?: HTMLElement;
  private screen?: HTMLElement;
  private asking?: Scope;
  protected readonly showWaiting = waitingMark(this.scope, () => this.screen);

  constructor(protected readonly _device: DeviceRecord) {
    super();
    this.isBehindHub = isBehindCloud(_device.info) || !!_device.info.mod;
    this._states = new MStateControl(_device, () => this._commandFailed(), this.showWaiting);
  }

  // States

  /** Draws what shows a state, now and, once the screen is registered for updates, whenever the state changes. */
  protected follow(state: string, draw: (value: StateValue) => void): void {
    this.followed.add(state, draw);
  }
  /** Redraws what shows this state. */
  protected _onUpdate(name: string, _value?: StateValue): void {
    this.followed.update(name);
  }
  /** For screens that show live states; ends with the screen. */
  protected _registerForStateUpdates(): void {
    this.scope.add(CommandHandler.subscribeForDevice(this._device, (name, value) => this._onUpdate(name, value)));
    this.scope.add(planReads(this._device, (command) => this.readsAfter(command)));
  }

  /** Asks the device what it is at, once everything is drawn into `root`. */
  protected fetchStates(root: HTMLElement): void {
    const { _device: device, isBehindHub } = this;
    this.screen = root;
    if (this.refreshes) CommandHandler.execute(device.index, { value: 'refresh' }, true);
    const isBlank = this.followed.states.length > 0 && !this.followed.states.some((s) => isKnown(this._states.get(s)));
    if (isBehindHub && isBlank) {
      this.showMessage(root, el('img', { class: 'spin', src: MUI.icon('icons/refresh.png') }));
      if (!isBehindCloud(device.info)) this.scope.after(LONGEST_COVER, () => root.classList.remove('covered'));
    }
    this.askStates(root);
    const again = (): void => this.askStates(root);
    onMissedNews(this.scope, again);
    // A silent cloud may take longer to fail than the time between two looks.
    if (!isBehindCloud(device.info)) whileUntold(this.scope, again);
    if (this.readsWhenLeft) this.scope.onEnd(() => CommandHandler.getStatesForDevice(device));
  }
  /** Whoever doesn't answer is asked until he does. Behind a gateway, the device may take commands meanwhile. */
  private askStates(root: HTMLElement): void {
    this.asking?.end();
    const asking = this.scope.child();
    this.asking = asking;
    CommandHandler.getStatesForDevice(
      this._device,
      asking.guard((error) => {
        this.hideMessage();
        const isSilent = this.isBehindHub ? !!error : error?.code === NO_ANSWER && !MDemoHandler.isDemo();
        if (!isSilent || !this.tellsSilence) return;
        this.showMessage(root, text('no_connection'));
        root.classList.toggle('covered', isBehindCloud(this._device.info));
        asking.after(BETWEEN_TRIES, () => this.askStates(root));
      }),
    );
  }
  private showMessage(root: HTMLElement, content: Child): void {
    this.message = el('div', { class: 'device-message', role: 'status' }, content);
    root.append(this.message);
    root.classList.add('covered');
  }
  private hideMessage(): void {
    this.message?.remove();
    this.screen?.classList.remove('covered');
  }

  // Commands

  /** The same for every device: the command handler knows the way through its gateway, its hub or its cloud. */
  protected send(value: string, ext?: DeviceCommand['ext']): void {
    this._states.exec(commandOf(value, ext));
  }
  /** Where the command decides how long the device takes. */
  protected readsAfter(_command: string): ReadPlan | undefined {
    return this.reads;
  }
  /** The notice comes also when the user has left the screen. The controls go back to the known states. */
  protected _commandFailed(): void {
    if (this.failure) MNoty.about(this._device.index).warning(text(this.failure, { '%s': this._device.name }));
    if (this.scope.ended) return;
    for (const state of new Set(this.followed.states)) this.followed.update(state);
  }

  protected addButton(row: HTMLElement, icon: string, callback: () => void): MImageBtnView {
    return imageButton(icon).setCallback(callback).render(row);
  }
}
