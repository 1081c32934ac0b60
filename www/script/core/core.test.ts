/** The small tools of the core, by cases. */
import { expect, test, vi } from 'vitest';
import { MUrlParser } from './addresses';
import { sanitize } from './app';
import { address, format, pathPart } from './format';
import { Scope } from './scope';
import { XC_url } from './url';
import { MValidator } from './validator';

// Each row runs as a test of its own. `as const` keeps the names of the checks literal, so a name
// that `MValidator` lacks fails to compile.
test.each([
  ['validateIP', '192.168.001.1', true],
  ['validateIP', '192.168.1.256', false],
  ['validateIP', '10.0.1', false],
  ['validateHTTP', 'http://10.0.0.1', true],
  ['validateHTTP', 'hub.local/path?x=1', true],
  ['validateHTTP', 'localhost', false],
  ['validateHTTP', 'ftp://hub.local', false],
  ['validateMail', 'a.b@example.com', true],
  ['validateMail', '"a b"@[10.0.0.1]', true],
  ['validateMail', 'a@b', false],
  ['validatePhone', '+49 170/123-45', true],
  ['validatePhone', '(0170) 12345', true],
  ['validatePhone', '+49 (170) 1', false],
  ['validateNoNumbers', '', false],
  ['validateOnlyNumbers', '12a', false],
] as const)('%s of "%s" is %s', (check, value, expected) => {
  expect(MValidator[check](value)).toBe(expected);
});

test('addresses are taken apart at their first mark', () => {
  expect(MUrlParser.fromQuery('token=YWJj==&b')).toEqual({ token: 'YWJj==', b: '' });
  // The password may hold an "@", and a further "@" or "://" after the start of the path changes
  // nothing.
  expect(XC_url.parse('https://user:p@ss@host:8443/path?back=http://other/@x')).toEqual({
    protocol: 'https:',
    auth: 'user:p@ss',
    hostname: 'host',
    port: '8443',
    path: '/path?back=http://other/@x',
  });
  expect(XC_url.parse('host/path')).toEqual({});
  // Port, path and both query pairs have to survive the way there and back. The "/" in the last
  // value would come out as "%2F" if either way encoded.
  const typed = 'https://hub.local:81/on?level=5&x=a/b';
  expect(MUrlParser.objToUrl(MUrlParser.urlToObj(typed))).toBe(typed);
});

test('values that become part of a text, an address or a path stay values', () => {
  // The inserted "{1}" is not filled in a second time, and the pattern's own "{1}" stays because
  // no second value is given.
  expect(format('{0} {1} {0}', '{1}')).toBe('{1} {1} {1}');
  expect(address`${'https://cloud/'}devices/${'a/../b?c'}`).toBe('https://cloud/devices/a%2F..%2Fb%3Fc');
  expect(pathPart('../on"<x>')).toBe('onx');
  // The first "ajax" has no character before it and stays, while "xajax" goes as a whole;
  // "</script>" loses only its word and leaves "</>".
  expect(sanitize('ajax <script>echo 1</script> xajax')).toBe('ajax 1</> ');
});

test('a scope ends what was started in it, and nothing starts after its end', async () => {
  const scope = new Scope();
  const told: string[] = [];
  scope.after(0, () => told.push('timer'));
  scope.every(1, () => told.push('poll'));
  const inner = scope.child();
  inner.onEnd(() => told.push('inner ended'));
  scope.end();
  scope.after(0, () => told.push('late timer'));
  scope.guard(() => told.push('late answer'))();
  // Longer than both timers need. Had one of them outlived the scope, its text would stand in
  // `told` by now.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(told).toEqual(['inner ended']);
});

test('an end that fails is reported, and holds back no other', () => {
  vi.useFakeTimers();
  const scope = new Scope();
  const next = vi.fn();
  scope.onEnd(() => {
    throw new Error('broken');
  });
  scope.onEnd(next);
  scope.end();
  expect(next).toHaveBeenCalledOnce();
  // `end` itself does not throw: the error comes out of a timer, after `next` has been called. The
  // fake timers let the test catch it here.
  expect(() => vi.runAllTimers()).toThrow('broken');
  vi.useRealTimers();
});
