/** Where a notice lies: in the head of the page that is seen, between its buttons. */
import { MUI } from './mui';

const BUTTONS = 'button, .icon-btn, [role=button]';

/** The widest room between two buttons, or between one and the edge, in pixels from both edges of the screen. */
function widestGap(head: HTMLElement): { left: number; right: number } {
  const { left: start, right: end } = head.getBoundingClientRect();
  const places = [...head.querySelectorAll(BUTTONS)].map((button) => button.getBoundingClientRect());
  const seen = places.filter(({ width }) => width > 0).sort((one, other) => one.left - other.left);
  let widest = { left: start, right: start };
  let from = start;
  for (const { left, right } of [...seen, { left: end, right: end }]) {
    if (left - from > widest.right - widest.left) widest = { left: from, right: left };
    from = Math.max(from, right);
  }
  return { left: widest.left - start, right: end - widest.right };
}

/** Pages without a head leave the place to the styles. */
export function leaveButtonsFree(notice: HTMLElement): void {
  const head = [...MUI.main.querySelectorAll<HTMLElement>('.page:not([inert]) header')].find(
    ({ offsetWidth }) => offsetWidth > 0,
  );
  const gap = head && widestGap(head);
  for (const side of ['left', 'right'] as const) {
    if (gap) notice.style.setProperty(`--${side}`, `${gap[side]}px`);
    else notice.style.removeProperty(`--${side}`);
  }
}
