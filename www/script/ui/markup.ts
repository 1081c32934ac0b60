/**
 * The two kinds of text. `text` fills values into a text of the language tables and escapes each of them; `clean`
 * takes what is harmless out of a fetched page. Everything else is a string and is shown as it stands.
 */
import DOMPurify from 'dompurify';
import { lookup } from '../texts';
import type { KeyOf } from '../texts/keys';

const ALLOWED_TAGS = (
  'a b br center code div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre small span strong sub sup table tbody td tfoot ' +
  'th thead tr u ul section article header footer dl dt dd blockquote figure figcaption'
).split(' ');
const CLEANING = {
  ALLOWED_TAGS,
  ALLOWED_ATTR: ['href', 'src', 'alt', 'title', 'id', 'class', 'colspan', 'rowspan', 'width', 'height', 'lang'],
  ALLOW_DATA_ATTR: false,
  ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|\.?\/?images\/|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
};

export class Markup {
  constructor(readonly html: string) {}

  render(): Node {
    if (!/[<&]/.test(this.html)) return document.createTextNode(this.html);
    return clean(this.html);
  }
  /** The plain text, for captions, sorting and places that take no markup. */
  toString(): string {
    return /[<&]/.test(this.html) ? (this.render().textContent ?? '') : this.html;
  }
}

/** A fetched page reduced to harmless elements. Links open outside the app: there is no way back from another page. */
export function clean(html: string): DocumentFragment {
  const content = DOMPurify.sanitize(html, { ...CLEANING, RETURN_DOM_FRAGMENT: true }) as DocumentFragment;
  for (const link of content.querySelectorAll('a'))
    Object.assign(link, { target: '_blank', rel: 'noopener noreferrer' });
  return content;
}

const escapeHtml = (value: unknown): string =>
  String(value).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

export type Filler = string | number | Markup;
const filled = (value: Filler): string => (value instanceof Markup ? value.html : escapeHtml(value));

/**
 * A text by key. Values fill "{0}", "{1}" … by position; texts with other places take a record, such as
 * `text('error_device_not_reachable', { '%s': device.name })`.
 */
export function text<K extends string>(key: KeyOf<K>, ...values: Filler[] | [Record<string, Filler>]): Markup {
  const found = lookup(key);
  // What no table holds is a name from a catalog, a device or a service, and no markup.
  return fillInto(found === key ? escapeHtml(key) : found, ...values);
}

export function fillInto(template: string, ...values: Filler[] | [Record<string, Filler>]): Markup {
  const [first] = values;
  if (first === undefined) return new Markup(template);
  if (typeof first !== 'object' || first instanceof Markup) {
    return new Markup(
      template.replace(/\{(\d+)\}/g, (place, index) => {
        const value = (values as Filler[])[Number(index)];
        return value === undefined ? place : filled(value);
      }),
    );
  }
  const places = Object.keys(first).sort((a, b) => b.length - a.length);
  const pattern = new RegExp(places.map((place) => place.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|'), 'g');
  return new Markup(template.replace(pattern, (place) => filled(first[place] as Filler)));
}

/** Several pieces as one markup; strings among them are text. */
export const join = (...pieces: Filler[]): Markup => new Markup(pieces.map(filled).join(''));
