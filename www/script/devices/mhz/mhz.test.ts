/** MHZ's products: the remote controls to choose from, and an awning that brings its light along. */
import { expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../../simulator/gateway/trouble';
import { button, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import { destroy, View } from '../../core/view';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import type { CatalogItem } from '../catalogs/items';
import { press } from '../testing';
import '../index';
import { MAddMhzDeviceView } from './products';
import { familiesOf } from './remotes';

const road = useHome();

// A roller loses "dy" at a C4, because that gateway has no 433 MHz list. The other products never
// had it, so the gateway makes no difference to them.
it.each([
  ['ZIP', 'C3', 'rt bk er'],
  ['roller', 'C3', 'dy rt'],
  ['roller', 'C4', 'rt'],
  ['s_Onro', 'C3', 'rt er'],
  ['flyscreen', 'C3', 'er'],
])('%s at a gateway %s has the remote controls %s', (name, hwv, expected) => {
  // familiesOf reads the product's name and target and the gateway's hwv, so these partial records
  // are enough.
  const offered = familiesOf({ name } as CatalogItem, { info: { hwv } } as GatewayRecord);
  expect(offered.join(' ')).toBe(expected);
});

it('teaches an awning in, and then its light', { timeout: 30_000 }, async () => {
  // The home already has devices. The count lets the end of the test look at the new ones alone.
  const known = SystemData.getDevices().length;
  openScreen('add-device', 2);
  // The first "yes" says that the awning has a light, and "OK" closes the hint about what to do.
  // The second "yes" comes after "Learn" and confirms that the awning reacted.
  await tapOn('Blind', 'MHZ Sonnenschutz', 'Awning', 'Next', 'Learn RTS', 'yes', 'OK', 'Learn', 'yes');
  await settled(() => expect(field('name')?.value).toBe('MHZ Awning'));
  // Saving stores the awning and leads on to its light in the same place, with a hint and a
  // "Learn" of its own.
  await tapOn('Save', 'OK', 'Learn');
  await settled(() => expect(document.querySelector('#add-device')?.textContent).toMatch(/Did the device dim briefly/));
  await tapOn('yes');
  await settled(() => expect(field('name')?.value).toBe('MHZ Light'));
  await tapOn('Save');
  await settled(() => expect(MPageHandler.list()).toEqual(['below']));
  // Two separate devices, the awning first. They differ in data and target.
  expect(SystemData.getDevices().slice(known)).toMatchObject([
    { info: { type: 'RT', data: 'shutter', _target: 'awning', vendor: 'mhz' } },
    { info: { type: 'RT', data: 'light', _target: 'light', vendor: 'mhz' } },
  ]);
});

it('tells the family’s own screen when the user leaves, and only then', { timeout: 20_000 }, async () => {
  const told = vi.fn();
  class Taught extends View {
    /**
     * Both screens opened below share this one mock, so its calls add up over the whole test.
     */
    override onDestroy = told;
    render(root: HTMLElement): void {
      root.append('Elero');
    }
  }
  // Elero's screen is the one replaced here; any other name loads nothing.
  vi.spyOn(views, 'load').mockImplementation(async (name) => (name === 'MAddErDeviceView' ? Taught : undefined));
  const root = document.createElement('div');
  const opened = async (): Promise<View> => {
    const item = { name: 'flyscreen', value: 'mhz' } as CatalogItem;
    const view = new MAddMhzDeviceView(2, item, SystemData.getGateways()[0]!);
    view.render(root);
    press(root.querySelector('#search-btn-er'));
    // The exact text shows that the remote controls have made way for the family's screen.
    await settled(() => expect(root.textContent).toBe('Elero'));
    return view;
  };
  // The user leaves: destroying the outer view destroys the inner one with it, which calls its
  // onDestroy.
  destroy(await opened());
  expect(told).toHaveBeenCalledOnce();
  // After a success.
  (await opened()).scope.end();
  // Still the one call from before. Ending the scope ends the inner scope too, but destroys
  // nothing.
  expect(told).toHaveBeenCalledOnce();
});

it('finds what MHZ’s own remote control drives, also an older one', { timeout: 30_000 }, async () => {
  const { home } = road.home.gateways;
  // One complete teach-in, up to the stored record. "told" is the text expected after listening,
  // and "answer" is the button that goes on from there.
  const shade = async (told: RegExp, answer: string) => {
    openScreen('add-device', 2);
    await tapOn('Blind', 'MHZ Sonnenschutz', 'Roller');
    await settled(() => expect(document.querySelector('#search-btn-dy')).not.toBeNull());
    press(document.querySelector('#search-btn-dy'));
    await tapOn('CONTINUE');
    await settled(() => expect(document.querySelector('.learn-text')?.textContent).toMatch(told));
    await tapOn(answer);
    await settled(() => expect(field('name')?.value).toBe('MHZ Roller'));
    await tapOn('Save');
    // The device is read from the end of the list, so the screen has to be gone before that.
    await settled(() => expect(document.querySelector('#add-device')).toBeNull());
    return SystemData.getDevices().at(-1)!.info;
  };
  expect(await shade(/was detected/, 'Teach in now')).toMatchObject({ type: 'MHZ', _target: 'roller' });
  // From here on nothing is heard, so the same steps lead to the older system and store a DY
  // device.
  prepareTrouble(home, 'no device answers');
  expect(await shade(/once more/, 'CONTINUE')).toMatchObject({ type: 'DY', data: 'shutter', _target: 'roller' });
  // Falling back is part of the normal course, so the unanswered first attempt must not show up as
  // an error.
  expect(notice()).not.toContain('No teach-in');
});

it('has one way back at a time, also among the steps of another radio', { timeout: 30_000 }, async () => {
  // A function, because the steps replace each other and the arrows have to be counted anew.
  // Hidden and replaced ones don't count.
  const arrows = () => document.querySelectorAll('#add-device [aria-label="Back"]:not([hidden], .replaced)');
  openScreen('add-device', 2);
  await tapOn('Blind', 'MHZ Sonnenschutz', 'Flyscreen');
  await settled(() => expect(document.querySelector('#search-btn-er')).not.toBeNull());
  press(document.querySelector('#search-btn-er'));
  await settled(() => expect(document.querySelector('#add-device .select')).not.toBeNull());
  expect(arrows()).toHaveLength(1);
  await tapOn('Next');
  await settled(() => expect(button('P')).toBeDefined());
  // The next step has drawn itself by now, and there must still be neither a second arrow nor
  // none.
  expect(arrows()).toHaveLength(1);
});
