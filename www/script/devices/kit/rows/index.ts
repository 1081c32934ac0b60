/** Rows that device families describe by a few fields. Each is made with its device, and what else it needs is there. */

export { type ReadPlan, untilChanged, untilReads } from '../../reads';
export {
  type ButtonLine,
  type ModeLine,
  ON_OFF,
  ON_OFF_PICTURES,
  stepButton,
  UP_STOP_DOWN,
  upStopDown,
} from '../buttons';
export type { Level } from '../level';
export {
  foundLook,
  type Look,
  onOffLook,
  onOrOff,
  plainLook,
  shadingLook,
  shownAs,
  stateLook,
  withUnknown,
} from '../looks';
export { setAndSend } from '../send';
export { ButtonRow } from './button-row';
export { ControlRow } from './control-row';
export { DimmerRow } from './dimmer-row';
export { MIpListItem } from './lan-row';
export { MSensorListItemView } from './sensor-row';
export { type MarkLine, StateRow, type TileLine, type ValueLine, type WarningLine } from './state-row';
export { SwitchRow } from './switch-row';
export { MTempListItemView } from './temperature-row';
