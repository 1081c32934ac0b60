/** Scenes and rules name the keys of a remote control: they follow when keys get other names. */
import { Actions, Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { promised } from '../../core/async';
import type { Reply } from '../../core/gateway';
import { isRecord } from '../../core/readers';
import type { DeviceRecord, SceneRecord } from '../../core/records';
import { busy } from '../../ui/overlay';
import { MGateway, primaryOrError } from '../gateway';

type Names = ReadonlyMap<unknown, string>;

/** The same record when nothing in it names such a key. */
function renamedIn<T>(record: T, id: unknown, names: Names): T {
  if (!isRecord(record)) return record;
  const isNamed = isSame(record.id, id) && record.gateway === undefined && names.has(record.command);
  const entries = Object.entries(record).map(([name, value]) => [name, renamedIn(value, id, names)] as const);
  const isChanged = isNamed || entries.some(([name, value]) => value !== record[name]);
  if (!isChanged) return record;
  if (Array.isArray(record)) return entries.map(([, value]) => value) as T;
  return { ...Object.fromEntries(entries), ...(isNamed && { command: names.get(record.command) }) } as T;
}

function renameInScenes({ index }: DeviceRecord, names: Names): void {
  for (const scene of SystemData.getScenes() as (SceneRecord & { commands?: Reply[] })[]) {
    const commands = scene.commands?.map((step) =>
      step.action?.device?.index === index && names.has(step.action.value)
        ? { ...step, action: { ...step.action, value: names.get(step.action.value) } }
        : step,
    );
    if (commands?.some((step, place) => step !== scene.commands![place])) SystemData.saveScene({ ...scene, commands });
  }
}

async function renameAtPrimary({ info }: DeviceRecord, names: Names): Promise<void> {
  const [unfound, record] = await primaryOrError();
  if (unfound) throw unfound;
  const primary = MGateway.getUXA(record);
  if (!primary || !info.id) return;
  const [rules, actions] = [new Rules(), new Actions()];
  const kinds = [
    [() => promised<Reply>((done) => rules.getRulesbyGw(primary, null, done)), rules],
    [() => promised<Reply>((done) => actions.getActionsByGw(primary, done)), actions],
  ] as const;
  const isNamedIn = (record: unknown): boolean => renamedIn(record, info.id, names) !== record;
  for (const [read, keeper] of kinds) {
    const stored = (await read()) ?? {};
    for (const id of Object.keys(stored).filter((one) => isNamedIn(stored[one]))) {
      // Written back as it was some requests ago, it would undo what another phone has changed meanwhile.
      const present = (await read())?.[id];
      if (isNamedIn(present))
        await promised((done) => keeper.save(id, primary, renamedIn(present, info.id, names), done));
    }
  }
}

/** By older names the new ones. False when the primary couldn't be told: then its copy has to keep the older ones. */
export const renameKeys = (device: DeviceRecord, names: Names): Promise<boolean> =>
  busy(null, () => renameAtPrimary(device, names)).then(
    () => {
      renameInScenes(device, names);
      return true;
    },
    () => false,
  );
