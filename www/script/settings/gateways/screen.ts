/** What all screens of a gateway share: the gateway, and a frame that a wait covers while the header stays in reach. */
import { type GatewayError, type GatewayObject, type Params, type Reply, unlessDone } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { ask, isLockedCode, MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';

/** What a gateway tells about itself, from all sources together. */
export type SystemInfo = Reply;

/** What the parts of a screen need of it. */
export interface Administration {
  readonly record: GatewayRecord;
  readonly scope: Scope;
  readonly isInUse: boolean;
  /** Shared with the screens that are opened from this one. */
  readonly info: SystemInfo;
  wait<T>(work: () => Promise<T>, words?: Child): Promise<T>;
}

export abstract class FramedScreen extends View {
  /** Scrolls inside its frame, so that a wait covers what is in sight. */
  protected readonly content = el('div', { class: 'gateway-content scrolls' });
  private readonly frame = el('div', { class: 'gateway-frame' }, this.content);

  render(root: HTMLElement): void {
    root.append(this.frame);
    this.draw();
  }
  protected abstract draw(): void;

  wait = <T>(work: () => Promise<T>, words: Child = null): Promise<T> => busy(words, work, this.frame);

  /** False once the page closes, and while another lies above it: late answers then move nothing. */
  get isInUse(): boolean {
    return isInUse(this.frame);
  }
  protected leave(pagesBelow = 0): void {
    if (this.isInUse) MPageHandler.back(pagesBelow);
  }
}
export const isInUse = (element: HTMLElement): boolean => !!MPageHandler.current()?.view.contains(element);

export abstract class GatewayScreen extends FramedScreen {
  constructor(readonly record: GatewayRecord) {
    super();
  }
  /** Made anew for each use: address and password may have changed meanwhile. */
  protected get gateway(): GatewayObject {
    return gatewayOf(this.record);
  }
}

export const gatewayOf = (record: GatewayRecord): GatewayObject => MGateway.getUXA(record)!;

/** The heartbeat hears when another phone locks or unlocks the gateway. By its old state a screen would refuse wrongly. */
export function followLock(
  { scope, record }: Pick<Administration, 'scope' | 'record'>,
  tell: (on: boolean) => void,
): void {
  const { HEARTBEAT_LOCKED_TRUE, HEARTBEAT_LOCKED_FALSE } = MEvents;
  const isLocked = (): boolean => MHeartbeat.getLockedGateways().some(({ index }) => index === record.index);
  scope.add(MEvents.on(HEARTBEAT_LOCKED_TRUE, HEARTBEAT_LOCKED_FALSE, () => tell(isLocked())));
}

/** A locked gateway takes no changes: that is said before anything is asked or sent. */
export function refusedAsLocked({ locked }: SystemInfo): boolean {
  if (locked) MNoty.warning(text('t_info_gateway_locked'));
  return !!locked;
}

/** Another phone may have locked the gateway meanwhile: that is told in place of a failure that nobody can mend. */
export const noticeFor = (error: GatewayError, notice: TextKey): TextKey =>
  isLockedCode(error.code) ? 't_info_gateway_locked' : notice;

/** Changes one setting. When the answer got lost, `isIn` finds it in what the gateway then tells about itself. */
export async function saveSetting(
  record: GatewayRecord,
  route: string,
  setting: Params,
  isIn: (info: SystemInfo) => boolean,
): Promise<boolean> {
  const gateway = gatewayOf(record);
  const [error] = await ask(gateway, route, setting);
  return tellSaved(await unlessDone(error, async () => isIn((await ask(gateway, 'GetSI'))[1])));
}

/** How the change of one setting ended. */
export function tellSaved(error: GatewayError | null): boolean {
  if (error) MNoty.warning(text(noticeFor(error, 'error_general')));
  else MNoty.success(text('success_general'));
  return !error;
}
