/** The cloud watches devices of outside clouds for the gateways, and has them run a rule or task. */
import { holds } from '../gateway/watching';
import type { Home } from '../home';
import { remembered } from '../memory';
import { refusal, success, type WebHandler } from '../web';
import type { Services } from './state';

/**
 * A trigger comes in one of two shapes, which `isMet` folds into one. Rules fill `sys`, `data` and
 * `comp`; tasks fill `device`, `status`, `op` and `value`. `data.state` and `status` both name the
 * state to look at, not the value it should have.
 */
interface Event {
  /** Rules name the device so, tasks by its record. */
  sys?: string;
  data?: { id?: string; state?: string };
  comp?: { operator: string; value: unknown };
  device?: { module?: string; id?: string };
  status?: string;
  op?: string;
  value?: unknown;
}
interface CloudTask {
  gateway: string;
  triggers: { event: Event }[];
  actions: { data: { data: { rule?: string; task?: string }; token?: string } }[];
  authorization: string;
  /** Which triggers were met when they were last looked at; nothing before the first time. */
  met?: boolean[];
}
/**
 * By connection, then by device id, as the `states` answer of the module gives them.
 */
type States = Record<string, Record<string, { states: Record<string, unknown> }>>;

const EVERY = 1000;

export function cloudTasks(home: Home, services: Services): Record<string, WebHandler> {
  const tasks = () => remembered(home, 'cloud tasks', () => new Map<string, CloudTask>());
  let timer: ReturnType<typeof setTimeout> | undefined;

  // Asks with the login that came with the task. An answer without `XC_SUC` counts as no devices,
  // whereas a failed request or unreadable JSON rejects and ends this look at the task.
  async function statesOf(module: string, authorization: string): Promise<States> {
    const url = `https://cloud.sim/eapi/v1/${module}/states`;
    const { body } = await home.http({ method: 'GET', url, headers: { authorization }, allowRedirect: false });
    return JSON.parse(new TextDecoder().decode(body)).XC_SUC ?? {};
  }
  async function isMet({ sys, data, comp, device, status, op, value }: Event, authorization: string): Promise<boolean> {
    const states = await statesOf(sys ?? device?.module ?? '', authorization);
    const found = Object.values(states).find((devices) => devices[data?.id ?? device?.id ?? '']);
    // `{ status: 'temperature', op: '>', value: 20 }` and `{ data: { state: 'temperature' }, comp:
    // { operator: '>', value: 20 } }` both become `{ value: 'temperature', comp: { operator: '>',
    // value: 20 } }`. Without an operator, equality is tested.
    const test = { value: data?.state ?? status ?? '', comp: comp ?? { operator: op ?? '=', value } };
    return !!found && holds(test, found[data?.id ?? device?.id ?? '']!.states);
  }
  async function look(task: CloudTask): Promise<void> {
    // If one trigger can't be asked, the whole look rejects before `met` is replaced, so the next
    // round still compares with the last complete one.
    const met = await Promise.all(task.triggers.map(({ event }) => isMet(event, task.authorization)));
    // Only a change from false to true counts. With `[false, true]` before and `[true, true]` now,
    // the first trigger is the news. On the first look `met` is undefined, so a trigger that holds
    // already starts nothing. Several changes in one round start the actions once, with the first
    // of them as the event.
    const news = task.triggers.find((_trigger, index) => met[index] && task.met?.[index] === false);
    // Kept before the actions start, so that an action that throws doesn't make the same change
    // count again in the next round.
    task.met = met;
    if (news) for (const { data } of task.actions) start(task.gateway, data, news.event);
  }
  // The action has to carry the token that the gateway holds now. The first check keeps a gateway
  // without a token from matching an action without one.
  function start(mac: string, { data, token }: CloudTask['actions'][number]['data'], event: Event): void {
    const gateway = home.others().find(({ about }) => about.mac === mac);
    if (gateway?.token && gateway.token === token && gateway.hasCloudAccess)
      gateway.automation.startFromCloud(data, event);
  }
  // Clearing first leaves at most one timer pending, whoever calls. The next round is timed from
  // the end of the last one, and with no tasks left the timer rests until a request winds it
  // again.
  function wind(): void {
    clearTimeout(timer);
    if (!tasks().size) return;
    // A cloud that can't be asked now is asked again.
    timer = setTimeout(() => void Promise.allSettled([...tasks().values()].map(look)).then(wind), EVERY);
    timer.unref?.();
  }

  // Otherwise only a request or a finished round winds the timer, and tasks remembered from before
  // would wait for the next request.
  home.resumed.push(wind);
  return {
    'POST /service/cloudTask': (request) => {
      if (!services.accountOf(request)) return refusal('access denied');
      const { id = services.nextId(), ...task } = JSON.parse(request.body);
      // A task without triggers is the order to delete the one with that id. Ids are made strings
      // throughout, so 7 and "7" mean the same task.
      if (!task.triggers.length && !tasks().delete(String(id))) return refusal('not found');
      if (task.triggers.length) tasks().set(String(id), { ...task, authorization: request.headers.authorization });
      wind();
      return success({ id });
    },
  };
}
