/** Detail screens that device families describe by a few fields. */

export { type ReadPlan, untilChanged } from '../../reads';
export { type ButtonLine, UP_STOP_DOWN } from '../buttons';
export { type Look, plainLook, stateLook } from '../looks';
export { setAndSend } from '../send';
export { ButtonScreen } from './button-screen';
export { PositionScreen } from './position-screen';
export { type MeasureLine, ValuesScreen } from './values-screen';
