/** Gateway administration, the account and its configurations. */
import type { View } from '../core/view';
import type { TextKey } from '../texts/keys';
import { text } from '../ui/markup';
import { addRoutes, type OpenScreen } from '../ui/routes';
import { openOnce } from '../ui/viewpage';

const accountPages: Record<string, [title: TextKey, load: () => Promise<View>]> = {
  'register-page': ['register', async () => new (await import('./account/register')).MRegisterView()],
  'forgot-page': ['forgotten_pass', async () => new (await import('./account/mail-request')).MForgotPWView()],
  'resend-page': ['activation_mail', async () => new (await import('./account/mail-request')).MResendActivationView()],
};

const open =
  (id: string, [title, load]: (typeof accountPages)[string]): OpenScreen =>
  async () =>
    openOnce({ id, view: await load(), icon: 'settings/account.png', title: text(title) });

addRoutes(Object.fromEntries(Object.entries(accountPages).map(([id, page]) => [id, open(id, page)])));
