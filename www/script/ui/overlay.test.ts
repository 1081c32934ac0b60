import { expect, test } from 'vitest';
import { busy, MOverlay } from './overlay';

test('the app stays covered until the last of several works has ended, also by a failure', async () => {
  document.body.innerHTML = '<div id="main"></div>';
  const ends: (() => void)[] = [];
  const works = [1, 2].map((number) =>
    busy('waiting', () => new Promise<void>((resolve, reject) => ends.push(number === 2 ? reject : resolve))),
  );
  ends[0]?.();
  await works[0];
  expect(MOverlay.isSetted()).toBe(true);
  ends[1]?.();
  await works[1]?.catch(() => {});
  expect(MOverlay.isSetted()).toBe(false);
});
