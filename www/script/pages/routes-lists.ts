/** The pages of rooms, devices, favourites and gateways. None of them is needed before somebody opens it. */
import { addRoutes } from '../ui/routes';

const pages = () => import('./lists/pages');

addRoutes({
  'room-list': async (options) => (await pages()).openRoomList(options),
  'room-create': async () => (await pages()).openRoomEditor(),
  'room-edit': async (...room) => (await pages()).openRoomEditor(...room),
  'room-settings': async () => (await pages()).openRoomOrder(),
  'devicetype-list': async () => (await pages()).openDeviceTypes(),
  'device-settings': async (device) => (await pages()).openDeviceSettings(device),
  favorites: async () => (await pages()).openFavorites(),
  'gateways-list': async (addGateway) => (await pages()).openGateways(addGateway),
});
