/** How a gateway comes into the home's network and into the app, for all screens that lead there. */
export { askPassword, readGateway, unlocked } from './access';
export { CredentialsView, HomeNetworkView, JoiningView, NetworkListView } from './screens';
export { findByMac, isOwnRouter } from './search';
export { areaOf, illustration, networkName, type SheetButton, searching, sheet, sheetButtons, showFor } from './sheet';
export { isStored, modelKeyOf, storeGateway } from './storing';
export { type Credentials, sendCredentials } from './wifi';
