/** Small services between the screens and the gateways. */
export { MCodeUxaDevHandler, sendCode } from './codes';
export { type GroupMember, MDeviceGroupHandler, type MemberRow } from './group-members';
export * from './groups';
export { renameKeys } from './key-names';
export { MRfmHandler } from './radio-mode';
export { MSonosUpdateHandler } from './sonos';
export { MAlertSoundsHandler } from './sounds';
