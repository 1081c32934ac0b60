/** The steps of a restore, in the order in which they run. Each runs when the backup has something for it. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { isRecord } from '../../../modules/gateway/replies';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { type GatewayError, gatewayError, NO_ANSWER, type Params, type Reply } from '../../core/gateway';
import { writeGatewayFile } from '../gateway-files';
import { restoreDevices, restoreHomematicIp, restoreTasks } from './entries';
import type { Backup } from './reads';
import type { RestoreSession } from './session';

// biome-ignore lint/suspicious/noExplicitAny: each step knows the form of its own data.
type Data = any;
export interface Step {
  name: string;
  /** What the backup has for this step; nothing leaves the step out. */
  data(backup: Backup): Data;
  run(session: RestoreSession, data: Data): Promise<void>;
}

/** A gateway that lacked a file or a list has said so in its place. */
const memberOf = (backup: Backup, name: string): Reply | undefined => (backup[name]?.XC_ERR ? undefined : backup[name]);

/** Lists are restored from their end. The backup itself stays whole: a second restore needs it again. */
const fromEnd = <T>(entries: T[]): T[] => (Array.isArray(entries) ? entries.filter(isRecord).reverse() : []);

const file = (name: string, path: string, result: string): Step => ({
  name,
  data: (backup) => memberOf(backup, name),
  async run(session, content) {
    session.note(await session.carryOut(() => writeGatewayFile(session.gateway, path, content)), result);
  },
});

const records = (name: string, kind: 'act' | 'grp' | 'rle' | 'dev' | 'gtw'): Step => ({
  name,
  data: (backup) => memberOf(backup, name),
  async run(session, entries: Record<string, Params>) {
    for (const [id, data] of fromEnd(Object.entries(entries))) {
      if (!isRecord(data)) continue;
      session.note(await session.add(recordPath(kind, id), data, 'POST'), { [kind]: { id, data } });
    }
  },
});

/** Devices answer only to the radio addresses that they know. */
const radio = (name: string, type: string, result: string, read: (info: Reply) => unknown): Step => ({
  name,
  data: ({ getsi }) => getsi && read(getsi),
  async run(session, adr) {
    const restore = (): Promise<[GatewayError | null]> =>
      new Promise((resolve) =>
        UXAGatewayAdmin.K2.restoreAdr(session.gateway, type, adr, ({ data, error }) =>
          resolve([data ? null : (error ?? gatewayError(NO_ANSWER, 'no reply'))]),
        ),
      );
    session.note(await session.carryOut(restore), { restoreAdr: result }, name);
  },
});

const setting = (name: string, request: string, read: (info: Reply) => Params | false): Step => ({
  name,
  data: ({ getsi }) => getsi && read(getsi),
  async run(session, params) {
    session.note(await session.send(request, params), request);
  },
});

/** A gateway's id at the cloud moves with its backup, unless another gateway still has it. */
const cloudId: Step = {
  name: 'sid',
  data: ({ info }) => info?.sid && info,
  async run(session, { sid, server }: Reply) {
    const { mac, sid: own } = session.target.info;
    const isTaken = SystemData.getGateways(({ info }) => info.sid === sid && info.mac !== mac).length;
    if (isTaken && own !== sid) return session.note(false, 'duplicate_sid');
    if (server) {
      UXAGatewayAdmin.K2.setCloudServer(server);
      UXAGatewayAdmin.K2.setCloudServerUrl(`https://${server}`);
    }
    const restore = (): Promise<[GatewayError | null]> =>
      new Promise((resolve) => UXAGatewayAdmin.K2.restoreSID(session.gateway, sid, (error) => resolve([error])));
    session.note(await session.carryOut(restore), 'sid');
  },
};

const homematicIp: Step = {
  name: 'hmipdevs',
  data: (backup) => {
    const [devices, key] = [memberOf(backup, 'hmipdevs'), memberOf(backup, 'hmipkey')];
    return devices && key && { devices: fromEnd(devices as Reply[]), key: key.XC_SUC };
  },
  run: restoreHomematicIp,
};

const list = (name: string, run: (session: RestoreSession, entries: Reply[]) => Promise<void>): Step => ({
  name,
  data: (backup) => memberOf(backup, name),
  run: (session, entries) => run(session, fromEnd(entries)),
});

/** White, whatever colour the backup holds. */
const LED = { type: 'RGB', data: '0105' };

export const STEPS: Step[] = [
  cloudId,
  file('localscenes', CFG.defaults.sceneConfigFilePath, 'scenes'),
  file('localconfig', CFG.defaults.systemConfigFilePath, 'config'),
  records('gatewayactions', 'act'),
  records('gatewaygroups', 'grp'),
  records('gatewayrules', 'rle'),
  records('gatewaydevices', 'dev'),
  records('gatewaygws', 'gtw'),
  list('getall', restoreTasks),
  list('getstates', restoreDevices),
  homematicIp,
  radio('eo_adr', 'ENOCEAN', 'eo', ({ ENOCEAN }) => ENOCEAN?.baseAdr),
  radio('f3_adr', 'F3', 'f3', ({ F3 }) => F3?.ADR),
  radio('by_adr', 'BY', 'by', ({ BY }) => BY?.ADR),
  radio('wir_adr', 'WR', 'wr', ({ WIR }) => WIR?.ADR),
  radio('er_adr', 'ER', 'er', ({ EID, ER }) => (EID ? { adr: ER?.ADR, EID } : ER?.ADR)),
  radio('hm_adr', 'HM', 'hm', ({ HM }) => HM?.ADR),
  setting('timezone', 'setTZ', ({ TZ }) => TZ && { data: TZ }),
  setting('rgb', 'SendSC', ({ RGB }) => RGB && LED),
  setting('location', 'setLocation', ({ LAT, LONG }) => LAT && LONG && { lat: LAT, long: LONG }),
];
