/** Rows that device families describe by a few fields. */
export { sensorWarnings } from '../../rows/sensor';
export { type ButtonLine, UP_STOP_DOWN } from '../buttons';
export { type Look, onOffLook, onOrOff, plainLook, shadingLook, shownAs, stateLook } from '../looks';
export { type ReadPlan, untilChanged } from '../reads';
export { ButtonRow } from './button-row';
export { DimmerRow } from './dimmer-row';
export { StateRow, type ValueLine, type WarningLine } from './state-row';
export { SwitchRow } from './switch-row';
