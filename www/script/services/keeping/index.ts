/**
 * Records that gateways keep under a number, and that several phones change: rules, tasks, schedules, scenes, groups,
 * messages, learned remote controls, LAN devices, hubs. A `Keeper` is the one way to change any of them.
 */
export * from './keeper';
export { mergedSet, sameFields } from './lists';
export * from './merge';
export * from './shelf';
export { type CloudWatch, WatchedKeeper } from './watched';
