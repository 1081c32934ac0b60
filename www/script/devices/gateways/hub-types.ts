/** What lists and settings know of each kind of hub. Its family has the rest. */
import type { HubType } from '../../core/config';

/** Its picture, and the screen on which it is set up. */
export const HUBS: Record<HubType, readonly [picture: string, screen: string]> = {
  alpha: ['gateway_einrichten/moehlenhoff.png', 'MAlphaGatewayDetailView'],
  fritz: ['gateway_einrichten/fritzbox.png', 'MFritzGatewayDetailView'],
  hautau: ['gateway_einrichten/hautau.png', 'MHautauGatewayDetailView'],
  junghome: ['gateway_einrichten/junghome.png', 'MJungHomeGatewayDetailView'],
};

export const isHubType = (type = ''): type is HubType => Object.hasOwn(HUBS, type);
export const hubPicture = (type: HubType): string => HUBS[type][0];
export const hubScreen = (type: HubType): string => HUBS[type][1];
/** The screen that adds one, which its family offers. */
export const addingScreen = (type: HubType) => `add-${type}` as const;
