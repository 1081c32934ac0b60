/** The rows of Internorm's devices. Fans have to be asked for their mode. */
import { CommandHandler } from '../../../modules/commandhandler';
import { MDemoHandler } from '../../core/modes';
import { ask, MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import {
  ButtonRow,
  ControlRow,
  plainLook,
  StateRow,
  setAndSend,
  shadingLook,
  stateLook,
  UP_STOP_DOWN,
  withUnknown,
} from '../kit/rows';
import { AT_ONCE } from '../reads';
import { FAN_LEVELS } from './fan';

export class MInBlindListItemView extends ButtonRow {
  protected readonly look = shadingLook('positionState', 'shutter', ['off', 'middle', 'on', 'undefined']);
  protected readonly buttons = UP_STOP_DOWN;

  /** Where the user has stopped it, only the blind can tell. */
  protected override readsAfter(command: string) {
    return command === 'stop' ? AT_ONCE : undefined;
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MInFanListItemView extends ControlRow {
  protected readonly look = plainLook('devicetypes', 'fan');

  protected override _renderBottomRow(container: HTMLElement): void {
    this.addModes(container, 'mode', FAN_LEVELS, (mode) =>
      setAndSend(this._device, 'mode', mode, { value: mode }, () => this._commandFailed()),
    );
  }
  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _onRendered(): void {
    super._onRendered();
    const read = (): void => void this.readMode();
    // Only after commands that went well: the notice of a failed one shall not give way to that of a failed reading.
    this.scope.add(CommandHandler.subscribeForDevice(this._device, () => {}, read));
    read();
  }

  /** The fan's answer comes as a state message. */
  private async readMode(): Promise<void> {
    if (MDemoHandler.isDemo()) return;
    const gateway = MGateway.getUXAByDevice(this._device);
    const hasFailed = !gateway || (await ask(gateway, 'inGetState', { adr: this._device.info.address }))[0];
    if (hasFailed && !this.scope.ended) MNoty.warning(text('t_error_getting_states'));
  }
}

export class MIwContactListItemView extends StateRow {
  protected readonly look = withUnknown(stateLook('windowState', 'window'));
}
