import { afterEach, expect, it, vi } from 'vitest';
import { XC_async } from './async';
import { offerModules } from './modules';
import { XC_fs } from './shim';

afterEach(() => vi.unstubAllGlobals());

it('gives scripts from outside the modules of a desktop runtime, and each of their own once', () => {
  for (const name of ['require', 'Buffer']) vi.stubGlobal(name, undefined);
  vi.stubGlobal('dov', { uxa: { lamp: { Handler: class {} } } });
  offerModules();
  const { require } = window as unknown as { require(name: string): unknown };
  expect(require('../lib/fs')).toBe(XC_fs);
  const lamp = require('dov.uxa.lamp');
  expect(lamp).toBeInstanceOf(Object);
  expect(require('./node_modules/dov.uxa.lamp.js')).toBe(lamp);
  for (const unknown of ['dov.uxa.heater', 'constructor', 'x.toString']) expect(require(unknown)).toBeNull();
});

it('tells the end of a list once, with the first failure', () => {
  const done = vi.fn();
  const complete: ((error?: unknown) => void)[] = [];
  XC_async.each([1, 2, 3], (_item, tell) => void complete.push(tell), done);
  complete[1]!('failed');
  for (const tell of complete) tell();
  expect(done.mock.calls).toEqual([['failed']]);
});
