/** The rows of FX3 receivers, which tell nothing. A button sends the code of the key that was learned for it. */
import { fx3Command, fx3DimCommand } from '../../../modules/gateway/systems/fx3';
import { type ButtonLine, ButtonRow, DimmerRow, ON_OFF_PICTURES, plainLook } from '../kit/rows';

export class MFx3SwitchListItemView extends ButtonRow {
  protected readonly look = plainLook('switch');
  protected readonly buttons: readonly ButtonLine[] = ON_OFF_PICTURES;

  protected override send(key: string): void {
    const command = fx3Command(this._device.info, key);
    if (command) super.send(command);
    else this._commandFailed();
  }
}

export class MFx3BlindListItemView extends MFx3SwitchListItemView {
  protected override readonly look = plainLook('shutter');
  protected override readonly buttons: readonly ButtonLine[] = [
    ['btn_up', 'up'],
    ['btn_down', 'down'],
  ];
}

/** The row alone knows how bright the light is. */
export class MFx3DimmerSwitchListItemView extends DimmerRow {
  protected override readonly level = 'state';
  protected override readonly onOff = ON_OFF_PICTURES;
  private reached = 0;
  protected readonly look = {
    states: [],
    picture: () => (this.reached > 0 ? 'icons/dimmer/on.png' : 'icons/dimmer/off.png'),
  };

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.showLevel?.(this.reached);
  }
  protected override _isKnown(): boolean {
    return true;
  }
  protected override dimTo(level: number): void {
    const value = fx3DimCommand(this._device.info);
    if (!value) return this._commandFailed();
    this._states.exec({ value, ext: level }, () => {
      this.reached = level;
      this._refreshIcon();
    });
  }
  /** Whatever is read, nothing is told of it. */
  override refresh(): void {
    super.refresh();
    this.showLevel?.(this.reached);
  }
}
