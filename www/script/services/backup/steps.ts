/** The steps of a restore, in the order in which they run. Each runs when the backup has something for it. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { sameContent } from '../../core/format';
import { type GatewayError, NO_ANSWER, type Params, type Reply } from '../../core/gateway';
import { isRecord } from '../../core/readers';
import { sameMac } from '../gateway';
import { writeGatewayFile } from '../gateway-files';
import { namedIn } from '../gateway-ids';
import { restoreDevices, restoreHomematicIp, restoreTasks } from './entries';
import { listedIn, partOf } from './form';
import type { Backup } from './reads';
import type { RestoreSession } from './session';

// biome-ignore lint/suspicious/noExplicitAny: each step knows the form of its own data.
type Data = any;
export interface RestoreStep {
  name: string;
  /** What the backup has for this step; nothing leaves the step out. */
  data(backup: Backup): Data;
  run(session: RestoreSession, data: Data, backup: Backup): Promise<void>;
}

/** Lists are restored from their end. */
const fromEnd = (list: unknown): Reply[] => listedIn(list).reverse();

const file = (name: string, path: string, result: string): RestoreStep => ({
  name,
  data: (backup) => partOf(backup, name),
  async run(session, content) {
    session.noteResult(await session.carryOut(() => writeGatewayFile(session.gateway, path, content)), result);
  },
});

const records = (name: string, kind: 'act' | 'grp' | 'rle' | 'dev' | 'gtw'): RestoreStep => ({
  name,
  data: (backup) => partOf(backup, name),
  async run(session, entries: Record<string, Params>, backup) {
    const gone = idsOf(session, backup);
    for (const [id, data] of Object.entries(entries).reverse()) {
      if (!isRecord(data) || (kind === 'gtw' && gone.includes(id))) continue;
      session.noteResult(await session.add(recordPath(kind, id), data, 'POST'), { [kind]: { id, data } });
      const named = kind === 'gtw' ? null : namedIn(data);
      if (gone.some((own) => named?.has(own))) session.noteResult(false, { namesGone: { id, data } });
    }
  },
});

/**
 * The ids under which the backup lists the gateway that it goes onto, as a secondary of the one that was backed up. Its
 * devices are gone: rules that name them by such an id would switch others.
 */
const idsOf = ({ target }: RestoreSession, backup: Backup): string[] =>
  Object.entries<Reply>(Object(partOf(backup, 'gatewaygws')))
    .filter(([, entry]) => !!entry?.mac && sameMac(entry.mac, target.info.mac))
    .map(([id]) => id);

const systemOf = (backup: Backup): Reply => partOf(backup, 'getsi') ?? {};

/** Devices answer only to the radio addresses that they know. */
const radio = (name: string, type: string, result: string, read: (info: Reply) => unknown): RestoreStep => ({
  name,
  data: (backup) => read(systemOf(backup)),
  async run(session, adr) {
    const restore = async (): Promise<[GatewayError | null]> => {
      // The EnOcean radio takes only a few changes: one whose answer was lost isn't made again.
      const [error, present] = await session.ask('GetSI');
      if (error ? error.code === NO_ANSWER : sameContent(read(present), adr)) return [error];
      return new Promise((resolve) =>
        UXAGatewayAdmin.K2.restoreAdr(session.gateway, type, adr, ({ error = null }) => resolve([error])),
      );
    };
    session.noteResult(await session.carryOut(restore), { restoreAdr: result }, name);
  },
});

const setting = (name: string, request: string, read: (info: Reply) => Params | false): RestoreStep => ({
  name,
  data: (backup) => read(systemOf(backup)),
  async run(session, params) {
    session.noteResult(await session.send(request, params), request);
  },
});

/** A gateway's id at the cloud moves with its backup, unless another gateway still has it. */
const cloudId: RestoreStep = {
  name: 'sid',
  data: (backup) => partOf(backup, 'info')?.sid && partOf(backup, 'info'),
  async run(session, { sid, server }: Reply) {
    const { mac, sid: own } = session.target.info;
    const isTaken = SystemData.getGateways(({ info }) => info.sid === sid && !sameMac(info.mac, mac)).length;
    if (isTaken && own !== sid) return session.noteResult(false, 'duplicate_sid');
    if (server) {
      UXAGatewayAdmin.K2.setCloudServer(server);
      UXAGatewayAdmin.K2.setCloudServerUrl(`https://${server}`);
    }
    const restore = (): Promise<[GatewayError | null]> =>
      new Promise((resolve) => UXAGatewayAdmin.K2.restoreSID(session.gateway, sid, (error) => resolve([error])));
    session.noteResult(await session.carryOut(restore), 'sid');
  },
};

const homematicIp: RestoreStep = {
  name: 'hmipdevs',
  data: (backup) => {
    const devices = partOf(backup, 'hmipdevs');
    return devices && backup.hmipkey && { devices: fromEnd(devices), key: partOf(backup, 'hmipkey') };
  },
  run: restoreHomematicIp,
};

const list = (name: string, run: (session: RestoreSession, entries: Reply[]) => Promise<void>): RestoreStep => ({
  name,
  data: (backup) => partOf(backup, name),
  run: (session, entries) => run(session, fromEnd(entries)),
});

/** Tasks of a K2+ have a form of their own, which no other gateway takes. */
const olderTasks: RestoreStep = {
  name: 'getall',
  data: (backup) => partOf(backup, 'gettask'),
  async run(session, tasks) {
    for (const task of listedIn(tasks)) session.noteResult(false, { addgroup: task });
  },
};

const SOUTH_OR_WEST = 0x8000;
/** A K2+ keeps hundredths of degrees, the gateways that take backups tenths. */
function inTenths(written: string): string {
  const word = Number.parseInt(written, 16);
  const tenths = Math.round((word & ~SOUTH_OR_WEST) / 10) | (word & SOUTH_OR_WEST);
  return tenths.toString(16).toUpperCase().padStart(4, '0');
}
const location: RestoreStep = {
  ...setting('location', 'setLocation', () => false),
  data(backup) {
    const { LAT, LONG, loc, HWV } = systemOf(backup);
    const isK2Plus = [HWV, partOf(backup, 'info')?.hwv].includes('EA');
    // Two letters stand in front.
    const [lat, long] = isK2Plus && loc ? [String(loc).slice(2, 6), String(loc).slice(6)] : [LAT, LONG];
    return lat && long && (isK2Plus ? { lat: inTenths(lat), long: inTenths(long) } : { lat, long });
  },
};

/** White, whatever colour the backup holds. */
const LED = { type: 'RGB', data: '0105' };

export const RESTORE_STEPS: RestoreStep[] = [
  cloudId,
  file('localscenes', CFG.defaults.sceneConfigFilePath, 'scenes'),
  file('localconfig', CFG.defaults.systemConfigFilePath, 'config'),
  records('gatewayactions', 'act'),
  records('gatewaygroups', 'grp'),
  records('gatewayrules', 'rle'),
  records('gatewaydevices', 'dev'),
  records('gatewaygws', 'gtw'),
  list('getall', restoreTasks),
  olderTasks,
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
  location,
];
