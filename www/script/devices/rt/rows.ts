/** The rows of RT devices. What they do can be seen at the window, so a failed command tells nothing. */
import { own } from '../../core/own';
import { MUI } from '../../ui/mui';
import { type ButtonLine, ButtonRow, stepButton, UP_STOP_DOWN } from '../kit/rows';
import { FULL_WAY, look, RT_STEPS, STEP_LEFT, STEP_RIGHT } from './looks';

const SWITCH: readonly ButtonLine[] = [
  ['btn_on', 'moveUp'],
  ['btn_off', 'moveDown'],
];
const LEFT_STOP_RIGHT: readonly ButtonLine[] = [
  ['btn_left', 'moveUp'],
  ['btn_stop', 'stop'],
  ['btn_right', 'moveDown'],
];

const isTablet = (): boolean => MUI.device === 'tablet';

/** By the kind of the device; a tablet has room for the steps too. */
const buttons: Record<string, () => readonly ButtonLine[]> = {
  switch: () => SWITCH,
  shutter: () => UP_STOP_DOWN,
  awning: () => UP_STOP_DOWN,
};
const stepping = (): readonly ButtonLine[] => (isTablet() ? [...RT_STEPS, ...FULL_WAY] : FULL_WAY);
for (const kind of ['jalousie', 'honey', 'double_roller', 'pleated']) buttons[kind] = stepping;

export class MRtShadingListItemView extends ButtonRow {
  protected readonly look = look;
  protected override _states = this.silentStates();

  protected get buttons(): readonly ButtonLine[] {
    return own(buttons, this._device.info.data)?.() ?? [];
  }
  /** A tablet shows them in the row, a phone on the detail screen. */
  protected get hasSteps(): boolean {
    return this._device.info.data === 'jalousie';
  }
  protected override _hasDetailView(): boolean {
    return !isTablet() && this.hasSteps;
  }
  protected override _onEdit(): void {
    super._onEdit();
    if (this.hasSteps && !isTablet()) this._showDetailView();
    else this._hideDetailView();
  }
}

export class MRtErfalShadingListItemView extends MRtShadingListItemView {
  protected override get hasSteps(): boolean {
    return this._device.info._target === 'lamella';
  }
  protected override get buttons(): readonly ButtonLine[] {
    return this.hasSteps && isTablet() ? [STEP_LEFT, ...LEFT_STOP_RIGHT, STEP_RIGHT] : LEFT_STOP_RIGHT;
  }
}

export class MRtLightListItemView extends ButtonRow {
  protected readonly look = look;
  protected override _states = this.silentStates();
  protected readonly buttons: readonly ButtonLine[] = [
    ...SWITCH,
    stepButton('btn_up', 'dimUp'),
    stepButton('btn_down', 'dimDown'),
  ];
}
