/** Pulls all shutters of a group to one position. */
import { MShadingSliderView } from '../../ui/controls';
import { el } from '../../ui/dom';
import { MBlindDetailView } from '../details/blind';

/** A group has no position of its own. */
const MIDDLE = 50;

export class MGroupShutterDetailView extends MBlindDetailView {
  protected override _hasPosButton = false;
  protected override _stateText = false;

  protected override retrieveValue(): void {
    this._value = MIDDLE;
  }
  protected override renderSlider(): void {
    const place = el('div', { class: 'device-slider' });
    this.root.append(place);
    new MShadingSliderView()
      .setType('shutter')
      .setStep(this._step)
      .setPositionDisplay(true)
      .setValue(this._value)
      .setCallback((position) => this.send('position', position))
      .render(place);
  }

  protected override _isBlind(): boolean {
    return true;
  }
  protected override _onMoveDown(): void {
    this.send('down');
  }
  protected override _onMoveUp(): void {
    this.send('up');
  }
  protected override _onStop(): void {
    this.send('stop');
  }
}
