/** The maker's web pages: agreement, privacy, change log and help. */
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Home } from '../home';
import { escaped, html, notFound, routes, type WebHandler } from '../web';
import { HELP } from './help';

const APP = join(dirname(fileURLToPath(import.meta.url)), '../../www/app');

/** The app brings copies of these pages along, so that both read the same. The imprint is to be had from the copy only. */
const sitePage =
  (name: string, language: string): WebHandler =>
  async () =>
    html(await readFile(join(APP, name, language, `${name}.html`), 'utf8'));

const sitePages = Object.fromEntries(
  ['de', 'en'].flatMap((language) =>
    ['eula', 'privacy'].map((name) => [`GET /${language}/${name}`, sitePage(name, language)]),
  ),
);

const page = (title: string, paragraphs: readonly string[]): string =>
  [`<!doctype html><meta charset="utf-8"><title>${escaped(title)}</title><h1>${escaped(title)}</h1>`]
    .concat(paragraphs.map((paragraph) => `<p>${escaped(paragraph)}</p>`))
    .join('\n');

const HELP_PATH = '/help/nubra/';

export function addPages(home: Home): void {
  home.addHost(
    'www.maker.sim',
    routes({
      ...sitePages,
      'GET /checkliste': () => html(page('Supported devices', ['Cameras that record in the cloud are supported.'])),
    }),
  );
  home.addHost(
    'docs.maker.sim',
    routes({
      'GET /doku-de/': () =>
        html(page('What is new', ['1.26.4: All screens of the app, with a simulated home to try it in.'])),
    }),
  );
  home.addHost(
    'help.sim',
    routes({
      [`GET ${HELP_PATH}`]: ({ path }) => {
        const [title, ...paragraphs] = HELP[path.slice(HELP_PATH.length)] ?? [];
        return title ? html(page(title, paragraphs)) : notFound();
      },
    }),
  );
}
