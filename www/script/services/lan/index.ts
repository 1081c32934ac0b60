/** Devices of other vendors on the LAN. */
export { MIpDeviceHandler } from './devices';
export { MIpDevicePollHandler, MIpDevicePollHandlerTimer } from './poll';
