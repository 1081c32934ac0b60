/** What the support needs to know of the app and its gateways, without their secrets. */
import { SystemData } from '../../../modules/systemdata';
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { readErrorLog } from '../../core/errors';
import type { GatewayError, GatewayObject, Params, Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import type { GatewayRecord } from '../../core/records';
import { ask, MGateway } from '../../services/gateway';
import { maskedCodes, maskedForSupport } from './masking';

export interface SupportAnswer {
  type: string;
  gw?: string;
  res?: unknown;
  err?: GatewayError;
}

const REQUESTS: [type: string, params?: Params][] = [
  ['GetSI'],
  ['/info'],
  ['getStates', { config: 1 }],
  ['/api/gateways'],
  ['/api/rules'],
  ['/api/actions'],
  ['/api/groups'],
  ['/api/devices'],
  ['/api/states'],
];

export const appInfo = () => ({ appName: CFG.defaults.appName, platform: XC.type, appVersion: APP.version });
export const errorLog = (): unknown => maskedForSupport(readErrorLog());

/** Names are written without the first "&": the mail's reader would take it for the end of the text. */
export function configuration(): unknown {
  const { qrcodes, ...system } = SystemData.load();
  const lists = Object.entries({ ...system, qrcodes: maskedCodes(qrcodes) }).map(([kind, list]) => [
    kind,
    Array.isArray(list) ? list.map(plainName) : list,
  ]);
  const { groups, ...scenes } = SystemData.loadScenes();
  const [first, ...others] = groups;
  return maskedForSupport({
    system: Object.fromEntries(lists),
    scenes: { ...scenes, groups: [{ ...first, macros: first?.macros.map(plainName) }, ...others] },
  });
}

const plainName = <T>(record: T): T => {
  const { name } = record as { name?: unknown };
  return typeof name === 'string' ? { ...record, name: name.replace('&', '') } : record;
};

/** One request after another; what a gateway refuses is told as well. */
export async function askGateway(record: GatewayRecord): Promise<SupportAnswer[]> {
  const gateway = MGateway.getUXA(record)!;
  const answers: SupportAnswer[] = [];
  const note = (type: string, [err, reply]: [GatewayError | null, Reply | undefined]): void => {
    answers.push({
      type,
      gw: record.info.ip,
      ...(err ? { err: maskedForSupport(err) as GatewayError } : { res: maskedForSupport(reply) }),
    });
  };
  for (const [type, params] of REQUESTS) note(type, await ask(gateway, type, params));
  if (MGateway.isK2Plus(record)) note('GetTask', [null, await tasksOfK2Plus(gateway)]);
  else note('GetAll', await ask(gateway, 'GetAll'));
  return answers;
}

const tasksOfK2Plus = (gateway: GatewayObject): Promise<Reply | undefined> =>
  new Promise((resolve) =>
    gateway.executeRequestK2Plus({ XC_FNC: 'GetTask', at: gateway._at }, ({ data }) => resolve(data)),
  );
