/** The help pages for a device, where there are some, as long as its screen is seen. */
import type { Scope } from '../../../core/scope';
import { MHelpKeyHandler } from '../../../ui/help';
import { MInfy } from '../../../ui/infy';

export function offerHelp(owner: Scope, vendor: string, model: string): void {
  const help = MHelpKeyHandler.resolveDeviceKey(vendor, model);
  if (!help) return;
  MInfy.setKey(help).show();
  owner.onEnd(() => MInfy.hide());
}
