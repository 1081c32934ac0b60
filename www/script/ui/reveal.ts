/** On a small phone, what an option opens below itself would stay unseen: it comes into sight, and the option stays. */

const scrolls = (element: Element): boolean => /auto|scroll/.test(getComputedStyle(element).overflowY);

function scrollerOf(control: Element): Element | null {
  let around = control.parentElement;
  while (around && !scrolls(around)) around = around.parentElement;
  return around;
}

/** Of what opens: its distance from the option and from the edge. */
const ROOM = 16;

/** Room that is taken below the control. */
const below = (control: Element, scroller: Element): number =>
  (scroller.lastElementChild?.getBoundingClientRect().bottom ?? 0) - control.getBoundingClientRect().bottom;

export function revealing(control: Element, change: () => void): void {
  const scroller = scrollerOf(control);
  const before = scroller ? below(control, scroller) : 0;
  change();
  // The change may have taken the whole screen away.
  if (!scroller || !control.isConnected) return;
  const opened = below(control, scroller) - before;
  const [own, seen] = [control.getBoundingClientRect(), scroller.getBoundingClientRect()];
  const hidden = own.bottom + opened + ROOM - seen.bottom;
  if (opened > 0 && hidden > 0) scroller.scrollBy({ top: Math.min(hidden, own.top - seen.top), behavior: 'smooth' });
}
