/** Detail screens that device families describe by a few fields. */

export { type ReadPlan, untilChanged } from '../../reads';
export { type ButtonLine, type ModeLine, modeLines, ON_OFF, stepButton, UP_STOP_DOWN } from '../buttons';
export type { Level } from '../level';
export { type Look, plainLook, stateLook } from '../looks';
export { setAndSend } from '../send';
export { ButtonScreen } from './button-screen';
export { ControlScreen } from './control-screen';
export type { DialScale } from './dial';
export { DialScreen } from './dial-screen';
export { type LightBar, type LightPart, LightScreen, PRESETS, WHITE } from './light-screen';
export type { MeasureLine } from './measures';
export type { ModeRow } from './modes';
export { PositionScreen, type SliderKind } from './position-screen';
export { ValuesScreen } from './values-screen';
