import { beforeEach, expect, test, vi } from 'vitest';
import { APP } from '../../core/app';
import { credentials, runStorage } from '../../core/storage';
import { request } from '../../core/web';
import { MUI } from '../../ui/mui';
import { MDeleteAccountView } from './deletion';
import { MForgotPWView, MResendActivationView } from './mail-request';
import { passwordProblem } from './password-check';
import { MRegisterView } from './register';

vi.mock('../../core/web', () => ({ request: vi.fn() }));

const find = (selector: string): HTMLInputElement => document.querySelector<HTMLInputElement>(selector)!;
const notice = (): string | null | undefined => document.querySelector('.noty')?.textContent;
const press = (selector: string): void => {
  find(selector).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
};
const answer = (status: number, text: string): void => {
  vi.mocked(request).mockResolvedValueOnce({ status, text, headers: {} });
};
const sent = (): (string | undefined)[] => {
  const [asked] = vi.mocked(request).mock.lastCall ?? [];
  return [asked?.url.replace(/^.*account\//, ''), asked?.body];
};

beforeEach(() => {
  vi.mocked(request).mockReset();
  document.body.innerHTML = '';
  MUI.init();
});

const SCREENS = [
  ['request-link', 'reqreset', MForgotPWView],
  ['resend-activation', 'resendActivation', MResendActivationView],
] as const;
const ANSWERS = [
  [200, '', 't_email_sent'],
  [200, '{"XC_ERR":{"msg":"no"}}', 't_email_sending_error_inet'],
  [400, '{"error":"user not found","error_code":0}', 't_resetpw_no_acc'],
  [400, '<html>', 't_email_sending_error'],
  [500, '', 't_email_sending_error'],
  [0, '', 't_email_sending_error_inet'],
] as const;
const cases = SCREENS.flatMap((screen) => ANSWERS.map((given) => [...screen, ...given] as const));

test.each(cases)('%s tells what became of the mail (%s, %#)', async (button, route, Screen, status, body, key) => {
  answer(status, body);
  new Screen().render(MUI.main);
  press(`#${button}`);
  expect([sent(), notice()]).toEqual([[undefined, undefined], 'validation_error_mail_required']);
  find('[name=mail-input]').value = ' me@home.net ';
  press(`#${button}`);
  await expect.poll(notice).toBe(key);
  expect(sent()).toEqual([`${route}?username=me%40home.net`, undefined]);
});

test('a registration is sent when every field is right, and a refusal says which one the service doubts', async () => {
  new MRegisterView().render(MUI.main);
  const register = (values: Record<string, string>): (string | null)[] => {
    for (const [name, value] of Object.entries(values)) find(`[name=${name}]`).value = value;
    press('#register-btn');
    return [...document.querySelectorAll('.field-error')].map(({ textContent }) => textContent);
  };
  expect(register({ firstname: 'Ann3', lastname: '', email: 'me@home', pw: 'x'.repeat(31) })).toEqual([
    'validation_error_firstname_no_numbers',
    'validation_error_lastname_required',
    'validation_error_mail_invalid',
    'validation_error_password_maximum_length',
  ]);
  expect(register({ pw: 'secret ' }).at(-1)).toBe('validation_error_password_blank');
  expect(request).not.toHaveBeenCalled();
  answer(400, '{"error":"not activated","error_code":13}');
  const told = register({ firstname: 'Ann', lastname: 'Lee', email: 'me@home.net', pw: 'sec ret' });
  expect(told).toEqual(['', '', '', '']);
  await expect.poll(notice).toBe('t_register_error_username2');
  const fields = 'name=Ann&surname=Lee&username=me%40home.net&password=sec%20ret&survey=';
  expect(sent()).toEqual(['regist2?retailer=231412', fields]);
  answer(200, '');
  press('#register-btn');
  await expect.poll(() => document.querySelector('.dialog')?.textContent).toContain('t_register_thankyou');
});

test('an account that waits for its activation counts as registered, when the answer got lost', async () => {
  new MRegisterView().render(MUI.main);
  const values = { firstname: 'Ann', lastname: 'Lee', email: 'me@home.net', pw: 'secret' };
  for (const [name, value] of Object.entries(values)) find(`[name=${name}]`).value = value;
  answer(0, '');
  answer(400, '{"error":"User is disabled"}');
  press('#register-btn');
  await expect.poll(() => document.querySelector('.dialog')?.textContent).toContain('t_register_thankyou');
});

test.each([
  [401, 't_info_wrong_pw'],
  [503, 'login_fail_inet'],
  [0, 'login_fail_inet'],
])('only a refusal says that the password is wrong (status %i)', async (status, key) => {
  answer(status, '');
  expect(await passwordProblem('secret')).toBe(key);
});

test('a new password at a check is kept as the login is, and opens the menu for this run', async () => {
  credentials.set('accountAuth', `Basic ${btoa('me@home.net:old')}`);
  answer(200, '{"account":"me@home.net","name":"Me"}');
  expect(await passwordProblem('new')).toBeNull();
  expect(runStorage.getItem('accountAuthenticated')).toBe('true');
  expect(credentials.get('accountAuth')).toBe(`Basic ${btoa('me@home.net:new')}`);
  expect(credentials.get('accountAuthenticated')).toBeNull();
  for (const key of credentials.keys()) credentials.remove(key);
});

test('an account that could not be deleted stays, and says why when the service has a reason', async () => {
  runStorage.setItem('accountAuth', `Basic ${btoa('me@home.net:secret')}`);
  new MDeleteAccountView().render(MUI.main);
  for (const [status, body, told] of [
    [0, '', 'unknown_error'],
    [400, '{"error":"Locked","error_code":7}', 'Locked (7)'],
  ] as const) {
    find('[name=pw-input]').value = 'secret';
    answer(200, '{"account":"me@home.net","name":"Me"}');
    answer(status, body);
    // Without an answer the app looks whether it is still there.
    if (!status) answer(200, '{"account":"me@home.net","name":"Me"}');
    press('#delete');
    await expect.poll(() => document.querySelector('.dialog footer .red')).not.toBeNull();
    press('.dialog footer .red');
    await expect.poll(notice).toBe(told);
    await expect.poll(() => document.querySelector('.dialog')).toBeNull();
  }
  expect(runStorage.getItem('accountAuth')).not.toBeNull();
});

test.each([
  ['at once', [401]],
  ['at the next attempt', [0, 401]],
])('an account whose deletion was not answered is left as soon as that is known: %s', async (_when, looks) => {
  const startUI = vi.spyOn(APP, 'startUI').mockReset();
  runStorage.setItem('accountAuth', `Basic ${btoa('me@home.net:secret')}`);
  new MDeleteAccountView().render(MUI.main);
  find('[name=pw-input]').value = 'secret';
  answer(200, '{"account":"me@home.net","name":"Me"}');
  answer(0, '');
  for (const look of looks) answer(look, '');
  press('#delete');
  await expect.poll(() => document.querySelector('.dialog footer .red')).not.toBeNull();
  press('.dialog footer .red');
  if (looks.length > 1) {
    await expect.poll(notice).toBe('unknown_error');
    press('#delete');
  }
  await expect.poll(() => startUI.mock.calls.length).toBe(1);
  expect(runStorage.getItem('accountAuth')).toBeNull();
});
