/** What the editors of rules and action scenes know of the home that will run them. */
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { MActionHandler } from '../../services/actions';
import { ask, gatewayWithMac, MGateway, primaryGateway, type Secondary } from '../../services/gateway';
import { GatewayIds } from '../../services/gateway-ids';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { messagesOf } from '../model/messages';
import { rulesOf } from '../model/rule-keeper';
import type { ListedRule } from '../model/rules';

/** The times of today's sunrise and so on. */
export type TodaysSunTimes = Record<string, string>;
interface Named {
  value: number;
  text: string;
}

/** What is loaded once for all cards. Nothing found, or a failure, is asked for again. */
const once = <T>(load: () => Promise<T[]>): (() => Promise<T[]>) => {
  let found: T[] = [];
  return async () => {
    if (!found.length) found = await load();
    return found;
  };
};

export class RulesHome {
  constructor(
    readonly ids: GatewayIds,
    readonly gateway: GatewayObject,
    /** The rules of the list from which the editor was opened. */
    readonly rules: readonly Partial<ListedRule>[] = [],
    /** The alarm's rules have the same actions, but some devices do something else in them. */
    readonly editor: 'rule' | 'alarm' = 'rule',
  ) {}

  get primary(): GatewayRecord {
    return this.ids.primary;
  }

  private sun?: Promise<TodaysSunTimes | undefined>;
  /** Nothing when the gateway doesn't tell, which is asked again then. */
  sunTimes(): Promise<TodaysSunTimes | undefined> {
    this.sun ??= ask(this.gateway, 'GetSI').then(([, { astro }]) => {
      if (!astro) this.sun = undefined;
      return astro;
    });
    return this.sun;
  }

  // Each of these fails when the list can't be read.

  readonly otherRules = once(async (): Promise<Named[]> => {
    const found = await rulesOf(this.gateway, 'rule');
    return Object.entries(found)
      .sort(([, one], [, other]) => (one.order ?? 0) - (other.order ?? 0))
      .map(([id, { name }]) => ({ value: Number(id), text: name }));
  });
  readonly scenes = once(async (): Promise<Named[]> => {
    const entries = await promised<object[]>((done) => new MActionHandler().getActions(this.primary, done));
    return entries
      .map((entry) => Number(Object.keys(entry)[0]))
      .map((id) => ({ value: id, text: this.nameOfScene(id) }));
  });
  readonly sounds = once(async (): Promise<string[]> => {
    const files = await promised<unknown>((done) => this.gateway.getFiles('', done));
    const kind = this.editor === 'alarm' ? 'alert' : '';
    const isOffered = (path: unknown): boolean => String(path).includes('.mp3') && String(path).includes(kind);
    return Array.isArray(files) ? files.filter(isOffered).sort() : [];
  });
  readonly messages = once(() => messagesOf(this.primary));

  /** What is told where no device can be chosen. */
  get noDevice(): TextKey {
    return this.editor === 'alarm' ? 't_info_no_supported_device_alarm' : 't_info_no_supported_device';
  }
  nameOfScene(id: unknown): string {
    const [row] = SystemData.getActions(
      (scene) => String(scene.id) === String(id) && Number(scene.gateway) === this.primary.index,
    );
    return row?.name || `${MUI.text('scene')} ${id}`;
  }
  /** An action stores the name that the rule had then: the list knows whether it was renamed. */
  nameOfRule(id: unknown, stored: unknown): string {
    return this.rules.find((rule) => String(rule.id) === String(id))?.name ?? String(stored ?? '');
  }
}

/** A listed rule stays on its gateway, whichever has become the primary meanwhile. */
async function gatewayFor({ mac }: Partial<ListedRule>): Promise<GatewayRecord | undefined> {
  if (mac) return gatewayWithMac(mac);
  return (await primaryGateway()) ?? MGateway.getFirstGw();
}

/** Nothing when the gateway doesn't say which others it knows: the user has been told. */
export async function openHome(
  rule: Partial<ListedRule> = {},
  rules?: readonly Partial<ListedRule>[],
): Promise<RulesHome | null> {
  const record = await gatewayFor(rule);
  const gateway = MGateway.getUXA(record);
  if (!record || !gateway) return null;
  const [error, others] = await new Promise<[unknown, Secondary[]]>((resolve) =>
    MGateway.getSecondaryGateways(gateway, (...answer) => resolve(answer)),
  );
  return error ? null : new RulesHome(new GatewayIds(record, others), gateway, rules);
}
