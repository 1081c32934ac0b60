/** The end of a restore: what the gateway has taken has to be in its lists. */
import { isSame } from '../../../modules/systemdata/identity/same';
import { pause } from '../../core/async';
import { sameContent } from '../../core/format';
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
  /** What was sent of an entry that the gateway numbers. */
  contentOf?(value: Reply): object;
  /** The name among what has failed, where that is another one. */
  failed?: string;
}

const hasId = (listed: Reply, { id }: Reply): boolean => isSame(listed.id, id);

const record = (kind: string, request: string): Look => ({
  isMeant: (member) => member === kind,
  list: [request],
  isFound: hasId,
  contentOf: ({ data }) => data,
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
    contentOf: (task) => task,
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

const sentIn = (entry: Entry): Reply => Object.values(entry)[0]!;
/** Whatever the number of either. */
const hasContent = (listed: Reply, content: object): boolean => {
  const fields = Object.entries(content).filter(([name]) => name !== 'id');
  return fields.length > 0 && fields.every(([name, value]) => sameContent(listed[name], value));
};

/**
 * The entries that the list lacks. A gateway may have given one another number than it had in the backup, or have written it
 * otherwise than it was sent: the content counts first, then the number, and what is listed stands for one entry only. One
 * may have all that another has, so the largest choose first.
 */
function lackingIn(listed: Reply[], entries: Entry[], { isFound, contentOf }: Look): Entry[] {
  if (!contentOf) return entries.filter((entry) => !listed.some((one) => isFound(one, sentIn(entry))));
  const isAlike: Look['isFound'] = (one, value) => hasContent(one, contentOf(value));
  const sizeOf = (entry: Entry): number => Object.keys(contentOf(sentIn(entry))).length;
  const fromLargest = [...entries].sort((one, other) => sizeOf(other) - sizeOf(one));
  const free = [...listed];
  const lacking = (left: Entry[], fits: Look['isFound']): Entry[] =>
    left.filter((entry) => {
      const place = free.findIndex((one) => fits(one, sentIn(entry)));
      if (place >= 0) free.splice(place, 1);
      return place < 0;
    });
  return [isAlike, isFound].reduce(lacking, fromLargest);
}

/** Moves to the failures what is in none of the lists. A list that can't be read proves nothing. */
export async function findMissing(session: RestoreSession): Promise<void> {
  for (const look of LOOKS) {
    const isMeant = (entry: unknown): entry is Entry => isRecord(entry) && look.isMeant(...Object.entries(entry)[0]!);
    const restored = session.done.filter(isMeant);
    let missing = restored;
    for (let tries = 0; tries < 2 && missing.length; tries++) {
      if (tries) await pause(PAUSE);
      const listed = await entriesOf(session, look.list);
      const lacking = listed ? lackingIn(listed, restored, look) : [];
      missing = missing.filter((entry) => lacking.includes(entry));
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
