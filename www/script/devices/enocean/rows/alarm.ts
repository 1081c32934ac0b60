/** Eltako's alarm, which is armed and set off from its row, and its siren, which has a screen of its own. */
import type { MImageBtnView } from '../../../ui/buttons';
import { imageButton } from '../../buttons';
import { ControlRow, type Look, stateLook } from '../../kit/rows';
import { isTrue } from '../../state-control';

const heard = stateLook('alarm', 'siren');
/** A siren tells nothing until it has sounded, and is quiet until then. */
const siren: Look = { ...heard, picture: (info, alarm) => heard.picture(info, alarm === '?' ? 'ok' : alarm!) };

export class MEltakoAlarmListItemView extends ControlRow {
  private readonly isSiren = this._device.info.data === 'eltako_siren';
  protected readonly look = this.isSiren ? siren : heard;

  protected override _isKnown(): boolean {
    return this.isSiren || super._isKnown();
  }
  protected override _hasDetailView(): boolean {
    return this.isSiren;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (this.isSiren) return;
    const add = (picture: string, command: string): MImageBtnView =>
      imageButton(picture)
        .setCallback(() => this.send(command))
        .render(container);
    const arm = add('buttons/btn_a.png', 'activate');
    const disarm = add('buttons/btn_d.png', 'deactivate');
    add('icons/player/play.png', 'triggerAlarm');
    this.follow('active', (active) => {
      const isArmed = isTrue(active);
      arm.updateImg(`buttons/btn_a${isArmed ? '' : '_inactive'}.png`);
      disarm.updateImg(`buttons/btn_d${isArmed ? '_inactive' : ''}.png`);
    });
  }
}
