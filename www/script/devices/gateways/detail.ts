/** Finds the screen of a gateway, or of a hub that a gateway drives. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import type { View } from '../../core/view';
import { ask, MGateway } from '../../services/gateway';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { hubScreen, isHubType } from './hub-types';

const NOTICE = 9000;

type Found = (view: View | null) => void;

async function make(name: string, record: GatewayRecord): Promise<View | null> {
  const GatewayView = await views.load(name);
  return GatewayView ? new GatewayView(record) : null;
}

/** A hub is set up through its home gateway, so that one has to answer and to be unlocked. */
async function isHomeReady(home: GatewayRecord): Promise<boolean> {
  const gateway = MGateway.getUXA(home);
  if (!gateway) return false;
  const [error, reply] = await busy(null, () => ask(gateway, '/info'));
  if (error) MNoty.warning(text('errorgettingsysteminfo'), NOTICE);
  else if (reply.locked) MNoty.warning(join(home.name, ': ', text('t_info_unlock_gateway')), NOTICE);
  return !error && !reply.locked;
}

export const MGatewayDetailViewFactory = {
  /** Calls back with the screen, or with none for an unknown hub; a gateway that can't be set up now calls nothing. */
  async getView(index: number, found: Found): Promise<void> {
    const [record] = SystemData.getGateways((gateway) => gateway.index === index, true);
    if (!record) return;
    const { sys, hwv, gateway, type } = record.info;
    if (sys === 'alpha2') return found(await make(hubScreen('alpha'), record));
    if (sys !== 'uxa') return;
    if (hwv) return found(await make('MUxaGatewayDetailView', record));
    const home = gateway === undefined ? undefined : MGateway.getGatewayByIndex(gateway);
    if (home && (await isHomeReady(home))) found(isHubType(type) ? await make(hubScreen(type), record) : null);
  },
};
