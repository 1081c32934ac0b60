/** Scenes on the simulated home: those of the app, and those that the primary gateway keeps. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { press, storedDevice } from '../../devices/testing';
import { MActionHandler } from '../../services/actions';
import { MGateway } from '../../services/gateway';
import { Gone } from '../../services/keeping';
import { listedScene } from '../../services/scene-keeper';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '.';
import { copyName, moveScene, Scenes } from './listed';
import { type AppScene, type CommandStep, newScene, type SceneStep } from './records';
import { MSimpleSceneListItemView } from './rows';

const road = useHome();
beforeEach(() => {
  SystemData.deleteScenes(() => true);
  Element.prototype.scrollIntoView = () => {};
});
const stored = (): Map<string, unknown> => road.home.gateways.home.records.act as Map<string, unknown>;
const control = (label: string, card = 0): Element | undefined =>
  [...document.querySelectorAll('.scene-card')][card]?.querySelector(`[aria-label=${label}]`) ?? undefined;
const shown = (): string[] => [...document.querySelectorAll('.scene-card h2')].map((name) => name.textContent ?? '');
const pages = (): string[] => MPageHandler.list();
const type = (name: string, value: string): void => {
  // The page before may still be fading.
  const input = [...document.querySelectorAll<HTMLInputElement>(`input[name=${name}]`)].at(-1)!;
  input.value = value;
  input.dispatchEvent(new Event('input', { bubbles: true }));
};
const wait = (time: number): SceneStep => ({ classid: 'sleep', time });
const addScene = (name: string, ...commands: SceneStep[]): AppScene =>
  SystemData.addScene(newScene(name, commands)) as AppScene;

describe('all scenes', () => {
  it('have one order, in which those of other phones come last', async () => {
    SystemData.setScenesOrder();
    for (const name of ['One', 'Two', 'Three', 'Four']) addScene(name);
    stored()
      .set('7', {})
      .set('3', [{ delay: 1000 }])
      .set('256', { notification: {} });
    const scenes = new Scenes();
    await scenes.load();
    expect(SystemData.getActions()).toEqual([
      { id: 3, gateway: 1, name: 'Scene 3', fav: false, order: 5 },
      { id: 7, gateway: 1, name: 'Scene 7', fav: false, order: 6 },
    ]);
    // Another phone deletes one: the others pass its place.
    stored().delete('3');
    await scenes.load();
    const [, , , four, seven] = scenes.all();
    moveScene(scenes.all(), seven!, -1);
    expect(scenes.all().slice(-2)).toEqual([seven, four]);
    moveScene(scenes.all(), four!, 1);
    expect(scenes.all().at(-1)).toBe(four);
  });

  it('change places, also where older ones share one', async () => {
    const [one, two, three] = ['One', 'Two', 'Three'].map((name) => addScene(name)) as [AppScene, AppScene, AppScene];
    Object.assign(one, { order: 1 });
    Object.assign(two, { order: 1 });
    const scenes = new Scenes();
    moveScene(scenes.all(), three, -1);
    moveScene(scenes.all(), three, -1);
    expect(scenes.all()).toEqual([three, one, two]);
  });

  it('are none of a silent home: nobody makes new ones on the phone instead', async () => {
    const record = SystemData.getGateways()[0] as GatewayRecord;
    delete record.info._primary;
    vi.spyOn(MGateway, 'getPrimary').mockImplementation((done) => done('no answer', null));
    openScreen('scene-list');
    await settled(() => expect(document.querySelector('.empty-list-view')?.textContent).toContain('Error retrieving'));
    expect(button('Add')).toBeUndefined();
    press(document.querySelector('#scene-list [aria-label=Add]'));
    await settled(() => expect(notice()).toContain('Error retrieving'));
    expect(pages()).toEqual(['below', 'scene-list']);
  });

  it('get names that nobody has', () => {
    expect(copyName('Morning', 'copy', ['Morning'])).toBe('Morning copy ');
    expect(copyName('Morning', 'copy', ['Morning copy ', 'Morning copy 2'])).toBe('Morning copy 3');
  });
});

describe("the app's scenes", () => {
  it('keep what the editor has no card for, and their star', async () => {
    const group: SceneStep = { classid: 'sgroup', action: { device: { index: 4 }, value: 'on' } };
    const scene = addScene('Evening', wait(1000), group, wait(150_000));
    addScene('Night');
    openScreen('scenes-edit', scene);
    await settled(() => expect(field('name')?.value).toBe('Evening'));
    expect(document.querySelector('.task-item:last-child .link')?.textContent).toBe('2.5 minutes');
    const starred = vi.fn();
    const handle = MEvents.on(MEvents.FAVORITE_ADDED, (_event, index) => starred(index));
    press(document.querySelector('#scenes-edit [aria-label=Favorites]'));
    handle.off();
    expect(starred).toHaveBeenCalledExactlyOnceWith(scene.index);
    for (const [name, problem] of [
      [' ', 'name_missing'],
      ['a'.repeat(41), 'name_too_long'],
      ['night', 'scene_name_exists'],
    ] as const) {
      type('name', name);
      await tapOn('Save');
      expect(notice()).toBe(String(text(problem)));
    }
    type('name', ' evening ');
    await tapOn('Save');
    await settled(() => expect(pages()).toEqual(['below']));
    expect(SystemData.getScenes()[0]).toEqual({ ...scene, name: 'evening', _isFav: true });
    expect(SystemData.getScenes()[0]?.commands).toEqual([wait(1000), group, wait(150_000)]);
  });
});

it.each<[string, object, string, unknown]>([
  ['nest', { tempLowTo: {} }, 'tempLowTo', 21],
  ['hue', { effect: {} }, 'effect', 'colorloop'],
  ['hue', { brightness: { value: { min: 0, max: 255 } } }, 'brightness', 128],
  ['gardena', { start_override_timer: {} }, 'start_override_timer', 50],
])('a step for %s %o begins with a value that the device takes', async (module, commands, value, ext) => {
  SystemData.addDevice({ name: 'New', info: { sys: 'cloudservice', module, id: '1', commands, states: {} } });
  openScreen('scenes-edit');
  await tapOn('New action', 'Switch Device');
  await settled(() => expect(button('Choose device')).toBeDefined());
  await tapOn('Save');
  expect(notice()).toBe('Switch Device: Please select a device');
  await tapOn('Choose device', 'New');
  await settled(() => expect(button('Choose device')).toBeUndefined());
  await tapOn('Save');
  await settled(() => expect(pages()).toEqual(['below']));
  const [step] = SystemData.getScenes()[0]!.commands as CommandStep[];
  expect([step?.action.value, step?.action.ext]).toEqual([value, ext]);
});

it('a siren keeps its tone, light and duration as other writers of scenes have them', async () => {
  const device = { index: storedDevice({ type: 'HM', data: 'ip_siren', address: '3014F711A0000A', gateway: 1 }).index };
  const ext = ['FREQUENCY_FALLING', 'FLASHING_BOTH_REPEATING', 60, 'M'];
  const step: SceneStep = { classid: 'command', index: 1, action: { device, value: 'triggerAlarm', ext } };
  openScreen('scenes-edit', addScene('Alarm', step));
  await settled(() => expect(document.querySelector('.task-item')?.textContent).toMatch(/Duration: 60 Min/));
  press([...document.querySelectorAll('.task-item .link')].at(-1));
  await tapOn('Apply to');
  await tapOn('Save');
  await settled(() => expect(pages()).toEqual(['below']));
  expect((SystemData.getScenes()[0]!.commands as CommandStep[])[0]?.action.ext).toEqual(ext);
});

describe("the gateway's scenes", () => {
  it('are made, copied, changed and deleted', async () => {
    openScreen('scene-list');
    await tapOn('Add');
    await settled(() => expect(field('name')?.value).toBe('New scene'));
    type('name', 'Evening');
    press(document.querySelector('#action-edit [aria-label=Favorites]'));
    await tapOn('Save');
    await settled(() => expect(shown()).toEqual(['Evening']));
    expect([...stored()]).toEqual([['1', []]]);
    SystemData.updateAction({ id: 1, gateway: 1, _favOrder: 2 });

    await settled(() => press(control('copy')));
    await settled(() => expect(shown()).toEqual(['Evening', 'Evening copy']));
    stored().set('1', [{ delay: 3000 }]);
    press(control('Edit'));
    await settled(() => expect(document.querySelector('#action-edit .task-item')?.textContent).toContain('3 Seconds'));
    // Meanwhile another phone changes the commands. This one changes the name.
    stored().set('1', [{ delay: 9000 }]);
    type('name', 'Late');
    await tapOn('Save');
    await settled(() => expect(shown()).toEqual(['Late', 'Evening copy']));
    expect(stored().get('1')).toEqual([{ delay: 9000 }]);
    expect(SystemData.getActions()[0]).toEqual({ id: 1, gateway: 1, name: 'Late', fav: true, order: 1, _favOrder: 2 });

    press(control('Delete'));
    await tapOn('Yes');
    await settled(() => expect(shown()).toEqual(['Evening copy']));
    expect([[...stored().keys()], SystemData.getActions().length]).toEqual([['2'], 1]);
  });

  it('keep their name and star, and play, whatever another phone has put into them', async () => {
    const lamp = (address: string) => [{ command: `/cmd?XC_FNC=SendSC&type=IT&data=on&address=${address}` }];
    const [primary] = SystemData.getGateways() as [GatewayRecord];
    stored().set('3', lamp('1A2C008.0')).set('4', lamp('1A2C008.0'));
    const scenes = new Scenes();
    await scenes.load();
    SystemData.updateAction({ id: 3, gateway: 1, name: 'New Year', fav: true });
    stored().set('3', lamp('1A2B008.0'));
    // It isn't what was listed: deleting it takes another look.
    await expect(listedScene(primary, { id: 3 }).remove()).rejects.toThrow(Gone);
    await new MActionHandler().executeAction(primary, { id: 3 });
    expect(notice()).not.toBe(String(text('t_scene_gone')));
    const floor = road.home.gateways.home.devices.find(({ about }) => about.address === '1A2B008.0');
    expect(floor?.states.switchState).toBe('on');
    await scenes.load();
    expect(SystemData.getActions(({ id }) => id === 3)).toMatchObject([{ name: 'New Year', fav: true }]);

    stored().delete('3');
    await new MActionHandler().executeAction(primary, { id: 3 });
    expect(notice()).toBe(String(text('t_scene_gone')));
    await scenes.load();
    await settled(() => expect(SystemData.getActions().map(({ id }) => id)).toEqual([4]));
  });

  it('keep their names while their gateway is new or was reset, and waits for its backup', async () => {
    SystemData.updateAction({ id: 3, gateway: 1, name: 'New Year', fav: true });
    const asked = vi.spyOn(road.home.gateways.home, 'answer');
    await new Scenes().load();
    await settled(() => expect(asked.mock.calls.length).toBeGreaterThan(1));
    await pause(100);
    expect(SystemData.getActions()).toMatchObject([{ name: 'New Year' }]);
  });

  it('are deleted as their editor shows them, whatever the list knew', async () => {
    stored().set('3', [{ delay: 3000 }]);
    openScreen('scene-list');
    await settled(() => expect(shown()).toEqual(['Scene 3']));
    stored().set('3', [{ delay: 9000 }]);
    press(control('Edit'));
    await settled(() => expect(document.querySelector('#action-edit .task-item')?.textContent).toContain('9 Seconds'));
    await tapOn('Delete', 'Yes');
    await settled(() => expect([...stored()]).toEqual([]));
  });

  it('may have changed devices that don’t report it, which are read again', async () => {
    const lock = storedDevice({ mod: 'winkhaus', type: 'doorlock', id: '4' });
    vi.spyOn(CommandHandler, 'isSeen').mockReturnValue(true);
    const read = vi.spyOn(CommandHandler, 'getStatesForDevice').mockImplementation(() => {});
    stored().set('3', [{ delay: 1 }]);
    const scenes = new Scenes();
    await scenes.load();
    new MSimpleSceneListItemView(scenes.all()[0]!, scenes.primary).render(document.body);
    press(document.querySelector('.scene-play')!);
    await settled(() => expect(read.mock.calls.map(([device]) => device)).toContainEqual(lock));
  });

  it('have been played when only the answer got lost', async () => {
    const [primary] = SystemData.getGateways() as [GatewayRecord];
    const lamp = SystemData.getDevices(({ name }) => name === 'Floor lamp')[0]!;
    CommandHandler.setStates(lamp, { switchState: 'off' });
    const { address } = lamp.info;
    stored().set('3', [{ command: `/cmd?XC_FNC=SendSC&type=IT&data=on&address=${address}` }]);
    const warned = vi.spyOn(MNoty, 'warning');
    loseAnswer(road.home, 'runAction');
    await new MActionHandler().executeAction(primary, { id: 3 });
    expect(CommandHandler.getCurrentState(`${lamp.index}:switchState`)).toBe('on');
    expect(warned).not.toHaveBeenCalled();
  });

  it('tell when they did not begin, also late', async () => {
    vi.spyOn(MGateway, 'getUXA').mockReturnValue({
      _executeRequest: (_name: string, _values: unknown, _options: unknown, done: (error: unknown) => void) =>
        setTimeout(() => done({ code: 'FFFFFF' }), 500),
    } as never);
    new MActionHandler().executeAction(SystemData.getGateways()[0]!, { id: 1 });
    await settled(() => expect(notice()).toBe(String(text('play_scene'))));
    await settled(() => expect(notice()).toBe(String(text('t_error_exec_scene'))));
  });
});
