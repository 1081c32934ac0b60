/** The row of a speaker, whether the home gateway drives it or the phone itself. */
import { CommandHandler } from '../../../modules/commandhandler';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import { own } from '../../core/own';
import type { DeviceCommand, StateMap, StateValue } from '../../core/records';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openApp } from '../../ui/outside';
import { imageButton } from '../buttons';
import { MIpListItem, plainLook, setAndSend, stepButton } from '../kit/rows';
import { NO_READS } from '../reads';
import { commandOf, isTrue } from '../state-control';

const APP = 'sonos://';
/** What the speaker would tell after these commands. */
const TOLD: Record<string, [state: string, value: StateValue]> = {
  play: ['state', 'playing'],
  pause: ['state', 'paused'],
  stop: ['state', 'stopped'],
  mute: ['muted', true],
  unmute: ['muted', false],
};

export class MSonosIpListItemView extends MIpListItem {
  protected readonly look = plainLook('player', 'non_mute');
  protected override readonly failure = 'request_error';
  /** Right after a command a speaker still tells what it was at. */
  protected override readonly reads = NO_READS;
  /** In front of the volume, where the line above is short. */
  protected readonly hasMuteBelow: boolean = MUI.device === 'phone';
  /** Only the phone's own network leads to a speaker that the phone drives. */
  private readonly isOutOfReach = this._device.info.sys === 'sonos' && MRemoteHandler.isChosen();

  protected override _getSubtitle(): string {
    return 'Sonos Player';
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    const controls = el('div', { class: 'speaker-controls' });
    container.append(controls);
    this.addButtons(controls, [stepButton('icons/player/previous.png', 'previous'), ['icons/player/stop.png', 'stop']]);
    this.addToggle(controls, 'state', (state) => (state === 'playing' ? 'pause' : 'play'));
    this.addButtons(controls, [stepButton('icons/player/next.png', 'next')]);
    const mute = this.hasMuteBelow ? container : controls;
    this.addToggle(mute, 'muted', (muted) => (isTrue(muted) ? 'unmute' : 'mute'));
    this.addLevel(container, { state: 'volume' }, (volume) => this.setVolume(volume));
  }
  /** The button shows what a tap does. */
  private addToggle(container: HTMLElement, state: string, commandFor: (value: unknown) => string): void {
    const button = imageButton('icons/player/play.png')
      .setCallback(() => this.send(commandFor(this._states.get(state))))
      .render(container);
    this.follow(state, (value) => {
      const command = commandFor(value);
      button.updateImg(`icons/player/${command === 'unmute' ? 'non_mute' : command}.png`);
    });
  }

  /** The buttons change at once. */
  protected override send(value: string, ext?: DeviceCommand['ext']): void {
    const told = own(TOLD, value);
    if (!told) return super.send(value, ext);
    setAndSend(this._device, ...told, commandOf(value, ext), () => this._commandFailed(), this.showWaiting);
  }

  /** Who turns a muted speaker up wants to hear it. Somebody else may have muted it. */
  private setVolume(volume: number): void {
    this.send('volume', String(volume));
    if (MDemoHandler.isDemo()) return;
    const unmute = this.scope.guard((_error: unknown, states?: StateMap) => {
      if (volume && isTrue(states?.muted)) this.send('unmute');
    });
    CommandHandler.getStatesForDevice(this._device, unmute);
  }

  protected override _onRendered(): void {
    super._onRendered();
    if (this.isOutOfReach) this._showMessage(text('cloud_control_error'));
    else if (!MDemoHandler.isDemo()) this._updateStates();
  }

  /** No gateway tells that a speaker is out of reach which the phone drives itself. */
  protected override _updateStates(): void {
    if (this._device.info.sys !== 'sonos') return super._updateStates();
    const told = this.scope.guard((error: unknown) => error && MNoty.warning(text('request_error')));
    CommandHandler.getStatesForDevice(this._device, told);
  }

  /** The speakers' own app has the playlists. */
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _canOpenDetail(): boolean {
    return true;
  }
  protected override _openDeviceDetail(): void {
    openApp(APP, 'opening_sonos_app');
  }
}

/** The same row in homes without a gateway for speakers. */
export class MSonosListItemView extends MSonosIpListItemView {
  protected override readonly hasMuteBelow = false;
}
