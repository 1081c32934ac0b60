/** The screens of the account, by the names under which others open them. */
import { join, text } from '../../ui/markup';
import { addPages } from '../../ui/page-table';
import { MPageHandler } from '../../ui/pages';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';

/**
 * Enters the account's screens into the page table and the route table. Each entry holds a
 * function that imports its module when it is called, so a screen's code is loaded on demand. The
 * pages just return a new view, while the two routes also read their arguments and open the view
 * themselves.
 */
const icon = 'settings/account.png';

addPages({
  'register-page': [icon, 'register', async () => new (await import('./register')).MRegisterView()],
  'forgot-page': [icon, 'forgotten_pass', async () => new (await import('./mail-request')).MForgotPWView()],
  forgot: ['menu/alarm.png', 'change_password', async () => new (await import('./mail-request')).MForgotPWView()],
  'resend-page': [icon, 'activation_mail', async () => new (await import('./mail-request')).MResendActivationView()],
  'account-authenticate': [
    'alarm/pin.png',
    'authenticate',
    async () => new (await import('./access')).MAccountAuthenticateView(),
  ],
  'delete-account': [icon, 'delete_account', async () => new (await import('./deletion')).MDeleteAccountView()],
});

addRoutes({
  account: async ({ title, replaces }) => {
    const view = new (await import('./menu')).MAccountView();
    // With replaces set, the last page is removed only if openOnce returns something truthy;
    // otherwise the pages stay as they are.
    if (openOnce({ id: 'account', icon, title, view }) && replaces) MPageHandler.removeLastPage();
  },
  'account-authorize': async ({ success }) => {
    const view = new (await import('./access')).MAccountAuthorizeView();
    view.setSuccessCallback(success);
    openOnce({ id: 'account-authorize', icon, title: join(text('account'), ' ', text('authentication')), view });
  },
});
