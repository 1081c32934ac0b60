/** Opens the setup of a gateway. */
import { MPageHandler } from '../../ui/pages';
import { MSetupPage, SETUP } from './page';

/** Above other screens a second tap opens nothing more. */
export function openSetup(model?: string, done?: () => void): void {
  if (!model || !MPageHandler.has(SETUP)) new MSetupPage(model, done);
}
