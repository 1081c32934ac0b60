/** The detail screens of RT blinds, which a phone needs for their steps. */
import { type ButtonLine, ButtonScreen } from '../kit/details';
import { FULL_WAY, look, RT_STEPS, STEP_LEFT, STEP_RIGHT } from './looks';

export class MRtBlindDetailListItemView extends ButtonScreen {
  protected override readonly look = look;
  protected readonly commands: readonly ButtonLine[] = FULL_WAY;
  protected override readonly steps: readonly ButtonLine[] = this._device.info.data === 'jalousie' ? RT_STEPS : [];
}

export class MRtErfalBlindDetailListItemView extends MRtBlindDetailListItemView {
  protected override readonly commands: readonly ButtonLine[] = [
    ['btn_left', 'fullUp'],
    ['btn_stop', 'stop'],
    ['btn_right', 'fullDown'],
  ];
  /**
   * Replaces the choice by "data" in the base class: an Erfal jalousie whose target is not
   * "lamella" gets no steps. The two buttons send the same steps as RT_STEPS, "up" for left and
   * "down" for right.
   */
  protected override readonly steps = this._device.info._target === 'lamella' ? [STEP_LEFT, STEP_RIGHT] : [];
}
