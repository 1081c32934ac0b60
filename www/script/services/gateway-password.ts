/** Gives a gateway a password. The app must have it afterwards, whatever became of the answer. */
import { CODES, UXAGatewayAdmin } from '../../modules/gateway';
import { type GatewayError, NO_ANSWER } from '../core/gateway';
import type { GatewayRecord } from '../core/records';
import { MGateway } from './gateway';
import { type Answerer, probe, withPassword } from './proof';

export async function givePassword(record: GatewayRecord, pwd: string): Promise<GatewayError | null> {
  const { hash, setConfig } = UXAGatewayAdmin.K2;
  const hasToken = MGateway.getGatewayType(record) !== 'corvane';
  const settings = { pwd, ...(hasToken && { utoken: hash(pwd) }) };
  const error = await new Promise<GatewayError | null>((resolve) =>
    setConfig(MGateway.getUXA(record)!, settings, (refused) => resolve(refused)),
  );
  // When an answer got lost, now or at an earlier attempt, the gateway may have this password already.
  const isOpen = !!error && [NO_ANSWER, CODES.password].includes(error.code) && (await isItsPassword(record, pwd));
  return isOpen ? null : error;
}

/** A gateway without a password is open to any, which proves nothing. */
async function isItsPassword(record: GatewayRecord, password: string): Promise<boolean> {
  const answerTo = (login: object): Promise<Answerer> => {
    const info = { ...record.info, password: undefined, at: undefined, ...login };
    return probe(info, MGateway.getUXA({ ...record, info })!);
  };
  return (await answerTo(withPassword({ sys: 'uxa' }, password))) === 'itself' && (await answerTo({})) === 'refused';
}
