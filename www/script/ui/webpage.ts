/** Pages of the maker's web site, and the copies of them that the app brings along: fetched, cleaned, ready to show. */
import { CFG } from '../core/config';
import { format } from '../core/format';
import { appFile, request } from '../core/web';
import { clean } from './markup';
import { getCurrentLangKey } from './utils';

type Addresses = string | Record<string, string>;

interface PageRequest {
  url: string;
  /** The part of the page that is shown; without it, a page counts as not found. */
  selector?: string;
  timeout?: number;
  /** Changes the source before it is read. */
  edit?: (source: string) => string;
}

const SHIPPED = ['de', 'en'];

export async function loadPage({ url, selector, timeout, edit }: PageRequest): Promise<DocumentFragment> {
  const source = url.startsWith('./') ? await appFile(url) : await webPage(url, timeout);
  const page = new DOMParser().parseFromString(edit ? edit(source) : source, 'text/html');
  const part = selector ? page.querySelector(selector) : page.body;
  if (!part) throw new Error(`${url}: no ${selector}`);
  const content = clean(part.innerHTML);
  for (const spacer of content.querySelectorAll('.vc_empty_space')) spacer.remove();
  resolveAddresses(content, new URL(url, document.baseURI));
  return content;
}

async function webPage(url: string, timeout?: number): Promise<string> {
  const reply = await request({ url, timeout, headers: { 'Content-Type': 'charset=UTF-8' } });
  if (reply.status < 200 || reply.status > 299) throw new Error(`${url}: ${reply.status}`);
  return reply.text;
}

/** The page was written for another place: what its links and pictures name is found where it lies. */
function resolveAddresses(content: DocumentFragment, base: URL): void {
  for (const link of content.querySelectorAll('a[href]')) resolveAddress(link, 'href', base);
  for (const image of content.querySelectorAll('img[src]')) {
    image.addEventListener('error', () => image.remove());
    resolveAddress(image, 'src', base);
  }
}

/** An address that can't be read costs its link or picture, not the page. */
function resolveAddress(element: Element, name: 'href' | 'src', base: URL): void {
  try {
    element.setAttribute(name, new URL(element.getAttribute(name) ?? '', base).href);
  } catch {
    element.replaceWith(...element.childNodes);
  }
}

interface SitePage {
  /** One address, or one for each language. */
  addresses: Addresses;
  /** The path of the shipped copy with "{0}" for the language. */
  copy: string;
  selector: string;
  timeout: number;
}

/** The web site's page or, when it can't be had, the shipped copy. */
export async function loadSitePage({ addresses, copy, selector, timeout }: SitePage): Promise<DocumentFragment> {
  const language = pageLanguage(addresses);
  const shipped = format(copy, SHIPPED.includes(language) ? language : CFG.defaults.lang);
  for (const url of [addressInLanguage(addresses), shipped, shipped]) {
    const page = url && (await loadPage({ url, selector, timeout }).catch(() => null));
    if (page) return page;
  }
  throw new Error(`${shipped}: not found`);
}

export const addressInLanguage = (addresses: Addresses): string | undefined =>
  typeof addresses === 'string' ? addresses : addresses[pageLanguage(addresses)];

function pageLanguage(addresses: Addresses): string {
  const language = getCurrentLangKey('de');
  const isOffered = typeof addresses !== 'string' && Object.hasOwn(addresses, language);
  return isOffered || SHIPPED.includes(language) ? language : CFG.defaults.lang;
}
