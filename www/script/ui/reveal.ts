/** On a small phone, what an option opens below itself would stay unseen: it comes into sight, and the option stays. */

const scrolls = (element: Element): boolean => /auto|scroll/.test(getComputedStyle(element).overflowY);

function scrollerOf(control: Element): Element | null {
  let around = control.parentElement;
  while (around && !scrolls(around)) around = around.parentElement;
  return around;
}

/** Pixels that stay free below what has opened. */
const ROOM = 16;

/** The height of all that stands below the control. */
const below = (control: Element, scroller: Element): number =>
  (scroller.lastElementChild?.getBoundingClientRect().bottom ?? 0) - control.getBoundingClientRect().bottom;

/** What a change draws within the element. */
function drawnBy(change: () => void, around: Element): Element[] {
  const watch = new MutationObserver(() => {});
  watch.observe(around, { childList: true, subtree: true });
  try {
    change();
    const nodes = watch.takeRecords().flatMap(({ addedNodes }) => [...addedNodes]);
    return nodes.filter((node) => node instanceof Element);
  } finally {
    watch.disconnect();
  }
}

export function revealing(control: Element, change: () => void): void {
  const scroller = scrollerOf(control);
  if (!scroller) return change();
  const before = below(control, scroller);
  const drawn = drawnBy(change, scroller);
  // The change may have taken the whole screen away.
  if (!control.isConnected) return;
  const opened = below(control, scroller) - before;
  const [own, seen] = [control.getBoundingClientRect(), scroller.getBoundingClientRect()];
  // What replaces something else may be higher than the room that it adds.
  const ends = drawn.map((element) => element.getBoundingClientRect().bottom);
  const hidden = Math.max(own.bottom + opened, ...ends) + ROOM - seen.bottom;
  if (opened > 0 && hidden > 0) scroller.scrollBy({ top: Math.min(hidden, own.top - seen.top), behavior: 'smooth' });
}
