/** Speakers that the gateway drives may get a new address from the router: the records follow at the start. */
import { discoverWithTimeout } from '../../../modules/lan/sonos';
import { SystemData } from '../../../modules/systemdata';
import { MDemoHandler } from '../../core/modes';

const SEARCH_TIME = 1000;

export class MSonosUpdateHandler {
  updateAddress(): void {
    const speakers = SystemData.getDevices(({ info }) => info.mod === 'sonos');
    if (!speakers.length || MDemoHandler.isDemo()) return;
    discoverWithTimeout(SEARCH_TIME, (error, players = []) => {
      if (error || MDemoHandler.isDemo()) return;
      for (const { uuid, ip } of players) {
        const moved = speakers.find(({ info }) => info.uuid === uuid && info.address !== ip);
        if (!moved) continue;
        moved.info.address = ip;
        SystemData.saveDevice(moved);
      }
    });
  }
}
