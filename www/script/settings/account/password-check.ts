/** Asks the account service whether the user knows the account's password: the key to what can't be undone. */
import { MAccountHandler } from '../../services/account';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';

/** The result is what keeps the user from it. */
export function passwordProblem(password: string): Promise<TextKey | null> {
  const account = new MAccountHandler();
  return new Promise((resolve) => {
    const success = (): void => resolve(null);
    // A service that is out of order has not judged the password.
    const failure = ({ status }: { status: number }): void =>
      resolve(status >= 400 && status < 500 ? 't_info_wrong_pw' : 'login_fail_inet');
    // The password may be a new one: it is kept as the login is.
    const stays = account.isPermanentlyLoggedIn();
    account.loginWithCredentials(account.getMail() ?? '', password, stays, { success, failure }, true);
  });
}

/** Covers the app while it asks, and tells the user why not. */
export async function isPasswordRight(password: string): Promise<boolean> {
  MNoty.clear();
  const problem = password.trim() ? await busy(null, () => passwordProblem(password)) : 't_error_password';
  if (problem) MNoty.warning(text(problem));
  return !problem;
}
