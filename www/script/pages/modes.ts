/** What the demo and the way through the cloud don't allow is refused with a notice. */
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import { text } from '../ui/markup';
import { MNoty } from '../ui/noty';

/** Changes of the configuration are refused while the gateways are reached through the cloud. */
export function refusedInRemote(): boolean {
  if (!MRemoteHandler.isRemote()) return false;
  MNoty.info(text('t_not_in_remotemode'));
  return true;
}

export function refusedInDemo(): boolean {
  if (!MDemoHandler.isDemo()) return false;
  MNoty.info(text('t_not_in_demo'));
  return true;
}
