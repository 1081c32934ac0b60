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

export function openAccount(): void {
  const account = new MAccountHandler();
  if (!account.getAuth()) logIn();
  else if (!CFG.account.hasAccountAuthentication || account.getAccountAuth() === 'true') void check(false);
  else openScreen('account-authorize', { success: () => void check(true) });
}

const logIn = (): void => openScreen('login', { success: () => openPage(true) });

/** The password may have been changed elsewhere. */
async function check(replaces: boolean): Promise<void> {
  const account = new MAccountHandler();
  const ask = () => promised<AccountRecord | null>((done) => account.checkCredentials(account.getAuth(), done));
  const record = await busy(null, () => ask().catch(() => null));
  if (record?.account) openPage(replaces);
  else logIn();
}
