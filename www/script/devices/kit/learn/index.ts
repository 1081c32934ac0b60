/** Screens that teach devices in, which device families describe by a few fields. */
export { announceInTurn, announceLast, announceTogether } from './announce';
export { MBaseUxaAddDeviceView, type NewDevice } from './base';
export { needsStick, requireStick, type Stick } from './checks';
export { offerToKeep, pickQrCode, type ReadCode, scanQrCode } from './qrcode';
export { explainMissingRemote, freeAddress, takenAt } from './remote';
export {
  GATEWAY_FULL,
  LearnFailure,
  learned,
  learnedDevice,
  learnWith,
  type Operation,
  registered,
  repeated,
  resultsIn,
  ToldFailure,
} from './request';
export { addChoices, type ChoiceLine, LearnScreen, nameOfKind } from './screen';
export type { Answer, Step } from './step';
