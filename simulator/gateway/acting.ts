/** The single things that rules, tasks, scenes and the alarm do. What can't be done fails with the reason. */
import { CODES } from '../../www/modules/gateway/wire';
import type { StateValue } from '../../www/script/core/records';
import type { Automation } from './automation';
import type { SimulatedGateway, Values } from './gateway';
import { fail } from './refusal';
import { playAt } from './sounding';
import { commandNamed, reach } from './telling';
import { type Entry, isMet, type Reference } from './watching';

/** One thing that a rule, an action scene or the alarm does. */
export interface Action {
  /** Milliseconds to wait before it. */
  delay?: number;
  command?: unknown;
  value?: unknown;
  gateway?: unknown;
  id?: unknown;
  group?: unknown;
  rule?: unknown;
  action?: unknown;
  legacycloudaction?: unknown;
  device?: Reference['device'];
  if?: { and?: Entry[]; or?: Entry[] };
  then?: Action[];
  else?: Action[];
  /** What would go out of the house, which the simulated home only tells. */
  sends?: string;
  /** The address of a speaker that has no number at the gateway. */
  speaker?: string;
  [field: string]: unknown;
}
interface Notification {
  message?: string;
  email?: string;
  device?: string;
}
interface Actor {
  gateway: SimulatedGateway;
  automation: Automation;
  /** The name of what acts, for the journal. */
  who: string;
  /** A function of a gateway by its name in small letters. */
  call(gateway: SimulatedGateway, name: string, values: Values): unknown;
}

const isChosen = (id: unknown): boolean => id !== undefined && id !== null;

/** The fields by which an action is known. One with none of them is told as unknown. */
export const ACTIONS = ['delay', 'if', 'rule', 'action', 'command', 'legacycloudaction'];

export async function act(action: Action, actor: Actor): Promise<void> {
  const { gateway, automation, who } = actor;
  const { rule, action: scene, sends, legacycloudaction: message } = action;
  if (action.if) return automation.perform(holds(action.if, gateway) ? action.then : action.else, who);
  if (sends) automation.note(who, `would send ${sends}`);
  if (isChosen(message)) automation.note(who, `would send the account’s message ${message}`);
  if (isChosen(rule)) switchRule(action, automation);
  else if (isChosen(scene)) await runScene(String(scene), actor);
  else if (typeof action.command === 'string') await command(action, action.command, actor);
}

function holds({ and, or }: NonNullable<Action['if']>, gateway: SimulatedGateway): boolean {
  const now = new Date();
  const met = (entry: Entry): boolean => isMet(entry, gateway, now);
  return or ? or.some(met) : (and ?? []).every(met);
}

function switchRule({ rule, command }: Action, automation: Automation): void {
  if (command === 'execute') automation.runRule(String(rule));
  else automation.switchRule(String(rule), command === 'activate');
}

/** Mails and push messages are kept among the scenes. */
async function runScene(id: string, { gateway, automation, who }: Actor): Promise<void> {
  const known = gateway.records.act.get(id) ?? fail(CODES.invalid, 'no such action');
  const { notification } = known as { notification?: Notification };
  if (!notification) return automation.perform(known as Action[], who);
  const { message = '', email, device } = notification;
  automation.note(who, `would send “${message}” to ${email ?? device}`);
}

async function command(action: Action, name: string, { gateway, call }: Actor): Promise<void> {
  const { device, value } = action;
  const target = reach(gateway, action.gateway);
  if (name === '/lock') target.isLocked = true;
  else if (action.speaker !== undefined) playAt(gateway, action.speaker, value);
  else if (name.startsWith('/cmd')) {
    const query = Object.fromEntries(new URLSearchParams(name.slice('/cmd?'.length)));
    const { XC_FNC, ...values } = (value as Values | undefined) ?? query;
    await call(target, String(XC_FNC).toLowerCase(), values);
  } else {
    // Some name a device on the LAN as they do one behind a cloud.
    const { id = device?.mod === 'uxa' ? device.data?.id : undefined, group } = action;
    const reference = device?.mod === 'cloud' ? { device } : { id, group, gateway: action.gateway };
    await commandNamed(gateway, reference, { value: name, ext: value as StateValue });
  }
}
