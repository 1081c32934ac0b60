/** The row of shutters, blinds, curtains and whatever else Homematic moves in front of a window. */
import { type DeviceInfo, isBehindCloud } from '../../core/records';
import { MUI } from '../../ui/mui';
import { type ButtonLine, ButtonRow, type Look, shadingLook, stepButton, type WarningLine } from '../kit/rows';
import type { ReadPlan } from '../reads';
import { readsOfRow } from './arrival';
import { batteryWarning, chosenTarget, failureOf, isIp, stateNamesOf, timeoutWarning } from './names';
import { isInverted, railOf, shadeCommands } from './shade';

/** Only blinds with slats are moved by steps. */
const STEPPED = ['jalousie', 'ip_jalousie'];
/** In percent. */
const STEP = 10;

/**
 * A shade without a rail is drawn by its chosen target, or as a blind if there is none.
 */
function shadeLook(info: DeviceInfo): Look {
  const { position } = stateNamesOf(info);
  const rail = railOf(info);
  if (!rail) {
    return shadingLook(position, chosenTarget(info) ?? 'blind', isInverted(info) ? ['on', 'middle', 'off'] : undefined);
  }
  // A missing direction counts as left to right.
  const side = info._direction === 'rtl' ? 'rtl' : 'ltr';
  // A closed curtain looks the same from both sides, so its last picture has no side; that of a
  // lamella rail has one, for example closed_rtl.
  return rail === 'curtain'
    ? shadingLook(position, 'curtain', [`open_${side}`, `middle_${side}`, 'closed'])
    : shadingLook(position, 'lamella_rail', [`open_${side}`, `middle_${side}`, `closed_${side}`]);
}

function shadeButtons(info: DeviceInfo): readonly ButtonLine[] {
  const { up, down } = shadeCommands(info);
  const [left, right] = railOf(info) ? (['left', 'right'] as const) : (['up', 'down'] as const);
  const moves: ButtonLine[] = [
    [`btn_${left}`, up],
    ['btn_stop', 'stop'],
    [`btn_${right}`, down],
  ];
  // Phones get just the three moves, and so does each shade that is not in STEPPED.
  if (MUI.device === 'phone' || !STEPPED.includes(info.data ?? '')) return moves;
  // Only IP blinds at a gateway are told how far a step goes; classic and cloud ones get no extra
  // value.
  const ext = isIp(info) && !isBehindCloud(info) ? STEP : undefined;
  // The steps sit outside the moves: step up, up, stop, down, step down.
  return [stepButton(`btn_step${left}`, 'stepUp', ext), ...moves, stepButton(`btn_step${right}`, 'stepDown', ext)];
}

export class MHmBlindListItemView extends ButtonRow {
  protected override readonly failure = failureOf(this._device.info);
  protected override readonly untold = 'device_offline';
  /**
   * A getter, as are the buttons, so that a target or direction changed in the settings shows the
   * next time it is read. The warnings below are fixed when the row is built.
   */
  protected get look(): Look {
    return shadeLook(this._device.info);
  }
  protected get buttons(): readonly ButtonLine[] {
    return shadeButtons(this._device.info);
  }
  protected override readonly warnings: readonly WarningLine[] = [
    timeoutWarning(stateNamesOf(this._device.info).timeout),
    ...(this._device.info.data === 'ip_shading' ? [batteryWarning('lowbat')] : []),
  ];

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override readsAfter(command: string): ReadPlan | undefined {
    return this._isCloudDevice ? readsOfRow(command) : undefined;
  }
}
