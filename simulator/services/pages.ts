/** The maker's web pages: agreement, privacy, change log and help. */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Home } from '../home';
import { escaped, html, notFound, routes, type WebHandler } from '../web';
import { helpPage } from './help';

/**
 * Found from the place of this module, so it doesn't matter in which folder the program is
 * started.
 */
const APP = join(dirname(fileURLToPath(import.meta.url)), '../../www/app');

/** The app brings copies of these pages along, so that both read the same. The imprint is to be had from the copy only. */
const sitePage =
  (name: string, language: string): WebHandler =>
  async () =>
    html(await readFile(join(APP, name, language, `${name}.html`), 'utf8'));

/**
 * Four routes, made of two languages and two names. "GET /de/eula" reads eula/de/eula.html below
 * APP, and does so at each request, so a changed file shows without a restart.
 */
const sitePages = Object.fromEntries(
  ['de', 'en'].flatMap((language) =>
    ['eula', 'privacy'].map((name) => [`GET /${language}/${name}`, sitePage(name, language)]),
  ),
);

/**
 * Title and paragraphs are escaped here, so the texts handed in must be plain: a tag among them
 * would be shown as text. The title serves as heading too.
 */
const page = (title: string, paragraphs: readonly string[]): string =>
  [`<!doctype html><meta charset="utf-8"><title>${escaped(title)}</title><h1>${escaped(title)}</h1>`]
    .concat(paragraphs.map((paragraph) => `<p>${escaped(paragraph)}</p>`))
    .join('\n');

/** Pages of a few sentences, by host and path. */
const PAGES: Record<string, Record<string, [title: string, ...paragraphs: string[]]>> = {
  'www.maker.sim': {
    '/checkliste': ['Supported devices', 'Cameras that record in the cloud are supported.'],
    '/service': [
      'Service',
      'Restart the gateway first: unplug it for ten seconds.',
      'If that does not help, write to us from the app: Settings, Contact support.',
    ],
  },
  'community.maker.sim': {
    '/': [
      'Questions and answers',
      'A device does not answer: is it in reach of its gateway? Thick walls and metal doors weaken the radio.',
      'A new phone: sign in to your account, and load your configuration in the settings.',
    ],
  },
  'docs.maker.sim': {
    '/doku-de/talvorin-ovu/changelog': [
      'Change log',
      '1.26.4: All screens of the app, with a simulated home to try it in.',
    ],
    '/doku-de/talvorin-ovu/cloud': [
      'Cloud services',
      'Devices of other makers that are reached by their cloud are added in the account, under Cloud connections.',
    ],
  },
};
/**
 * What follows this in the path is the name of the help page: "/help/nubra/abc" asks helpPage for
 * "abc". The closing slash belongs to it, or the name would begin with one.
 */
const HELP_PATH = '/help/nubra/';

export function addPages(home: Home): void {
  for (const [host, pages] of Object.entries(PAGES)) {
    const served = Object.entries(pages).map(([path, [title, ...paragraphs]]) => [
      `GET ${path}`,
      () => html(page(title, paragraphs)),
    ]);
    // For the other hosts the condition is false, and spreading false adds nothing. The pages of
    // the table come last, so they would win over a site page with the same path.
    home.addHost(host, routes({ ...(host === 'www.maker.sim' && sitePages), ...Object.fromEntries(served) }));
  }
  home.addHost(
    'help.sim',
    routes({
      [`GET ${HELP_PATH}`]: ({ path }) => {
        // Without a help page the list is empty, which leaves the title undefined and leads to the
        // answer "not found".
        const [title, ...paragraphs] = helpPage(path.slice(HELP_PATH.length)) ?? [];
        return title ? html(page(title, paragraphs)) : notFound();
      },
    }),
  );
}
