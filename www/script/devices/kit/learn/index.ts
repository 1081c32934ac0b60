/** Screens that teach devices in, which device families describe by a few fields. */
export { announceInTurn, announceLast, announceTogether } from './announce';
export type { NewDevice } from './base';
export { requireStick, type Stick } from './checks';
export { noteDevices } from './found';
export { offerToKeep, pickQrCode, scanQrCode } from './qrcode';
export { explainMissingRemote, freeAddress, takenAt } from './remote';
export {
  GATEWAY_FULL,
  LearnFailure,
  type LearnOperation,
  learned,
  learnedDevice,
  learnWith,
  registered,
  resultsIn,
  ToldFailure,
} from './request';
export { type ChoiceLine, LearnScreen, nameOfKind } from './screen';
export type { Step, StepAnswer } from './step';
