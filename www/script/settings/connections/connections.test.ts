/** Connecting the account to outside clouds, on the simulated home. */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { button, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { refusal } from '../../../../simulator/web';
import { SystemData } from '../../../modules/systemdata';
import { XC } from '../../core/host';
import { runStorage } from '../../core/storage';
import { press } from '../../devices/testing';
import { MCloudConnection, MCloudHandler } from '../../services/cloud';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '.';
import { sgtinError, sgtinIn } from './information';

const road = useHome();
const account = () => road.home.services.accounts[0]!;
let opened: string[] = [];

// Each test starts with a stored login and an empty `opened`. The real `callHost` is bound before
// the spy takes its place; read inside the mock, it would be the mock itself and call itself
// without end. A `loadUrl` call is only noted down, so no page opens, while the other calls go
// through.
beforeEach(() => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  opened = [];
  const callHost = XC.callHost.bind(XC);
  vi.spyOn(XC, 'callHost').mockImplementation((...call) => {
    if (call[1] === 'loadUrl') opened.push((call[2] as { url: string }).url);
    else callHost(...call);
  });
});
// The first wizard test turns the fake clock on and doesn't turn it off. Left on, it would stall a
// later `setTimeout`, such as the 1500 ms wait below.
afterEach(() => void vi.useRealTimers());

/**
 * An overlay that is fading out counts as gone, and of several the last in the document is taken.
 */
const overlay = () => [...document.querySelectorAll<HTMLElement>('.inactive-overlay:not(.fading)')].at(-1);
/**
 * A plain `Event` has no `changedTouches`, so an empty list is put on it. The overlay is looked up
 * anew for each of the two events, and without one nothing happens.
 */
const tapBeside = () => {
  for (const name of ['touchstart', 'touchend']) {
    overlay()?.dispatchEvent(
      Object.assign(new Event(name, { bubbles: true, cancelable: true }), { changedTouches: [] }),
    );
  }
};
/** What was asked of the clouds after this call: the route and the host. */
function requests(): string[] {
  // The real method is kept before the spy replaces it and is called with the same `this`, so the
  // simulated cloud still answers. Parameter values follow the host: `disconnect` with `{ id: 1 }`
  // gives "disconnect tedee.cloud.sim:443 1", while `info` with null has two parts only.
  const asked: string[] = [];
  const execute = MCloudConnection.prototype.executeRequest;
  vi.spyOn(MCloudConnection.prototype, 'executeRequest').mockImplementation(function (
    this: MCloudConnection,
    ...[route, parameters, done]
  ) {
    asked.push([route, this.domain, ...Object.values(parameters ?? {})].join(' '));
    execute.call(this, route, parameters, done);
  });
  return asked;
}

describe('the wizard', { timeout: 30_000 }, () => {
  it('gives up after 90 tries, and takes back what was half done', async () => {
    openScreen('add-cloud-connection');
    await tapOn('tedee');
    await settled(() => expect(button('Authorize')).toBeDefined());
    // Recording begins once the button is there. The first step has then asked every active cloud
    // for its `info`, and those requests would spoil the exact list expected below.
    const asked = requests();
    vi.useFakeTimers();
    press(button('Authorize'));
    // Ninety tries, each after a pause of 1000 ms, take 90 seconds; the other ten leave room for
    // the `disconnect` that follows.
    await vi.advanceTimersByTimeAsync(100_000);
    const host = 'tedee.cloud.sim:443';
    expect(asked).toEqual([...Array(90).fill(`info ${host}`), `disconnect ${host} 1`]);
    expect(notice()).toContain('Failed to authorize');
    // The second try has to open the same permission page again, hence two equal addresses in
    // `opened`. The connection is added only after that, so that one of the next polls finds it.
    press(button('Authorize'));
    await vi.advanceTimersByTimeAsync(1000);
    const permission = 'https://tedee.cloud.sim:443/eapi/v1/tedee/connect';
    expect(opened).toEqual(Array(2).fill(`${permission}?user=home%40example.com&pwd=home&app=talvorinpro`));
    account().connections.add('tedee');
    await vi.advanceTimersByTimeAsync(3000);
    // The warning of the failed try must be gone as well, so the notice has to be empty.
    expect([document.body.textContent?.includes('Connection added'), notice()]).toEqual([true, '']);
  });

  it('stops waiting at a tap, waits anew at the next try, and ends with the connection', async () => {
    // The list is opened first and stays below the wizard. The last check of this test needs it
    // there, to see it draw itself anew with the hint about the new connection.
    openScreen('cloud-connections');
    await settled(() => expect(document.querySelector('#cloud-connections')).not.toBeNull());
    openScreen('add-cloud-connection');
    await tapOn('tedee', 'Authorize');
    const asked = requests();
    await settled(() => expect(button('Cancel')).toBeDefined());
    tapBeside();
    await settled(() => expect(overlay()).toBeUndefined());
    // The wait is longer than the 1000 ms between two polls. One more `info` may still come, as
    // `pollUntil` looks for a cancellation before the pause and after the answer but not in
    // between. Only other requests, such as a `disconnect`, break the expectation.
    await new Promise((done) => setTimeout(done, 1500));
    expect(asked.filter((request) => !request.startsWith('info'))).toEqual([]);
    expect(document.querySelector('.noty')).toBeNull();

    account().connections.add('tedee');
    await tapOn('Authorize');
    await settled(() => expect(document.body.textContent).toContain('tedee Cloud Connection added'));
    // The success step shows before the record has been updated, so the stored record needs a wait
    // of its own.
    await settled(() => {
      const [cloud] = SystemData.getGateways(({ info }) => info.sys === 'cloudservice');
      expect(cloud?.info.moduleInfo).toMatchObject({ tedee: {} });
    });
    await settled(() =>
      expect(document.querySelector('#cloud-connections')?.textContent).toContain('add them as a new'),
    );
  });

  it('tells the list of a new connection only once the record of the cloud is up to date', async () => {
    account().connections.delete('tedee');
    openScreen('add-cloud-connection');
    await tapOn('tedee');
    await settled(() => expect(button('Authorize')).toBeDefined());
    // Added only now, because the first step leaves out clouds that are already connected and
    // `tedee` could not have been tapped.
    account().connections.add('tedee');
    const told = vi.spyOn(MEvents, 'trigger');
    // The stub calls back without a record, which `finish` takes as not updated, so the event must
    // stay away. The success step doesn't depend on it and is still expected.
    const update = vi.spyOn(MCloudHandler.prototype, 'updateCloudGateway').mockImplementation((done) => done?.());
    await tapOn('Authorize');
    await settled(() => expect(update).toHaveBeenCalled());
    expect(told).not.toHaveBeenCalledWith(MEvents.CLOUD_CONNECTION_ADDED);
    expect(document.body.textContent).toContain('tedee Cloud Connection added');
  });

  it('has the Hue bridge let the cloud in before it ends', async () => {
    // The simulated account has a Hue connection from the start, as the list test below shows. It
    // must go first, or the wizard wouldn't offer this cloud.
    account().connections.delete('hue');
    openScreen('add-cloud-connection');
    await tapOn('Philips Hue', 'Next');
    await settled(() => expect(button('Authorize')).toBeDefined());
    account().connections.add('hue');
    const sent = vi.spyOn(MCloudConnection.prototype, 'executeCommand');
    await tapOn('Authorize');
    await settled(() => expect(document.body.textContent).toContain('Philips Hue Cloud Connection added'));
    // Only the command and its parameters are compared; further arguments of the call are left
    // out.
    expect(sent.mock.calls.map(([command, parameters]) => [command, parameters])).toEqual([
      ['authorize', { connection: 1 }],
    ]);
    expect(overlay()).toBeUndefined();
  });

  it('connects the weather of a place that the user has picked', async () => {
    openScreen('add-cloud-connection');
    await tapOn('openweathermap', 'Next');
    await settled(() => expect(field('cityname')).not.toBeNull());
    // Both fields are still empty. The key is missing, and an empty place splits into one part
    // instead of two, so two warnings are due at once.
    await tapOn('Authorize');
    await settled(() => expect(document.querySelectorAll('.noty li')).toHaveLength(2));
    field('apikey')!.value = 'k';
    // The space before the comma is there on purpose. The search gets the trimmed "Neustadt" and
    // "DE", but the connection keeps the name as it was typed, which the last line checks.
    field('cityname')!.value = 'Neustadt , de';
    await tapOn('Authorize');
    // Several places have this name, and the row with "BY" tells the wanted one apart. While it
    // isn't there, `expect.fail` throws, so that `settled` goes on waiting for the dialog.
    const town = await settled(
      () =>
        [...document.querySelectorAll('.dialog .list-item')].find((row) => row.textContent?.includes('BY')) ??
        expect.fail('no town'),
    );
    press(town);
    await settled(() => expect(document.body.textContent).toContain('Cloud Connection added'));
    expect([...account().places]).toEqual(['Neustadt , de']);
  });
});

// One row for each outcome. The second number has 28 characters instead of 29. The third has 29
// but only five groups, so it passes the length and fails the format. In the last, `sgtinIn` drops
// the first six characters, takes the next 24 and joins them as six groups of four: 24 and five
// hyphens make 29.
it.each([
  ['', 't_error_gtlt_value'],
  ['3014-F711-A000-0012-3456-789', 't_error_sgtin_length'],
  ['3014-F711-A000-0012-345678901', 't_error_sgtin_format'],
  [sgtinIn('EQ01SG3014F711A0000012345678ABDLK17'), null],
])('the number "%s" of an access point: %s', (sgtin, error) => expect(sgtinError(sgtin)).toBe(error));

describe('the list', () => {
  it('shows the others when one cloud can’t be asked, and loses what the user disconnects', async () => {
    account().connections.add('gardena');
    // Only this one host refuses. The names expected below are those of the clouds that did
    // answer, in the order in which they were asked.
    road.home.addHost('tedee.cloud.sim', () => refusal('out of order'));
    openScreen('cloud-connections');
    await settled(() => expect(notice()).toContain('Error getting cloud connections'));
    const listed = () => [...document.querySelectorAll('#cloud-connections .list-item')].map((row) => row.textContent);
    expect(listed()).toEqual(['ivideon', 'Philips Hue', 'netatmo', 'gardena', 'nuki']);

    await tapOn('gardena', 'Delete', 'yes');
    await settled(() => expect(account().connections.has('gardena')).toBe(false));
    // The page for disconnecting has to close by itself and leave the list on top, which then
    // reads the connections anew.
    await settled(() => expect(MPageHandler.list()).toEqual(['below', 'cloud-connections']));
    await settled(() => expect(listed()).toEqual(['ivideon', 'Philips Hue', 'netatmo', 'nuki']));
  });

  it.each([
    ['cloud-connections', 'Philips Hue'],
    ['add-cloud-connection', 'gardena'],
  ] as const)('tells nothing of a cloud that is away, and asks again (%s)', async (screen, cloud) => {
    // Every request fails, so nothing is known about any cloud. Neither screen may take that for
    // an empty result, hence the check that both texts for "none" are missing.
    const away = vi.spyOn(road.home, 'http').mockRejectedValue(new Error('away'));
    openScreen(screen);
    await settled(() => expect(notice()).toContain('Error getting cloud connections'));
    expect(document.body.textContent).not.toMatch(/No cloud connection added yet|no more cloud connections/);
    away.mockRestore();
    await tapOn('Retry');
    await settled(() => expect(button(cloud)).toBeDefined());
  });
});
