/** The gateway on which something new is made. */
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { askOne } from '../editor/ask';
import { carryOut } from '../editor/carry-out';

/** Whether it answers and is unlocked. The user is told otherwise. */
export const isReady = async (gateway: GatewayRecord): Promise<boolean> =>
  !!(await carryOut({ gateway, waiting: null, request: async () => true }));

/** Where there are several, the user chooses. */
export async function chooseGateway(records: GatewayRecord[]): Promise<GatewayRecord | undefined> {
  const index =
    records.length > 1
      ? await askOne(MGateway.getGatewayList(records, true), { title: text('t_error_gw_select') })
      : records[0]?.index;
  const chosen = records.find((record) => record.index === index);
  return chosen && (await isReady(chosen)) ? chosen : undefined;
}
