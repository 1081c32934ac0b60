/*
 * Checks what the two login screens hand to the account service. Each case draws a screen, types
 * mail and password with blanks around them and presses the button. The phone's screen has to trim
 * both, the tablet's has to leave them alone.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { press } from '../devices/testing';
import { MAccountHandler } from '../services/account';
import { loadTexts } from '../texts';
import { MUI } from '../ui/mui';
import { MPhoneLoginView, MTabletLoginView } from './login';

beforeAll(() => loadTexts('en'));

it.each([
  ['a phone without the blanks around them', MPhoneLoginView, 'eva@example.com', 'secret'],
  ['a tablet as they were typed', MTabletLoginView, ' eva@example.com ', ' secret '],
])('mail and password leave %s', (_case, Login, ...sent) => {
  MUI.init();
  const login = vi.spyOn(MAccountHandler.prototype, 'loginWithCredentials').mockReturnValue();
  const page = document.createElement('div');
  new Login().render(page);
  // Fields for mail addresses take the blanks off themselves.
  const mail = page.querySelector<HTMLInputElement>('input[name=mail]')!;
  mail.type = 'text';
  mail.value = ' eva@example.com ';
  page.querySelector<HTMLInputElement>('input[name=pswd]')!.value = ' secret ';
  press([...page.querySelectorAll('button')].find(({ textContent }) => textContent === 'Login'));
  // Just mail and password are compared, not the switch and the callbacks that follow them.
  expect(login.mock.lastCall?.slice(0, 2)).toEqual(sent);
});
