import { beforeEach, expect, test, vi } from 'vitest';
import { onTouch } from './touch';

const told: string[] = [];
let element: HTMLElement;

const touch = (name: string, x?: number, y = 100): void => {
  const event = new Event(name, { bubbles: true, cancelable: true });
  Object.assign(event, { touches: x === undefined ? [] : [{ pageX: x, pageY: y }] });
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

test('a finger that stops a running list taps nothing in it', async () => {
  vi.useRealTimers();
  const list = document.createElement('ul');
  document.body.append(list);
  list.append(element);
  const pass = (time: number): Promise<void> => new Promise((done) => setTimeout(done, time));
  const tap = async (steps: number): Promise<void> => {
    for (let step = 0; step < steps; step++) {
      list.dispatchEvent(new Event('scroll'));
      await pass(5);
    }
    touch('touchstart', 100);
    touch('touchend');
    await pass(400);
  };
  await tap(2);
  expect(told).toEqual([]);
  // One jump, such as to a chosen entry, is over at once.
  await tap(1);
  expect(told).toEqual(['tap']);
});
