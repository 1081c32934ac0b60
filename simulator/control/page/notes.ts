/** Logins, addresses and codes to copy; and what has happened lately. */
import type { Happening, Note } from '../model';
import { el, fill } from './dom';
import { type Live, liveList } from './list';

const SHOWN = 1200;

function copyButton(text: string, label: string): HTMLElement {
  const button = el('button', { type: 'button', class: 'copy', 'aria-label': `Copy ${label}` }, 'Copy');
  button.onclick = async () => {
    // A refusal by the browser becomes false instead of an error, and the button then asks to
    // select the text by hand.
    const isCopied = await navigator.clipboard.writeText(text).then(
      () => true,
      () => false,
    );
    button.textContent = isCopied ? 'Copied' : 'Select it';
    // The button goes back to its first word after 1.2 s.
    setTimeout(() => {
      button.textContent = 'Copy';
    }, SHOWN);
  };
  return button;
}

const line = ({ label, text }: Note['lines'][number]): HTMLElement =>
  el(
    'li',
    null,
    el('div', null, label && el('span', { class: 'label' }, label), el('code', null, text)),
    copyButton(text, label),
  );

function noteCard(): Live<Note> {
  const [title, lines] = [el('h3'), el('ul')];
  return {
    element: el('article', { class: 'card note' }, title, lines),
    show(note) {
      title.textContent = note.title;
      // Replaces all lines of the note. liveList calls this only when the note has changed, so a
      // button that says "Copied" isn't swept away by every update.
      fill(lines, ...note.lines.map(line));
    },
  };
}
export function noteList(container: HTMLElement): (notes: readonly Note[]) => void {
  const cards = el('div', { class: 'cards wide' });
  container.append(cards);
  // Titles are the keys, so each note needs one of its own.
  return liveList(cards, ({ title }) => title, noteCard);
}

export function journal(container: HTMLElement): (happenings: readonly Happening[]) => void {
  const list = el('ol', { class: 'card happenings' });
  const empty = el('p', { class: 'card' }, 'Nothing has happened yet. Switch a lamp, here or in the app.');
  container.append(list, empty);
  return (happenings) => {
    // Exactly one of the two is visible: the list when something has happened, otherwise the hint.
    list.hidden = !happenings.length;
    empty.hidden = !list.hidden;
    const entries = happenings.map(({ time, what, where }) =>
      el('li', null, el('time', null, time), el('span', null, what), el('small', null, where)),
    );
    // Entries have no state or focus worth keeping, so they are made anew each time.
    fill(list, ...entries);
  };
}
