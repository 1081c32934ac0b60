/** The gateway on which something new is made. */
import type { GatewayRecord } from '../../core/records';
import { MGateway, takesChanges } from '../../services/gateway';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { askOne } from '../editor/ask';

/** Whether it answers and is unlocked. The app is covered meanwhile, and the user is told otherwise. */
export const isReady = (gateway: GatewayRecord): Promise<boolean> => busy(null, () => takesChanges(gateway));

/** Where there are several, the user chooses. */
export async function chooseGateway(records: GatewayRecord[]): Promise<GatewayRecord | undefined> {
  const index =
    records.length > 1
      ? await askOne(MGateway.getGatewayList(records, true), { title: text('t_error_gw_select') })
      : records[0]?.index;
  const chosen = records.find((record) => record.index === index);
  return chosen && (await isReady(chosen)) ? chosen : undefined;
}
