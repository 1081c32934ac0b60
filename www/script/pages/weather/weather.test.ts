/*
 * Drives the weather screens through the DOM as a user would: fields are filled, buttons pressed,
 * and then storage, notices and lists are read back. Before each test the storage is emptied and a
 * fresh simulated home is put behind the app; afterwards its host is closed. Hosts added to that
 * home supply the answers of the place search and the weather service. These come asynchronously,
 * so checks that depend on them wait, while those without a wait also prove that the effect was
 * immediate.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createHome, type Home } from '../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../simulator/test-host';
import { json } from '../../../../simulator/web';
import { XC } from '../../core/host';
import { storage } from '../../core/storage';
import { press } from '../../devices/testing';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { openBlank } from '../testing';
import { MWeatherForecastView } from './forecast';
import { MSettingsWeatherView } from './place';

let home: Home;
let host: TestHost;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  localStorage.clear();
  home = createHome({ patience: 0 });
  host = installTestHost(home);
  MUI.init();
  openBlank();
});
afterEach(() => host.close());

/**
 * The "!" only quiets the type checker: without a match this gives null, which one test below
 * expects.
 */
const find = <E extends HTMLElement = HTMLElement>(selector: string): E => document.querySelector<E>(selector)!;
const texts = (selector: string): string[] =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent ?? '');
const openPlace = (): void => void new MViewPage({ id: 'setting-weather', view: new MSettingsWeatherView() });
/**
 * A key that is not stored gives null, so three nulls mean that nothing was kept.
 */
const stored = () => (['weatherLocation', 'weatherCity', 'weatherData'] as const).map((key) => storage.getItem(key));
/**
 * A field that the form doesn't have throws here. Setting the value sends no input event, so the
 * form has to read its fields at the press.
 */
function save(fields: Record<string, string>): void {
  for (const [name, value] of Object.entries(fields)) find<HTMLInputElement>(`input[name=${name}]`).value = value;
  press(find('#btn-save'));
}

it('stores a town that was found with its whole name, and nothing of the test', async () => {
  const http = vi.spyOn(home, 'http');
  const town = { name: 'Biel/Bienne', countryCode: 'ch', adminName1: 'Bern', lat: '47.13', lng: '7.25' };
  home.addHost('places.sim', () => json({ totalResultsCount: 1, geonames: [town] }));
  const told = vi.fn();
  const handle = MEvents.on(MEvents.WEATHER_UPDATED, told);
  openPlace();
  save({ location: 'Berlin, de' });
  await vi.waitFor(() => expect(texts('.dialog .list-item')).toEqual(['Biel/Bienne, ch, DE (47.13, 7.25)']));
  // Exactly two requests may go out, in this order: the first has the typed text whole, the second
  // has the country in capitals. They are decoded to compare them as readable text.
  const asked = http.mock.calls.map(([{ url }]) => decodeURIComponent(url));
  expect(asked).toEqual([expect.stringContaining('q=Berlin, de&'), expect.stringContaining('country=DE&')]);
  // Until a town is picked from the list, the typed one must leave no trace.
  expect(stored()).toEqual([null, null, null]);
  press(find('.dialog .list-item'));
  // The listener goes right after the press, so the event must have been sent during the press
  // itself.
  handle.off();
  expect(stored()).toEqual(['47.13,7.25', 'Biel/Bienne,CH', null]);
  expect(told).toHaveBeenCalledOnce();
  expect(MPageHandler.list()).toEqual(['start']);
});

it('leaves the place as it is when the weather service doesn’t know what was typed', async () => {
  const town = { name: 'Biel', countryCode: 'ch', adminName1: 'Bern', lat: '47.13', lng: '7.25' };
  home.addHost('places.sim', () => json({ totalResultsCount: 1, geonames: [town] }));
  openPlace();
  save({ location: 'Bienne, ch' });
  await vi.waitFor(() => expect(texts('.dialog .list-item')).toHaveLength(1));
  press(find('.dialog .list-item'));
  expect(find('.noty-text').textContent).toBe(MUI.text('t_error_weather'));
  expect(stored()).toEqual([null, null, null]);
});

it('stores coordinates in place of a town', async () => {
  storage.setItem('weatherLocation', '50.11,8.68');
  openPlace();
  // Put in after the form has opened, so that the saving has to remove it.
  storage.setItem('weatherCity', 'Vienna,AT');
  // 90 lies on the bound and is still accepted; the decimal comma of "-179,5" is stored as a
  // point, because the comma separates the two numbers.
  save({ lat: '90', long: '-179,5' });
  await vi.waitFor(() => expect(stored()).toEqual(['90,-179.5', null, null]));
});

it('ends the search for the own place on a phone that never answers', async () => {
  storage.setItem('weatherLocation', '50.11,8.68');
  openPlace();
  vi.spyOn(XC, 'ask').mockReturnValueOnce(new Promise(() => {}));
  // The clock is replaced before the press, so that the time limit starts on the fake one.
  vi.useFakeTimers();
  press(find('#get-gps'));
  expect(find('.overlay-text').textContent).toBe(MUI.text('gpsLocation'));
  await vi.advanceTimersByTimeAsync(21_000);
  vi.useRealTimers();
  expect([find('.waiting:not(.fading)'), find('.noty-text').textContent]).toEqual([
    null,
    MUI.text('t_err_gps_coordinates'),
  ]);
});

// The stored place comes first, as the fields to fill go with it: location for a town, lat and
// long for coordinates. Several faults are told in one notice, in the order of the keys.
it.each([
  ['Frankfurt,DE', { location: '' }, ['validation_error_name_required', 'validation_error_city_countryCode']],
  ['Frankfurt,DE', { location: 'Baden-Baden,DE' }, ['validation_error_special_chars']],
  ['1,2', { lat: '', long: '180.1' }, ['t_error_fill_lat_long', 'long_out_of_bound']],
  ['1,2', { lat: '90.5', long: '0' }, ['lat_out_of_bound']],
])('beginning with %s, refuses %j', (location, fields, keys) => {
  const http = vi.spyOn(home, 'http');
  storage.setItem('weatherLocation', location);
  openPlace();
  save(fields);
  expect(find('.noty-text').textContent).toBe(keys.map((key) => MUI.text(key)).join(''));
  expect(http).not.toHaveBeenCalled();
});

it('shows five days of the phone’s calendar, the first of them from its present hour on', async () => {
  const entry = (time: string, temp: number) => ({
    dt: Date.parse(time) / 1000,
    main: { temp, temp_min: temp - 7, temp_max: temp, humidity: 50 },
    weather: [{ icon: '../01d', description: 'sun' }],
  });
  const later = [2, 3, 4, 5, 6].map((day) => entry(`2026-06-0${day}T00:00Z`, 20));
  // Athens is three hours ahead of UTC in June, so these fall on 18 and 21 Uhr on Monday and 0 Uhr
  // on Tuesday. Were the last one counted as Monday, its minimum of 2 would show there.
  const list = [entry('2026-06-01T15:00Z', 21.44), entry('2026-06-01T18:00Z', 21.5), entry('2026-06-01T21:00Z', 9)];
  home.addHost('weather.sim', () => json({ list: [...list, ...later] }));
  vi.stubEnv('TZ', 'Europe/Athens');
  // Only intervals are faked; all other timers keep running.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  new MViewPage({ id: 'forecast', view: new MWeatherForecastView() });
  await vi.waitFor(() => expect(texts('.forecast-day')).toHaveLength(5));
  vi.unstubAllEnvs();
  // The highest of Monday is 21.5, rounded to 22; the lowest is 21.44 - 7 = 14.44, rounded to 14.
  expect(texts('.forecast-day')[0]).toBe('Mon22°C14°C');
  expect(texts('.forecast-day strong')).toEqual(['Mon', 'Tue', 'Wed', 'Thu', 'Fri']);
  expect(texts('.forecast-top small')).toEqual(['Mon, 21 Uhr']);
  expect(texts('.forecast-hour').slice(5)).toEqual(['15 Uhr---', '18 Uhr21.4°C50%0 m/s', '21 Uhr21.5°C50%0 m/s']);
  expect(find('.forecast-day img').getAttribute('src')).toBe(MUI.icon('dashboard/weather/01d.png'));
  // Left open until the next day.
  press(document.querySelectorAll('.forecast-day')[2]);
  // Emptied in place, because the host spreads this same array into each answer: the next one
  // begins with Tuesday.
  list.length = 0;
  vi.advanceTimersByTime(3_600_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(texts('.forecast-day strong')).toEqual(['Tue', 'Wed', 'Thu', 'Fri', 'Sat']));
  // Wednesday was third and is now second: the open day is kept by its date, not by its position.
  expect(texts('.forecast-day.active strong')).toEqual(['Wed']);
});
