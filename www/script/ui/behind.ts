/** What lies behind a dialog. Some screen readers don't heed "aria-modal", so all but the topmost dialog is hidden there. */
import { MUI } from './mui';

/** One that fades out counts no longer. */
export const topDialog = (): Element | undefined =>
  [...MUI.main.querySelectorAll(':scope > .dialog:not([inert])')].at(-1);

/** To be called whenever a dialog or a page comes or goes. */
export function hideBehind(): void {
  const top = topDialog();
  for (const part of MUI.main.querySelectorAll(':scope > :is(.page, .dialog)')) {
    part.ariaHidden = top && part !== top ? 'true' : null;
  }
}
