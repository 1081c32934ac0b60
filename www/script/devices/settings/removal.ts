/** Takes a device off its gateway. The app's record is deleted by the caller. */
import { devicemanager } from '../../../modules/gateway';
import { type Listed, listedDevices } from '../../../modules/gateway/kit/addresses';
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { GONE, isOnLan, lanId, renewLanIds } from '../../../modules/systemdata/identity/lan';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../core/gateway';
import { XC } from '../../core/host';
import type { DeviceRecord } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, busyUntilLeft, LEFT } from '../../ui/overlay';
import { confirmed } from '../confirm';

export interface Removal {
  /** Asks after every failure whether the device goes all the same, not only when it wasn't reached. */
  isStrict?: boolean;
  /** What the user has to do at the device while the gateway forgets it. */
  waiting?: TextKey;
  /** The gateway has just not answered another question. */
  isSilent?: boolean;
  /** Called first when the gateway has not forgotten the device. */
  failed?(error: GatewayError): void;
}

/** The gateway could not reach the device, and so did not forget it. */
const NOT_UNLEARNED = '010002';

/** Milliseconds, as for any question: only a gateway that answers gets the time that the user needs at the device. */
const SILENT_PATIENCE = 10_000;

const unlearn = (device: DeviceRecord, isSilent: boolean): Promise<GatewayError | null> =>
  new Promise((resolve) => {
    const done = (error: unknown): void => resolve(error as GatewayError | null);
    SystemData.removeDevices(({ index }) => index === device.index, { records: false, unlearn: true, done });
    if (isSilent) setTimeout(() => done(gatewayError(NO_ANSWER, 'the gateway is silent')), SILENT_PATIENCE);
  });

async function isKept(gateway: GatewayObject, { info }: DeviceRecord): Promise<boolean> {
  // What the gateway told last may be older than the deletion.
  if (isOnLan(info)) await renewLanIds(gateway);
  return new Promise((resolve) => {
    if (isOnLan(info)) return lanId(gateway, { ...info, id: undefined }, (error) => resolve(error?.code !== GONE));
    const isIt = ({ type, adr }: Listed): boolean => isSame(type, info.type) && isSame(adr, info.address);
    listedDevices(gateway, (error, entries) => resolve(!!error || entries.some(isIt)));
  });
}

/** Where only the answer got lost, the gateway has deleted the device. Otherwise the user is told, as it may come back. */
async function tellIfKept(gateway: GatewayObject | null, device: DeviceRecord): Promise<void> {
  if (gateway && (await isKept(gateway, device))) MNoty.warning(text('error_device_maybe_kept', device.name), false);
}

/**
 * False when the gateway keeps the device and the user wants to keep it too. He may also leave before the gateway has
 * answered: `late` is called when it has forgotten the device after all.
 */
export async function unlearned(
  device: DeviceRecord,
  gateway: GatewayObject | null,
  { isStrict = false, waiting = 'pleasewait', isSilent = false, failed }: Removal,
  late: () => void,
): Promise<boolean> {
  const system = gateway && devicemanager.getSystem(device.info, gateway._gateway);
  const forceAfter = ({ code }: GatewayError) => (code === NOT_UNLEARNED ? system?.forceDelSensor : undefined);
  const goesAllTheSame = (refusal: GatewayError): boolean => !isStrict && !forceAfter(refusal);

  const answer = unlearn(device, isSilent);
  const error = await busyUntilLeft(text(waiting), answer);
  if (!error) return true;
  if (error === LEFT) {
    void answer.then((refusal) => {
      // Nobody is there to be asked.
      if (refusal && !goesAllTheSame(refusal)) return MNoty.warning(join(device.name, ': ', text('errordeletedev')));
      if (refusal) void tellIfKept(gateway, device);
      late();
    });
    return false;
  }
  failed?.(error);
  if (!goesAllTheSame(error)) {
    XC.debugf(`SystemData: unlearn device error: ${error.code} ${error.msg}`);
    if (!(await confirmed(text('t_err_delete_device')))) return false;
    const address = device.info.address ?? '';
    const force = forceAfter(error);
    if (gateway && force) await busy(null, () => new Promise<void>((done) => force(gateway, address, () => done())));
  }
  void tellIfKept(gateway, device);
  return true;
}
