/** The row of a Zigbee lamp: a switch and, where it can be dimmed, its brightness. */
import { type DeviceCommand, isKnown, type StateValue } from '../../core/records';
import { ControlRow, type Look, setAndSend } from '../kit/rows';
import { commandsOf } from './commands';

/** Until a lamp says otherwise it counts as on: most are taught in right after they were switched on. */
const isOn = (value: StateValue): boolean => value === 'on' || !isKnown(value);

export class MZigbeeLightListItemView extends ControlRow {
  protected readonly look: Look = {
    states: ['onoff'],
    picture: (_info, value = '?') => `icons/light/${isOn(value) ? 'on' : 'off'}.png`,
  };
  protected override readonly reads = { waits: [2000] };
  private showLevel?: (level: number) => void;

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'onoff', isOn);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (!commandsOf(this._device.info).has('dimTo')) return;
    this.showLevel = this.addLevel(container, { state: 'level' }, (level) =>
      this.switchTo(level > 0, { value: 'dimTo', ext: level }),
    );
  }
  /** A lamp that is off gives no light, whatever its level will be. */
  protected override turn(on: boolean): void {
    this.showLevel?.(on ? Number(this._states.get('level')) || 0 : 0);
    this.switchTo(on, { value: on ? 'on' : 'off' });
  }
  /** The lamp is asked for its state only a while after a command. */
  private switchTo(on: boolean, command: DeviceCommand): void {
    const failed = (): void => this._commandFailed();
    setAndSend(this._device, 'onoff', on ? 'on' : 'off', command, failed, this.showWaiting);
  }
}
