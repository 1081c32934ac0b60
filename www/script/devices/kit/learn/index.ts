/** Screens that teach devices in, which device families describe by a few fields. */
export { announceInTurn } from './announce';
export { MBaseUxaAddDeviceView, type NewDevice } from './base';
export { explainMissingRemote, freeAddress } from './remote';
export { LearnFailure, learned, learnWith } from './request';
export { type ChoiceLine, LearnScreen } from './screen';
