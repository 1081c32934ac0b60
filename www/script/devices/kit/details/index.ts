/** Detail screens that device families describe by a few fields. */

export { type ReadPlan, untilChanged } from '../../reads';
export { type ButtonLine, modeLines, ON_OFF, stepButton, UP_STOP_DOWN } from '../buttons';
export { type Look, plainLook, stateLook } from '../looks';
export { ButtonScreen } from './button-screen';
export { ControlScreen } from './control-screen';
export { DialScreen } from './dial-screen';
export { type LightBar, LightScreen, PRESETS, WHITE } from './light-screen';
export type { ModeRow } from './modes';
export { MBlindDetailView, type SliderKind } from './position-screen';
