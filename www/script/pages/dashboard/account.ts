/** The way to the user's account: through the login or the password, when they are needed. */
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import { type AccountRecord, MAccountHandler } from '../../services/account';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';

/** What older logins left in place of a name. */
const NAMELESS = [null, '', 'null', 'null null'];

/** The account's page takes the place of the one on which the user signed in: the way back leads past it. */
const openPage = (replaces: boolean): void => {
  const name = new MAccountHandler().getUsername();
  openScreen('account', { title: NAMELESS.includes(name) ? text('account') : name, replaces });
};

/** The account may have been deleted elsewhere: then no password is right, and only the login leads on. */
export async function openAccount(): Promise<void> {
  const account = new MAccountHandler();
  const auth = account.getAuth();
  const ask = () => promised<AccountRecord | null>((done) => account.checkCredentials(auth, done));
  const record = auth ? await busy(null, () => ask().catch(() => null)) : null;
  const isFree = !CFG.account.hasAccountAuthentication || account.getAccountAuth() === 'true';
  if (!record?.account) openScreen('login', { success: () => openPage(true) });
  else if (isFree) openPage(false);
  else openScreen('account-authorize', { success: () => openPage(true) });
}
