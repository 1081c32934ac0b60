/** What opens beside the app, which goes on meanwhile: pages in the system's browser, and other makers' apps. */
import { XC } from '../core/host';
import type { TextKey } from '../texts/keys';
import { el } from './dom';
import { text } from './markup';
import { MNoty } from './noty';

export function openOutside(url: string): void {
  if (XC.type === 'Android' || XC.type === 'QT') return XC.callHost('SYSTEM', 'loadUrl', { url });
  const link = el('a', { href: url, rel: 'noreferrer noopener', target: XC.type === 'iOS' ? null : '_blank' });
  link.click();
  // The address may hold a login.
  link.removeAttribute('href');
}

const PHONES = ['iOS', 'Android', 'WinPhone'];

/** By its name on this host. Computers have none of these apps. */
export function openApp(scheme: string | undefined, notice?: TextKey): void {
  if (!scheme || !PHONES.includes(XC.type)) return MNoty.info(text('app_needs_phone'));
  if (notice) MNoty.info(text(notice));
  XC.callHost('SYSTEM', 'startApp', { scheme });
}
