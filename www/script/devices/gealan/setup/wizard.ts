/** The frame of the fan's setup: its steps, and the Wi-Fi network that the phone has to be in for them. */
import type { Fan } from '../../../../modules/lan/gealan';
import type { Scope } from '../../../core/scope';
import type { View } from '../../../core/view';
import { areaOf } from '../../../services/joining';
import { text } from '../../../ui/markup';
import { busy } from '../../../ui/overlay';
import { MStepsView } from '../../../ui/widgets';
import type { NewDevice } from '../../kit/learn/base';
import { joinWifi, type Login, tellNotJoined } from '../wifi';

interface SetupOptions {
  $root: HTMLElement;
  /** Where the fan is to be. */
  room: number;
  scope: Scope;
}

/** A phone that has just joined a network can't use it yet. */
const SETTLING = 3000;

export class MGealanFanSetupPage {
  /** The host takes the phone from network to network. Otherwise the user does. */
  _inAutoConnectMode = false;
  /** The network that the phone was last told to join. */
  loginData: Login | null = null;
  private readonly steps: MStepsView;

  constructor(private readonly options: SetupOptions) {
    this.steps = new MStepsView(options.scope);
  }

  onStart(first: View): void {
    this.steps.render(this.options.$root).add(first);
  }
  /** `isPointOfNoReturn` takes out the steps before this one. */
  open(step: View, isPointOfNoReturn = false): void {
    this.steps.add(step).next(null, isPointOfNoReturn);
  }
  /** False at the first step. */
  back(): boolean {
    return !!this.steps.prev();
  }
  restart(): void {
    this.steps.setStep(0);
  }

  /**
   * Phones go back to a network with internet as soon as they can, so each talk with the fan begins by joining its
   * network again. False when that failed: the user has been told.
   */
  async _connectWifi(login?: Login): Promise<boolean> {
    if (!this._inAutoConnectMode) return true;
    this.loginData = login ?? this.loginData;
    const { $root, scope } = this.options;
    const join = async () => {
      const answer = await joinWifi(this.loginData ?? { ssid: '', password: '' });
      if (!answer.error) await scope.pause(SETTLING);
      return answer;
    };
    const answer = await busy(text('connectingToFan'), join, areaOf($root));
    if (answer.error && !scope.ended) tellNotJoined(answer);
    return !answer.error && !scope.ended;
  }

  /** The record of a fan that the phone drives itself; the gateway's is made from it. */
  getDevice({ name, _ip, _port, _username, _password, _mac }: Fan, home?: Login): NewDevice {
    const info = {
      sys: 'gealan',
      type: 'fan',
      ip: _ip,
      port: _port,
      username: _username,
      password: _password,
      mac: (_mac ?? '').replaceAll(':', '').toUpperCase(),
      ssid: home?.ssid ?? '',
    };
    return { name: name || _ip, room: this.options.room, info };
  }
}
