/** The requests by which a gateway gets to know an EnOcean device; their errors come as reasons to tell the user. */
import { Systems } from '../../../modules/gateway';
import type { Done, GatewayError, GatewayObject, Params, Reply } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { LearnFailure, type LearnOperation, learned, learnedDevice, noteDevices } from '../kit/learn';
import { learnFailureOf } from './errors';

type Request = (gateway: GatewayObject, parameters: Params, done: Done) => void;

const TIMEOUT = 20_000;
const LISTEN = 'LearnSC';

async function answered(
  record: GatewayRecord,
  parameters: Params,
  operation: Request,
  isListening = false,
): Promise<Reply> {
  const gateway = MGateway.getUXA(record);
  if (!gateway) throw new LearnFailure();
  try {
    const ask: LearnOperation = (done) => operation(gateway, parameters, done);
    // With a function the device is known, and something is changed at it.
    const reply = await (parameters.function ? learned(ask) : learnedDevice('ENOCEAN', gateway, ask, { isListening }));
    // The entry that a first step has made is no new device of the next one.
    noteDevices(gateway);
    return reply;
  } catch (error) {
    throw error instanceof LearnFailure ? learnFailureOf(error.reason as GatewayError) : error;
  }
}

const system =
  (name: 'teachin' | 'commission' | 'add') =>
  (gateway: GatewayRecord, parameters: Params): Promise<Reply> =>
    answered(gateway, parameters, Systems.ENOCEAN?.[name]);

const request =
  (name: string) =>
  (gateway: GatewayRecord, parameters: Params, timeout = TIMEOUT): Promise<Reply> =>
    answered(
      gateway,
      { type: 'ENOCEAN', ...parameters },
      (object, values, done) => object._executeRequest(name, values, { timeout }, done),
      name === LISTEN,
    );

/** Waits for the device's teach-in telegram. The time-out is in milliseconds. */
export const learnENOCEAN = request(LISTEN);
/** Teaches the gateway into an actuator in learn mode. */
export const teachinENOCEAN = system('teachin');
/** Takes the device over by its security code (`code`), or changes it (`function: 'CodeChange'`). */
export const remoteCommissioningENOCEAN = system('commission');
/** Makes an entry without a telegram. */
export const addENOCEAN = system('add');
/** Makes an entry for a sensor whose address (`adr`) the user knows. */
export const addSensor = request('addSensor');
