/** Takes a device off its gateway. The record in the app is another matter. */
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../core/gateway';
import { XC } from '../../core/host';
import type { DeviceRecord } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, busyUntilLeft, LEFT } from '../../ui/overlay';
import { confirmed } from '../confirm';

export interface Removal {
  /** Asks after every failure whether the device goes all the same, not only when it wasn't reached. */
  isStrict?: boolean;
  /** Told when the gateway failed and the device goes all the same. */
  failure?: TextKey;
  /** What the user has to do at the device while the gateway forgets it. */
  waiting?: TextKey;
  /** The gateway has just not answered another question. */
  isSilent?: boolean;
  /** Called first when the gateway has not forgotten the device. */
  failed?(error: GatewayError): void;
}

/** The gateway could not reach the device, and so did not forget it. */
const NOT_UNLEARNED = '010002';

/** As long as for any question. Only gateways that listen are given the time that the user needs at the device. */
const SILENT_PATIENCE = 10_000;

const unlearn = (device: DeviceRecord, isSilent: boolean): Promise<GatewayError | null> =>
  new Promise((resolve) => {
    const done = (error: unknown): void => resolve(error as GatewayError | null);
    SystemData.removeDevices(({ index }) => index === device.index, { records: false, unlearn: true, done });
    if (isSilent) setTimeout(() => done(gatewayError(NO_ANSWER, 'the gateway is silent')), SILENT_PATIENCE);
  });

/**
 * False when the gateway keeps the device and the user wants to keep it too. He may also leave before the gateway has
 * answered: `late` is called when it has forgotten the device after all.
 */
export async function unlearned(
  device: DeviceRecord,
  gateway: GatewayObject | null,
  { isStrict = false, failure, waiting = 'pleasewait', isSilent = false, failed }: Removal,
  late: () => void,
): Promise<boolean> {
  const answer = unlearn(device, isSilent);
  const error = await busyUntilLeft(text(waiting), answer);
  if (!error) return true;
  if (error === LEFT) {
    void answer.then((refusal) => refusal || late());
    return false;
  }
  failed?.(error);
  const system = gateway && devicemanager.getSystem(device.info, gateway._gateway);
  const force = error.code === NOT_UNLEARNED ? system?.forceDelSensor : undefined;
  if (!force && !isStrict) {
    if (failure) MNoty.warning(text(failure));
    return true;
  }
  XC.debugf(`SystemData: unlearn device error: ${error.code} ${error.msg}`);
  if (!(await confirmed(text('t_err_delete_device')))) return false;
  const address = device.info.address ?? '';
  if (gateway && force) await busy(null, () => new Promise<void>((done) => force(gateway, address, () => done())));
  return true;
}
