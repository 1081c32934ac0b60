/*
 * Tries `isComplete` on small projects written to disk. Each case puts the same lock file into a
 * fresh temporary folder, adds the note of an installation unless there is none, compares the
 * answer and removes the folder.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { isComplete } from './packages.mjs';

const here = { os: [process.platform], cpu: [process.arch] };
/**
 * No case installs "tool-elsewhere", so the first one also shows that packages for another system
 * aren't missed.
 */
const LOCK = {
  '': { version: '1' },
  'node_modules/tool': { version: '2', dev: true },
  'node_modules/tool-here': { version: '2', optional: true, ...here },
  'node_modules/tool-elsewhere': { version: '2', optional: true, os: ['elsewhere'] },
};
const { 'node_modules/tool': tool, 'node_modules/tool-here': program } = LOCK;

it.each([
  ['all that this computer needs', { tool, program }, true],
  ['no tools', { program }, false],
  ['an older tool', { tool: { version: '1' }, program }, false],
  ["another computer's programs", { tool }, false],
  ['nothing', null, false],
])('looks whether the packages are there: %s', (_, installed, expected) => {
  const root = mkdtempSync(join(tmpdir(), 'packages-test-'));
  const write = (file: string, packages: object): void => writeFileSync(join(root, file), JSON.stringify({ packages }));
  write('package-lock.json', LOCK);
  if (installed) {
    mkdirSync(join(root, 'node_modules'));
    // A package that the case leaves out is undefined here, and `JSON.stringify` drops its key
    // from the note.
    const { program, tool } = installed as Record<string, object>;
    write('node_modules/.package-lock.json', { 'node_modules/tool': tool, 'node_modules/tool-here': program });
  }
  expect(isComplete(root)).toBe(expected);
  rmSync(root, { recursive: true });
});
