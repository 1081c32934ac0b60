/**
 * Measures what users feel in a large home. Each figure compares two measurements of one run, so it says the same on
 * any machine: `npm run bench`.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { gzipSync } from 'node:zlib';
import type { Browser } from 'playwright-core';
import { buildIfStale } from '../shell/build';
import { SimulatedDevice } from '../simulator/gateway/device';
import type { Home } from '../simulator/home';
import { groupBy } from '../www/script/core/format';
import { launch } from './browser';
import { type App, openApp, usableAfter } from './large-home';

const HUGE = 2000;
const LARGE = 500;
const SMALL = 10;
const ROUNDS = 5;
const SCRIPTS = fileURLToPath(new URL('../dist/assets/', import.meta.url));

// What is measured

const median = (values: number[]): number => values.sort((one, other) => one - other)[values.length >> 1] ?? 0;

/** Milliseconds from the start of the page. */
async function startTime({ page }: App): Promise<number> {
  await page.reload();
  return usableAfter(page);
}

async function openDeviceTypes({ page }: App): Promise<void> {
  await page.locator('#dashboard .tile').nth(1).tap();
  await page.locator('#devicetype-list .tile').first().waitFor();
  await page.waitForTimeout(400);
}

/** Milliseconds of work in the page's own thread while something runs: all of it, or its scripts alone. */
async function workDuring(
  { client }: App,
  kind: 'TaskDuration' | 'ScriptDuration',
  run: () => Promise<unknown>,
): Promise<number> {
  const total = async (): Promise<number> => {
    const { metrics } = await client.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === kind)?.value ?? 0);
  };
  const before = await total();
  await run();
  return (await total()) - before;
}

/** The work until the list of all devices is laid out: by the app, and by the browser alone. */
async function listTimes(large: App): Promise<[app: number, browser: number]> {
  const { page } = large;
  const app = await workDuring(large, 'TaskDuration', () => page.evaluate(openFirstList));
  await page.waitForTimeout(400);
  const browser = await workDuring(large, 'TaskDuration', () => page.evaluate(copyList));
  await page.locator('#device-list .nav.left .icon-btn').tap();
  await page.waitForTimeout(400);
  return [app, browser];
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds in the thread's own time. */
  tdur?: number;
}

/** Milliseconds of the longest piece of work, during which no finger is answered, until all is done. */
async function longestTask(browser: Browser, { page }: App, run: () => Promise<unknown>): Promise<number> {
  await browser.startTracing(page, { categories: ['toplevel', 'devtools.timeline'] });
  await run();
  await page.waitForTimeout(2000);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent): string => `${pid} ${tid}`;
  // Of all pages only this one does any work.
  const scripts = Object.entries(
    groupBy(
      traceEvents.filter(({ name }) => name === 'FunctionCall'),
      threadOf,
    ),
  );
  const [busiest] = scripts.sort(([, one], [, other]) => other.length - one.length)[0]!;
  const tasks = traceEvents.filter((event) => /RunTask$/.test(event.name) && threadOf(event) === busiest);
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

/** Until the first list is complete. */
async function longestWhileListing(browser: Browser, app: App): Promise<number> {
  const { page } = app;
  const longest = await longestTask(browser, app, () => page.evaluate(openFirstList));
  await page.locator('#device-list .nav.left .icon-btn').tap();
  await page.waitForTimeout(400);
  return longest;
}

/** The devices of a room get another order. */
async function longestWhileOrdering(browser: Browser, app: App): Promise<number> {
  const { page } = app;
  await page.locator('#dashboard .tile').first().tap();
  await page.locator('#room-list .tile').first().tap();
  await page.locator('.nav.right .icon-btn').last().tap();
  await page.locator('.sortable-list-view .drag-icon').first().tap();
  return longestTask(browser, app, () => page.locator('#btn-save').tap());
}

/** The gateway has devices that the app doesn't know yet, as on a new phone. */
async function longestWhileSynchronising(browser: Browser, app: App): Promise<number> {
  const { page, home } = app;
  const notice = page.locator('.noty.success');
  // Those of the simulated home are new to the app as well.
  await notice.waitFor();
  await notice.waitFor({ state: 'detached' });
  for (let index = 0; index < HUGE; index++) {
    const address = (0x1a00000 + index).toString(16).padStart(8, '0').toUpperCase();
    const about = { type: 'ENOCEAN', data: 'eltako_switch', address, sid: String(5000 + index) };
    home.gateways.home.devices.push(new SimulatedDevice(about, {}, () => ({})));
  }
  return longestTask(browser, app, async () => {
    await page.evaluate(() => window.XC?.applicationPause(() => window.XC?.applicationResume()));
    await notice.waitFor();
  });
}

/** Runs in the page. */
function openFirstList(): void {
  const tile = document.querySelector('#devicetype-list .tile');
  for (const type of ['touchstart', 'touchend']) tile?.dispatchEvent(new Event(type, { bubbles: true }));
  document.body.getBoundingClientRect();
}

/** Runs in the page: builds the same elements as the list has, without what makes them the app's. */
function copyList(): void {
  const copy = (node: Node): Node => {
    if (!(node instanceof Element)) return document.createTextNode(node.textContent ?? '');
    const made = document.createElementNS(node.namespaceURI, node.tagName.toLowerCase());
    for (const { name, value } of node.attributes) made.setAttribute(name, value);
    for (const child of node.childNodes) made.append(copy(child));
    return made;
  };
  const list = document.querySelector('#device-list') as Element;
  const same = copy(list) as Element;
  list.after(same);
  document.body.getBoundingClientRect();
  same.remove();
}

/**
 * Milliseconds of work in the page for each of so many state messages. Compiling, tidying up and a busy computer only
 * make a round longer, so the shortest one counts.
 */
async function messageTime(app: App, count: number): Promise<number> {
  const shortest = async (messages: number): Promise<number> => {
    const rounds: number[] = [];
    while (rounds.length < ROUNDS) rounds.push(await workOf(app, messages));
    return Math.min(...rounds);
  };
  return ((await shortest(count)) - (await shortest(0))) / count;
}

/** The scripts' work in a second that begins with so many messages. Drawing comes once a frame, however many there are. */
const workOf = (app: App, messages: number): Promise<number> =>
  workDuring(app, 'ScriptDuration', () => {
    const { page, home, lamps } = app;
    for (let index = 0; index < messages; index++) toggle(home, lamps[index % lamps.length] as SimulatedDevice);
    return page.waitForTimeout(1000);
  });

function toggle(home: Home, lamp: SimulatedDevice): void {
  const { dimmerState, switchState } = lamp.states;
  lamp.set(
    lamp.about.data === 'dimmer'
      ? { dimmerState: dimmerState ? 0 : 80 }
      : { switchState: switchState === 'on' ? 'off' : 'on' },
  );
  home.gateways.home.report(lamp);
}

/** Frames in a second: at rest, and while the list is scrolled and its lamps are switched. */
async function frames({ page, home, lamps }: App): Promise<[rest: number, scrolling: number]> {
  const count = (step: number): Promise<number> =>
    page.evaluate(
      (pixels) =>
        new Promise<number>((resolve) => {
          const list = document.querySelector('.device-list') as Element;
          const end = performance.now() + 1000;
          let drawn = 0;
          const next = (now: number): void => {
            list.scrollTop += pixels;
            drawn++;
            if (now < end) requestAnimationFrame(next);
            else resolve(drawn);
          };
          requestAnimationFrame(next);
        }),
      step,
    );
  const rest = await count(0);
  let index = 0;
  const switching = setInterval(() => toggle(home, lamps[index++ % 40] as SimulatedDevice), 10);
  const scrolling = await count(20);
  clearInterval(switching);
  return [rest, scrolling];
}

/** Kilobytes, compressed: what the start loads, and all scripts of the app in one language. */
async function scriptSizes({ page }: App): Promise<[start: number, all: number]> {
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  const sizeOf = async (names: string[]): Promise<number> => {
    const files = await Promise.all(names.map((name) => readFile(join(SCRIPTS, name))));
    return files.reduce((sum, file) => sum + gzipSync(file).length, 0) / 1024;
  };
  const scripts = (await readdir(SCRIPTS)).filter((name) => name.endsWith('.js'));
  const started = scripts.filter((name) => loaded.some((address) => address.endsWith(`/${name}`)));
  const otherLanguages = scripts.filter((name) => /^(de|en|es|fr|it|ro)-/.test(name) && !started.includes(name));
  return [await sizeOf(started), await sizeOf(scripts.filter((name) => !otherLanguages.includes(name)))];
}

// The figures

function report(
  name: string,
  measured: number,
  compared: number,
  unit: string,
  isGood?: (ratio: number) => boolean,
): void {
  const ratio = measured / compared;
  const isMissed = isGood && !isGood(ratio);
  if (isMissed) process.exitCode = 1;
  const values = `${measured.toFixed(2)} to ${compared.toFixed(2)} ${unit}`;
  console.log(`${isMissed ? 'MISSED' : isGood ? 'ok    ' : '      '} ${ratio.toFixed(2)}  ${name} (${values})`);
}
const atMost =
  (limit: number) =>
  (ratio: number): boolean =>
    ratio <= limit;

async function main(): Promise<void> {
  await buildIfStale();
  const browser = await launch();
  const [large, small] = [await openApp(browser, LARGE), await openApp(browser, SMALL)];
  try {
    const fresh = await openApp(browser, SMALL);
    const synchronised = await longestWhileSynchronising(browser, fresh);
    await fresh.close();
    report(`longest standstill while ${HUGE} devices are synchronised`, synchronised, 100, 'ms', atMost(1));

    const huge = await openApp(browser, HUGE);
    const ordered = await longestWhileOrdering(browser, huge);
    report(`longest standstill while some of ${HUGE} devices get another order`, ordered, 100, 'ms', atMost(1));
    await startTime(huge);
    await openDeviceTypes(huge);
    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) longest.push(await longestWhileListing(browser, huge));
    await huge.close();
    report(`longest standstill while ${HUGE} devices are listed`, median(longest), 50, 'ms', atMost(1));

    const starts: [number[], number[]] = [[], []];
    for (let round = 0; round < ROUNDS; round++) {
      starts[0].push(await startTime(large));
      starts[1].push(await startTime(small));
    }
    report(`start with ${LARGE} devices against ${SMALL}`, median(starts[0]), median(starts[1]), 'ms', atMost(2));
    report('scripts of the start against all', ...(await scriptSizes(large)), 'KB');

    await openDeviceTypes(large);
    await openDeviceTypes(small);
    const lists: [number, number][] = [];
    // The first lists are drawn by code that the browser hasn't compiled yet.
    for (let round = 0; round < 3 * ROUNDS; round++) lists.push(await listTimes(large));
    const [app, alone] = [median(lists.map(([time]) => time)), median(lists.map(([, time]) => time))];
    report(`list of ${LARGE} devices against the browser alone`, app, alone, 'ms', atMost(1.5));

    for (const { page } of [large, small]) await page.locator('#devicetype-list .tile').first().tap();
    const [few, many] = [await messageTime(large, 100), await messageTime(large, 1000)];
    const manyInSmall = await messageTime(small, 1000);
    report('each of 1,000 state messages against each of 100', many, few, 'ms', atMost(1.2));
    report(`a state message with ${LARGE} devices against ${SMALL}`, many, manyInSmall, 'ms', atMost(1.2));

    const drawn: [number, number][] = [];
    for (let round = 0; round < ROUNDS; round++) drawn.push(await frames(large));
    const [rest, scrolling] = [median(drawn.map(([count]) => count)), median(drawn.map(([, count]) => count))];
    const isSmooth = (ratio: number): boolean => ratio >= 0.95;
    report('frames while scrolling and switching against rest', scrolling, rest, 'per second', isSmooth);
  } finally {
    await large.close();
    await small.close();
    await browser.close();
  }
}

await main();
