/** The pages of rooms, devices, favourites and gateways. None of them is needed before somebody opens it. */
import { addRoutes, type OpenScreen } from '../ui/routes';

type Pages = typeof import('./lists/pages');
const page =
  (name: keyof Pages): OpenScreen =>
  async (...args) =>
    ((await import('./lists/pages'))[name] as OpenScreen)(...args);

addRoutes({
  'room-list': page('openRoomList'),
  'room-create': page('openRoomEditor'),
  'room-edit': page('openRoomEditor'),
  'room-settings': page('openRoomOrder'),
  'devicetype-list': page('openDeviceTypes'),
  'device-settings': page('openDeviceSettings'),
  favorites: page('openFavorites'),
  'gateways-list': page('openGateways'),
});
