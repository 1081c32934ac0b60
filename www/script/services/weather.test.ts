import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createHome, type Home } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { json } from '../../../simulator/web';
import { loadTexts } from '../texts';
import { MEvents } from '../ui/events';
import { MWeatherHandler, type Places, type WeatherRecord } from './weather';

const weather = new MWeatherHandler();
let home: Home;
let host: TestHost;

beforeEach(() => {
  localStorage.clear();
  home = createHome({ patience: 0 });
  host = installTestHost(home);
});
afterEach(() => host.close());

const moment = { main: { temp: 1, temp_min: 0, temp_max: 2, humidity: 50 }, weather: [] };
const update = () => new Promise<WeatherRecord | null>((done) => weather.update(done));

it.each([
  ['12345,DE', 'zip=12345%2CDE'],
  ['52.52,-13.41', 'lat=52.52&lon=-13.41'],
  ['2950159', 'id=2950159'],
  ['Frankfurt am Main, DE', 'q=Frankfurt%20am%20Main%2C%20DE'],
  ['a&APPID=b', 'q=a%26APPID%3Db'],
])('asks for "%s" in the way that fits it', async (location, query) => {
  const http = vi.spyOn(home, 'http');
  weather.saveLocation(location);
  await update();
  expect(http.mock.calls[0]![0].url).toContain(`/data/2.5/weather?${query}&APPID=`);
});

it('asks in the language of the texts', async () => {
  onTestFinished(() => loadTexts('en'));
  await loadTexts('ro');
  const http = vi.spyOn(home, 'http');
  await update();
  expect(http.mock.calls[0]![0].url).toMatch(/&lang=Ro$/);
});

it('keeps the last reading when the next one fails', async () => {
  const told = vi.fn();
  const handle = MEvents.on(MEvents.WEATHER_UPDATED, told);
  weather.saveLocation('50.11,8.68', 'Vienna,AT');
  handle.off();
  expect(told).toHaveBeenCalledOnce();
  expect(weather.getLocation()).toBe('Vienna,AT');
  const reading = await update();
  expect(reading).toMatchObject({
    city: 'Vienna',
    temp: expect.stringMatching(/^-?\d+\.\d °C$/),
    windSpeed: '12 km/h',
  });
  home.addHost('weather.sim', () => json({ name: 'Half', wind: {} }));
  expect(await update()).toBeNull();
  expect(weather.getWeather()).toEqual(reading);
});

it('tells the weather of the very town that was chosen, under its name', async () => {
  const http = vi.spyOn(home, 'http');
  weather.saveLocation('49.58,10.61', 'Neustadt,DE');
  home.addHost('weather.sim', () => json({ ...moment, name: 'Diespeck' }));
  expect(await update()).toMatchObject({ city: 'Neustadt' });
  await new Promise((done) => weather.getForecast(done));
  for (const [{ url }] of http.mock.calls) expect(url).toContain('lat=49.58&lon=10.61');
});

it('tells the weather of the place that was chosen last, also when that was during the request', async () => {
  weather.saveLocation('50.11,8.68', 'Vienna,AT');
  const reading = update();
  weather.saveLocation('52.52,13.41', 'Berlin,DE');
  expect(await reading).toMatchObject({ city: 'Berlin' });
  expect(weather.getWeather().city).toBe('Berlin');
});

it('shows what the provider tells, whatever it leaves out', async () => {
  home.addHost('weather.sim', () => json({ name: 'Here', main: { temp: -0.04 } }));
  expect(await update()).toMatchObject({ temp: '0.0 °C', tempMin: '- °C', humidity: '- %', windSpeed: '- km/h' });
});

it.each([
  [22, 0],
  [22.5, 45],
  [350, 0],
])('a wind of %d degrees shows as %d', async (deg, shown) => {
  home.addHost('weather.sim', () => json({ ...moment, name: 'Here', wind: { deg, speed: 1 } }));
  expect((await update())!.windDirection).toBe(shown);
});

it('gives the forecast by days, and finds places with umlauts', async () => {
  const list = [21, 24, 27].map((hour) => ({ ...moment, dt: new Date(2026, 0, 1, hour).getTime() / 1000 }));
  home.addHost('weather.sim', () => json({ list: [null, { dt: 'now' }, ...list] }));
  const days = await new Promise<object | null>((done) => weather.getForecast(done));
  expect(Object.entries(days!).map(([day, entries]) => [day, entries.length])).toEqual([
    ['2026-01-01', 1],
    ['2026-01-02', 2],
  ]);
  const places = await new Promise((done) => weather._callGeoNamesApi('München', 'DE', done));
  expect(places).toMatchObject({ totalResultsCount: 1, geonames: [{ name: 'München' }] });
});

it.each([
  ['München', 'DE'],
  ['Muenchen', 'DE'],
  ['paris', 'FR'],
])('knows the weather of %s, which it has found', async (typed, country) => {
  const places = await new Promise<Places | null>((done) => weather._callGeoNamesApi(typed, country, done));
  const { name } = places!.geonames[0]!;
  for (const location of [`${name},${country}`, `${typed},${country}`]) {
    const reading = await new Promise<WeatherRecord | null>((done) => weather.testLocation(location, done));
    expect(reading?.city).toBe(name);
  }
});
