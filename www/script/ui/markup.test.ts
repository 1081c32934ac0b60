/*
 * Checks both ways into markup. Values filled into a template must come out as plain text,
 * whatever characters they hold, while a fetched page may keep its structure but no scripts,
 * handlers, frames or styles.
 */
import { expect, test } from 'vitest';
import { el } from './dom';
import { clean, fillInto, join, Markup, text } from './markup';

const EVIL = '<img src=x onerror=alert(1)>';
const shown = (content: Markup): HTMLElement => el('p', null, content);

test('a name shows as named, whatever it holds', () => {
  // Each name is special to some step: markup to the parser, "$&" to a replacement by string,
  // "{0}" and "%s" to the filling itself. The template's "{1}" has no value and stays visible.
  for (const name of [EVIL, '$&', '{0}', '%s']) {
    expect(shown(fillInto('<b>{0}</b> is off.{1}', name)).textContent).toBe(`${name} is off.{1}`);
    expect(shown(fillInto('"%s" failed<br>', { '%s': name })).textContent).toBe(`"${name}" failed`);
    expect(el('p', null, name).textContent).toBe(name);
  }
  expect(shown(fillInto('{0}', EVIL)).querySelector('img')).toBeNull();
  expect(shown(text(EVIL as string)).textContent).toBe(EVIL);
  expect(shown(join('a <b>', new Markup('<b>c</b>'))).innerHTML).toBe('a &lt;b&gt;<b>c</b>');
  // As a string the tags are gone and the entities decoded, so the escaped "&" of the value reads
  // as typed.
  expect(String(fillInto('<b>{0}</b> &amp; more', 'A & B'))).toBe('A & B & more');
});

test('a fetched page keeps its text and links, and nothing that acts', () => {
  const page = `<html><script>bad()</script><div id="content"><h1 onclick="bad()">Terms</h1><script>bad()</script>
    <a href="javascript:bad()">a</a><a href="https://maker.sim">b</a><iframe src="//x"></iframe><style>*{}</style></div>`;
  const holder = el('div', null, clean(page));
  expect(holder.querySelector('h1')?.outerHTML).toBe('<h1>Terms</h1>');
  // The link with a script address stays as an element and loses just its `href`.
  expect([...holder.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    null,
    'https://maker.sim',
  ]);
  expect(holder.querySelector('script, iframe, style')).toBeNull();
  expect(holder.querySelector('a:not([target=_blank])')).toBeNull();
});
