/** Tells the cloud which gateways belong to the account. Only then can devices of outside clouds act in their records. */
import { SystemData } from '../../../modules/systemdata';
import { MDemoHandler } from '../../core/modes';
import { fittingStorage } from '../../core/storage';
import { MLegacyWebserviceHandler } from './legacy';
import { registeredSids } from './sids';

/** Whoever signs in, gets a gateway's id or saves such a record may call: each gateway is registered once. */
export function registerSids(): void {
  if (!fittingStorage.getItem('accountAuth') || MDemoHandler.isDemo()) return;
  const known = registeredSids.list();
  for (const { info } of SystemData.getGateways(({ info: { sys } }) => sys === 'uxa')) {
    if (info.sid && !known.includes(info.sid)) new MLegacyWebserviceHandler().connectSID(info.sid);
  }
}
