/*
 * Checks how a site page is cleaned and what takes its place when it can't be had, with the web
 * request and the reading of app files both mocked. Each test sets what these two give and
 * compares the returned fragment as HTML text.
 */
import { expect, it, vi } from 'vitest';
import { appFile, request } from '../core/web';
import { loadSitePage } from './webpage';

vi.mock('../core/web');

const site = { addresses: 'https://site.test/eula', copy: './eula/{0}/eula.html', selector: '#content', timeout: 3000 };
const page = (content: string): string => `<html><body><nav>menu</nav><div id="content">${content}</div></body></html>`;
const reply = (status: number, text: string) => ({ status, text, headers: {} });
const htmlOf = (content: DocumentFragment): string => {
  const holder = document.createElement('div');
  holder.append(content);
  return holder.innerHTML;
};

it('shows the harmless part of the page, with links that open outside', async () => {
  // The first link is resolved against the site's address; the second names no host, so new URL
  // throws and only its text "c" stays.
  const text = '<p onclick="x()">A<script>x()</script><a href="/b">b</a><a href="https://">c</a></p>';
  const source = `${text}<i class="vc_empty_space">-</i>`;
  vi.mocked(request).mockResolvedValue(reply(200, page(source)));
  const html = htmlOf(await loadSitePage(site));
  expect(html).toBe('<p>A<a href="https://site.test/b" target="_blank" rel="noopener noreferrer">b</a>c</p>');
});

// The hotspot answers with 200, but its page has no #content, so loadPage throws as it does for a
// 500.
it.each([
  ['an error page', () => Promise.resolve(reply(500, page('Error')))],
  ['the login page of a hotspot', () => Promise.resolve(reply(200, '<h1>Free Wi-Fi</h1>'))],
  ['no answer', () => Promise.reject(new Error('timeout'))],
])('takes the shipped copy after %s', async (_name, answer) => {
  localStorage.setItem('language', 'fr');
  vi.mocked(request).mockImplementation(answer);
  // The shipped path is tried twice in a row: the first reading fails, the second gives the copy.
  vi.mocked(appFile).mockReset().mockRejectedValueOnce(new Error('busy')).mockResolvedValueOnce(page('Copy'));
  expect(htmlOf(await loadSitePage(site))).toBe('Copy');
  expect(appFile).toHaveBeenLastCalledWith('./eula/en/eula.html');
});

it('fails when the copy cannot be read twice', async () => {
  vi.mocked(request).mockRejectedValue(new Error('offline'));
  vi.mocked(appFile).mockReset().mockRejectedValue(new Error('missing'));
  await expect(loadSitePage(site)).rejects.toThrow();
  expect(appFile).toHaveBeenCalledTimes(2);
});
