/** The end of a restore: what the gateway has taken has to be in its lists. */
import { isSame } from '../../../modules/systemdata/identity/same';
import type { Params, Reply } from '../../core/gateway';
import { isRecord } from '../../core/readers';
import { sensorOf } from './entries';
import { isDevice } from './form';
import { isNone } from './reads';
import type { RestoreSession } from './session';

/** New entries may need a moment. */
const PAUSE = 3_000;

type Entry = Record<string, Reply>;
interface Look {
  /** Whether an entry of what was restored is of this kind. */
  isMeant(member: string, value: Reply): boolean;
  list: [request: string, params?: Params];
  isFound(listed: Reply, value: Reply): boolean;
  /** The name among what has failed, where that is another one. */
  failed?: string;
}

const hasId = (listed: Reply, { id }: Reply): boolean => isSame(listed.id, id);

const record = (kind: string, request: string): Look => ({
  isMeant: (member) => member === kind,
  list: [request],
  isFound: hasId,
});

const LOOKS: Look[] = [
  record('act', '/api/actions'),
  record('grp', '/api/groups'),
  record('rle', '/api/rules'),
  record('dev', '/api/devices'),
  record('gtw', '/api/gateways'),
  {
    isMeant: (member) => /^add[a-z]+$/.test(member),
    list: ['GetAll'],
    isFound: hasId,
  },
  {
    isMeant: (member, { type }) => member === 'addSensor' && type !== 'HmIP',
    list: ['getStates', { config: 1 }],
    isFound: (listed, { adr, sid }) =>
      isDevice(listed) &&
      (isSame(listed.sid, sid) || isSame(sensorOf({ ...listed, adr: String(listed.adr) }).adr, adr)),
    failed: 'addsensors',
  },
  {
    isMeant: (member, { type }) => member === 'addSensor' && type === 'HmIP',
    list: ['GetSys', { sys: 'HmIP' }],
    isFound: (listed, { device }) => isSame(listed.device, device),
    failed: 'hmipdev',
  },
];

/** Moves to the failures what is in none of the lists. A list that can't be read proves nothing. */
export async function findMissing(session: RestoreSession): Promise<void> {
  for (const look of LOOKS) {
    const isMeant = (entry: unknown): entry is Entry => isRecord(entry) && look.isMeant(...Object.entries(entry)[0]!);
    let missing = session.done.filter(isMeant);
    for (let tries = 0; tries < 2 && missing.length; tries++) {
      if (tries) await new Promise((resolve) => setTimeout(resolve, PAUSE));
      const listed = await entriesOf(session, look.list);
      missing = missing.filter((entry) => listed && !listed.some((one) => look.isFound(one, Object.values(entry)[0]!)));
    }
    for (const entry of missing) {
      session.done.splice(session.done.indexOf(entry), 1);
      const [[member, value]] = Object.entries(entry) as [[string, Reply]];
      session.failed.push({ [look.failed ?? member]: value });
    }
  }
}

/** Records are listed by their ids. */
async function entriesOf(session: RestoreSession, [request, params]: Look['list']): Promise<Reply[] | null> {
  const [error, reply] = await session.ask(request, params);
  // A list in which nothing was ever kept is refused like a file that isn't there.
  if (error) return isNone(error) ? [] : null;
  return Object.entries(reply).flatMap(([id, entry]) => {
    if (!isRecord(entry)) return [];
    return [Array.isArray(reply) ? entry : { ...entry, id }];
  });
}
