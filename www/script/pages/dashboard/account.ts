/** The way to the user's account: through the login or the password, when they are needed. */
import { CFG } from '../../core/config';
import { type AccountRecord, MAccountHandler } from '../../services/account';
import { text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';

/** What older logins left in place of a name. */
const NAMELESS = [null, '', 'null', 'null null'];

/** The account's page takes the place of the one on which the user signed in: the way back leads past it. */
const openPage = (replaces: boolean): void => {
  const name = new MAccountHandler().getUsername();
  openScreen('account', { title: NAMELESS.includes(name) ? text('account') : name, replaces });
};

export function openAccount(): void {
  const account = new MAccountHandler();
  if (!account.getAuth()) logIn();
  else if (!CFG.account.hasAccountAuthentication || account.getAccountAuth() === 'true') check(false);
  else openScreen('account-authorize', { success: () => check(true) });
}

const logIn = (): void => openScreen('login', { success: () => openPage(true) });

/** The password may have been changed elsewhere. */
function check(replaces: boolean): void {
  const account = new MAccountHandler();
  account.checkCredentials(account.getAuth(), (failure, record?: AccountRecord | null) => {
    if (!failure && record?.account) openPage(replaces);
    else logIn();
  });
}
