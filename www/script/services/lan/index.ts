/** Devices of other vendors on the LAN. */
export { forgetHub, MIpDeviceHandler } from './devices';
export { MIpDevicePollHandler } from './poll';
