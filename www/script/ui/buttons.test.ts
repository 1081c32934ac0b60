/*
 * Taps and slides on rendered buttons and list rows with made touch events, and counts what their
 * callbacks hear. Time is faked, because fade mode decides by the clock whether a touch is a
 * command or a repetition. The tests therefore set the pauses themselves, counted from the
 * creation of a button, and start from an empty page with a newly initialised MUI.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MImageBtnView, MTextBtnView } from './buttons';
import { MUI } from './mui';
import { MSortableListView } from './sortable';

const all = (selector: string): HTMLElement[] => [...MUI.main.querySelectorAll<HTMLElement>(selector)];
/**
 * A lifted finger is no longer among the touches, so "touchend" carries an empty list.
 */
const touch = (target: Element | undefined, type: string, x = 0): void => {
  const event = new Event(type, { bubbles: true });
  target?.dispatchEvent(Object.assign(event, { touches: type === 'touchend' ? [] : [{ pageX: x, pageY: 0 }] }));
};
const tapOn = (target?: Element): void => {
  touch(target, 'touchstart');
  touch(target, 'touchend');
};

beforeEach(() => {
  // The clock has to be faked before a button is made, since a button takes its creation as its
  // last touch.
  vi.useFakeTimers();
  document.body.replaceChildren();
  MUI.init();
});
afterEach(() => vi.useRealTimers());

describe('command buttons', () => {
  // The guard is 400 ms and a pause of exactly 400 is enough. An ignored tap starts the guard
  // anew: in the quick series the taps 300 ms apart stay ignored, though the third comes 600 ms
  // after the one that counted. A clock set back by a minute is a distance of 60,000 ms, so that
  // tap counts.
  it.each([
    ['at once', [0], 0],
    ['after its creation', [400], 1],
    ['twice, the second too soon', [400, 200], 1],
    ['in a quick series', [400, 300, 300, 300], 1],
    ['with time between', [400, 500], 2],
    ['after the clock was set back', [-60_000], 1],
  ])('in fade mode, tapped %s, tell %j as %i', (_name, pauses, count) => {
    const callback = vi.fn();
    new MImageBtnView().setImg('buttons/btn_up.png').setFade(true).setCallback(callback).render(MUI.main);
    for (const pause of pauses) {
      // Moves the clock alone; timers that are due don't run.
      vi.setSystemTime(Date.now() + pause);
      tapOn(all('.img-btn')[0]);
    }
    expect(callback).toHaveBeenCalledTimes(count);
  });

  it('count a quick tap after one on another button', () => {
    const tapped: string[] = [];
    for (const name of ['up', 'stop']) {
      new MTextBtnView()
        .setText(name)
        .setFade(true)
        .setCallback(() => tapped.push(name))
        .render(MUI.main);
    }
    vi.advanceTimersByTime(400);
    const [up, stop] = all('.text-btn');
    // The four taps share one instant. "stop" resets the last touch of "up", so the next "up"
    // counts; the one after it follows its own button and is dropped.
    for (const button of [up, stop, up, up]) tapOn(button);
    expect(tapped).toEqual(['up', 'stop', 'up']);
  });

  // A speed of 50 is raised to 100, which makes the guard 50. The taps come 50 and 100 ms after
  // creation, so both count, and both highlights are still there at 100 ms.
  it('fade their highlight at least 100 ms and guard 50 ms less', async () => {
    const callback = vi.fn();
    new MTextBtnView().setText('Auto').setFade(true).setFadeSpeed(50).setCallback(callback).render(MUI.main);
    for (let taps = 0; taps < 2; taps++) {
      await vi.advanceTimersByTimeAsync(50);
      tapOn(all('.text-btn')[0]);
    }
    expect(callback).toHaveBeenCalledTimes(2);
    expect(all('.feedback-fade')).toHaveLength(2);
    // The asynchronous form also lets the promise settle that takes the highlight away.
    await vi.advanceTimersByTimeAsync(100);
    expect(all('.feedback-fade')).toHaveLength(0);
  });

  it('tell neither tap nor cancel while disabled', () => {
    const [tapped, cancelled] = [vi.fn(), vi.fn()];
    const button = new MImageBtnView().setHeight(2.5).setCallback(tapped).setOnCancel(cancelled).disable();
    button.render(MUI.main);
    // The height alone sets both sides, and the point of 2.5 becomes a dash in the class names.
    const [image] = all('.img-btn.h-2-5.w-2-5');
    const slide = (): void => {
      touch(image, 'touchstart');
      // Moving 33 pixels turns the touch into a cancelled one, as the last expectation shows: one
      // cancel, no tap.
      touch(image, 'touchmove', 33);
      touch(image, 'touchend');
    };
    tapOn(image);
    slide();
    expect([tapped.mock.calls.length, cancelled.mock.calls.length, image?.style.opacity]).toEqual([0, 0, '0.5']);
    button.enable();
    slide();
    expect([tapped.mock.calls.length, cancelled.mock.calls.length, image?.style.opacity]).toEqual([0, 1, '']);
  });
});

describe('sortable list', () => {
  it('moves a row with its kind, and tells only taps on the row', () => {
    const callback = vi.fn();
    const rows = [
      { text: 'A', value: 1, type: 'device' },
      { text: 'B', value: 2, type: 'device' },
      { text: 'C', value: 3, type: 'macro' },
    ];
    const list = new MSortableListView().setList(rows).setCallback(callback).render(MUI.main);
    const up = (index: number): HTMLElement | undefined => all('.drag-icon:last-child')[index];
    tapOn(up(0));
    // The first row has nowhere to go, so this changes nothing; the tap on the third row's icon
    // swaps C with B.
    tapOn(up(2));
    expect(list.getValues()).toEqual(['1', '3', '2']);
    expect(callback).not.toHaveBeenCalled();
    tapOn(all('.item')[1]);
    // The second row is C by now, and its type has moved along with its value.
    expect(callback.mock.calls).toEqual([['3', 'macro']]);
    // A new list replaces the order made by hand.
    list.setList(rows.slice(1)).rerender();
    expect(list.getValues()).toEqual(['2', '3']);
    list.hideSortBtns().rerender();
    tapOn(all('.item')[0]);
    expect(callback).toHaveBeenCalledTimes(1);
  });
});
