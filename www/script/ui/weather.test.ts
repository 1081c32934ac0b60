/*
 * Runs the weather block on fake timers against a source whose answers are given by hand. The
 * mocked update only keeps the callback it receives in answer, so a test decides when a request
 * ends and whether it brings a reading or null. The count of update calls shows which events start
 * a request; the spin class and the notices in the document show what the user would see.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Scope } from '../core/scope';
import { MEvents } from './events';
import { MUI } from './mui';
import { MWeatherView, type WeatherReading } from './weather';

const reading = { city: 'Ulm', desc: 'sun', temp: '1 °C', icon: '01d', windDirection: 0 } as WeatherReading;
/**
 * The tiles are drawn in a fixed order, so index 1 is the wind picture.
 */
const pictures = (): string[] => [...document.querySelectorAll<HTMLImageElement>('.tiles img')].map(({ src }) => src);
let answer: (reading: WeatherReading | null) => void;
const update = vi.fn((done: typeof answer) => {
  answer = done;
});

function open(scope = new Scope()): () => boolean {
  const view = new MWeatherView({
    container: MUI.main,
    source: { getWeather: () => reading, update },
    scope,
  }).getView();
  return () => view.querySelector('.spin') !== null;
}

beforeEach(() => {
  vi.useFakeTimers();
  update.mockClear();
  document.body.replaceChildren();
  MUI.init();
});
afterEach(() => vi.useRealTimers());

it('turns for at least a second, and asks once at a time', () => {
  const scope = new Scope();
  const isSpinning = open(scope);
  expect(pictures()[1]).toContain('/wind0.png');
  vi.advanceTimersByTime(1000);
  MEvents.trigger(MEvents.APP_RESUME);
  expect(update).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(300);
  answer({ ...reading, windDirection: undefined });
  expect(pictures()[1]).toContain('/wind_stateless.png');
  // The answer came 300 ms after the request began, so the spinner has 1000 - 300 = 700 ms left.
  vi.advanceTimersByTime(699);
  expect(isSpinning()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isSpinning()).toBe(false);
  MEvents.trigger(MEvents.WEATHER_UPDATED);
  expect(update).toHaveBeenCalledTimes(2);
  // Another place, while that of the last one is still under way.
  MEvents.trigger(MEvents.WEATHER_UPDATED);
  answer(reading);
  vi.advanceTimersByTime(1000);
  // The event that came during the second request was remembered, and starts the third when that
  // turn ends.
  expect(update).toHaveBeenCalledTimes(3);
  answer(reading);
  vi.advanceTimersByTime(1000);
  expect([update.mock.calls.length, isSpinning()]).toEqual([3, false]);
  scope.end();
});

it('is renewed without a word after a pause, and when it has grown old', () => {
  let isOld = false;
  const view = { container: MUI.main, source: { getWeather: () => reading, update, isOld: () => isOld } };
  new MWeatherView({ ...view, scope: new Scope() });
  vi.advanceTimersByTime(1000);
  answer(reading);
  vi.advanceTimersByTime(2 * 60_000);
  expect(update).toHaveBeenCalledTimes(1);
  MEvents.trigger(MEvents.APP_RESUME);
  answer(null);
  isOld = true;
  // The minute checks fall at 60, 120 and 180 s; the clock stands at 121 s, so this step crosses
  // just one.
  vi.advanceTimersByTime(60_000);
  expect(update).toHaveBeenCalledTimes(3);
  expect(document.querySelector('.noty')).toBeNull();
});

it('keeps the last reading and says so when a request fails, but not on a screen that is gone', () => {
  const scope = new Scope();
  const isSpinning = open(scope);
  vi.advanceTimersByTime(2500);
  answer(null);
  // The request took 1500 ms, so the remaining wait is max(0, 1000 - 1500) = 0 and a zero step
  // fires it.
  vi.advanceTimersByTime(0);
  expect(isSpinning()).toBe(false);
  expect(document.querySelectorAll('.noty.warning')).toHaveLength(1);
  document.querySelector('.noty')?.remove();
  MEvents.trigger(MEvents.WEATHER_UPDATED);
  scope.end();
  // The guard of the ended scope drops this answer.
  answer(null);
  expect(document.querySelector('.noty')).toBeNull();
});
