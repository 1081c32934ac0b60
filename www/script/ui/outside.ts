/** Opens a page that is no part of the app, in the system's browser: the app goes on meanwhile. */
import { XC } from '../core/host';
import { el } from './dom';

export function openOutside(url: string): void {
  if (XC.type === 'Android' || XC.type === 'QT') return XC.callHost('SYSTEM', 'loadUrl', { url });
  const link = el('a', { href: url, rel: 'noreferrer noopener', target: XC.type === 'iOS' ? null : '_blank' });
  link.click();
  // The address may hold a login.
  link.removeAttribute('href');
}
