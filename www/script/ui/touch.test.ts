import { beforeEach, expect, test, vi } from 'vitest';
import { onTouch, tap } from './touch';

const told: string[] = [];
let element: HTMLElement;

const touch = (name: string, x?: number, y = 100, fingers = 1): void => {
  const event = new Event(name, { bubbles: true, cancelable: true });
  Object.assign(event, { touches: x === undefined ? [] : Array(fingers).fill({ pageX: x, pageY: y }) });
  element.dispatchEvent(event);
};

beforeEach(() => {
  vi.useFakeTimers();
  told.length = 0;
  element = document.createElement('div');
  onTouch({
    el: element,
    onEnd: () => told.push('tap'),
    onCancel: () => told.push('cancel'),
    onSwipeL: () => told.push('left'),
    onSwipeR: () => told.push('right'),
    onLongPress: () => told.push('long'),
    noDoubleTap: true,
  });
});

test.each([
  ['32 px on both axes', [[132, 132]], ['tap']],
  [
    '33 px on one axis',
    [
      [133, 100],
      [150, 100],
    ],
    ['cancel'],
  ],
  [
    '126 px to the left, and back',
    [
      [-26, 100],
      [400, 100],
    ],
    ['left', 'cancel'],
  ],
])('%s', (_name, moves, expected) => {
  touch('touchstart', 100);
  for (const [x, y] of moves) touch('touchmove', x, y);
  touch('touchend');
  expect(told).toEqual(expected);
});

test('two fingers zoom and swipe nothing, nor does the one that stays longer', () => {
  touch('touchstart', 100);
  touch('touchstart', 100, 100, 2);
  touch('touchmove', 150, 100, 2);
  touch('touchmove', 400, 100);
  expect(told).toEqual(['cancel']);
});

test('a click that only follows a finger is none, but one after the back key counts', () => {
  const run = vi.fn();
  document.body.append(tap(element, run));
  for (const name of ['touchstart', 'touchend']) touch(name, 100);
  element.click();
  expect(run).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(2000);
  for (const name of ['touchstart', 'touchend']) document.body.dispatchEvent(new Event(name, { bubbles: true }));
  element.click();
  expect(run).toHaveBeenCalledTimes(2);
});

test('a quick second tap is ignored, a held one is a long press and a tap', () => {
  const tap = (): void => {
    touch('touchstart', 100);
    touch('touchend');
  };
  tap();
  vi.advanceTimersByTime(200);
  tap();
  vi.advanceTimersByTime(1200);
  touch('touchstart', 100);
  vi.advanceTimersByTime(1000);
  touch('touchend');
  expect(told).toEqual(['tap', 'long', 'tap']);
});

test('a long press is told once, and as long after its own start as it takes', () => {
  touch('touchstart', 100);
  touch('touchend');
  vi.advanceTimersByTime(500);
  touch('touchstart', 100);
  vi.advanceTimersByTime(900);
  expect(told).toEqual(['tap']);
  vi.advanceTimersByTime(1000);
  expect(told).toEqual(['tap', 'long']);
});

test('a finger that stops a running list taps nothing in it', async () => {
  vi.useRealTimers();
  const list = document.createElement('ul');
  document.body.append(list);
  list.append(element);
  const pass = (time: number): Promise<void> => new Promise((done) => setTimeout(done, time));
  const tap = async (steps: number, between = 5): Promise<void> => {
    for (let step = 0; step < steps; step++) {
      list.dispatchEvent(new Event('scroll'));
      await pass(between);
    }
    touch('touchstart', 100);
    touch('touchend');
    await pass(400);
  };
  await tap(2);
  // A slow phone shows few frames, and the list takes no more steps than that.
  await tap(2, 150);
  expect(told).toEqual([]);
  // One jump, such as to a chosen entry, is over at once.
  await tap(1);
  expect(told).toEqual(['tap']);
});
