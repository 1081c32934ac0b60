/** Links that lead out of the app. On iOS the system itself takes them from the app's own view. */
import { XC } from '../core/host';
import { type Child, el } from '../ui/dom';

export const outsideLink = (label: Child, address: string, className?: string): HTMLAnchorElement =>
  el(
    'a',
    { class: className, href: address, rel: 'noopener noreferrer', target: XC.type === 'iOS' ? null : '_blank' },
    label,
  );

export const buttonLink = (label: Child, address: string, look = ''): HTMLAnchorElement =>
  outsideLink(label, address, `link-button btn ${look}`.trim());
