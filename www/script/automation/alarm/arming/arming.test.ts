import { beforeEach, describe, expect, it, vi } from 'vitest';
import { gatewayIndex, homeConfig } from '../../../../../simulator/config';
import type { GatewayKey } from '../../../../../simulator/household';
import { button, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import { type Task, taskManager } from '../../../../modules/taskmanager';
import { MRemoteHandler } from '../../../core/modes';
import type { GatewayRecord } from '../../../core/records';
import { type AlarmMode, prepareAlarm } from '../../../services/alarm';
import { MGateway } from '../../../services/gateway';
import { MHeartbeat } from '../../../services/heartbeat';
import { MEvents } from '../../../ui/events';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { saveDelay } from '../delays';
import '..';
import '../../tasks';

const simulated = useHome();
const rules = () => simulated.home.gateways.home.records.rle as Map<string, { active: string; trigger: unknown[] }>;
const armed = (): string[] => [...rules()].filter(([, { active }]) => active === '1').map(([id]) => id);
const record = (key: GatewayKey): GatewayRecord =>
  SystemData.getGateways(({ index }) => index === gatewayIndex(key))[0]!;
const locked = (): string[] =>
  Object.entries(simulated.home.gateways).flatMap(([key, { isLocked }]) => (isLocked ? key : []));
/** Pages take a moment to go. */
const closed = () =>
  settled(() => expect([...document.querySelectorAll('.page')].map(({ id }) => id)).toEqual(['below']));
/** Who asks for the alarm's state hears of each change. */
const changed = vi.fn();
MEvents.on(MEvents.ALARM_UPDATE, changed);

async function type(pin: string, word: string): Promise<void> {
  await settled(() => expect(document.querySelector('.pin-pad')).not.toBeNull());
  await tapOn(...pin, word);
}
async function arm(pin = '4861', mode: AlarmMode = 'absence'): Promise<void> {
  openScreen('alarm-selection', record('home'));
  await tapOn(`${mode} mode`);
  await type(pin, 'activate');
}

beforeEach(async () => {
  SystemData.save(homeConfig(['home', 'upstairs']));
  const { mac } = simulated.home.gateways.upstairs.about;
  // The primary has a number of its own for it.
  simulated.home.gateways.home.records.gtw.set('7', { type: 'uxa', mac });
  await prepareAlarm(record('home'));
  changed.mockClear();
});

describe('arming', () => {
  it('by way of the cloud needs leave, and waits for nobody', async () => {
    vi.spyOn(MRemoteHandler, 'isRemote').mockReturnValue(true);
    saveDelay(record('home'), 'presence', 60);
    openScreen('alarm-selection', record('home'));
    await settled(() => expect(notice()).toContain('cannot be armed/unarmed over the cloud'));
    expect(MPageHandler.list()).toEqual(['below']);
    simulated.home.gateways.home.settings.rcs = 1;
    await arm('4861', 'presence');
    await closed();
    expect([armed(), locked()]).toEqual([['9997'], ['home', 'upstairs']]);
  });

  it.each(['the app', 'a key since the last heartbeat'])(
    'the PIN opens all gateways that %s has locked',
    async (by) => {
      if (by === 'the app') {
        await arm();
        await closed();
      } else {
        const beat = vi.fn();
        MEvents.on(MEvents.HEARTBEAT_OK, beat);
        MHeartbeat.beatAtOnce();
        await settled(() => expect(beat).toHaveBeenCalled());
        rules().get('9999')!.active = '1';
        for (const key of ['home', 'upstairs'] as const) simulated.home.gateways[key].isLocked = true;
      }
      expect([armed(), locked()]).toEqual([['9999'], ['home', 'upstairs']]);
      openScreen('alarm-selection', record('home'));
      await type('4861', 'deactivate');
      await settled(() => expect(button('yes')).toBeDefined());
      // Disarmed already, while the question is still open.
      expect([armed(), locked()]).toEqual([[], ['home', 'upstairs']]);
      await tapOn('yes');
      await closed();
      expect([armed(), locked()]).toEqual([[], []]);
    },
  );

  it('leaves a single gateway locked without a question', async () => {
    rules().get('9997')!.active = '1';
    simulated.home.gateways.home.isLocked = true;
    MHeartbeat.beatAtOnce();
    await settled(() => expect(MHeartbeat.getLockedGateways()).toHaveLength(1));
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
    await closed();
    expect([armed(), locked()]).toEqual([[], ['home']]);
  });

  it('waits for who leaves the house, and not for who has thought better of it', async () => {
    saveDelay(record('home'), 'absence', 1);
    await arm();
    await tapOn('cancel');
    await closed();
    expect(notice()).toContain('deactivated');
    await new Promise((resolve) => setTimeout(resolve, 1100));
    expect(armed()).toEqual([]);
    await arm();
    await settled(() => expect(document.querySelector('.countdown')?.textContent).toContain('1'));
    expect([armed(), button('1')]).toEqual([[], undefined]);
    await closed();
    expect(armed()).toEqual(['9999']);
  });

  it('ends with the pad, also while the PIN is checked', async () => {
    simulated.home.gateways.upstairs.delay = 200;
    const asked = vi.spyOn(simulated.home.gateways.upstairs, 'answer');
    await arm();
    await settled(() => expect(asked).toHaveBeenCalled());
    MPageHandler.back();
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect([armed(), locked()]).toEqual([[], []]);
  });

  it.each([
    ['its own', 'home', 'The entered PIN is invalid'],
    ['another', 'upstairs', 'different alarm PINs'],
  ] as const)('needs the PIN of every gateway: %s', async (_case, key, told) => {
    simulated.home.gateways[key].pin = '1111';
    await arm();
    await settled(() => expect(notice()).toContain(told));
    expect([armed(), locked()]).toEqual([[], []]);
    simulated.home.gateways[key].pin = '4861';
    await type('4861', 'activate');
    await closed();
    expect(notice()).not.toContain(told);
  });

  it('names the gateway that does not answer', async () => {
    simulated.home.removeHost(record('upstairs').info.ip!);
    await arm();
    await settled(() => expect(notice()).toContain(`${record('upstairs').name}: Failed to retrieve`));
    expect([armed(), locked()]).toEqual([[], []]);
  });

  it('is refused by an open window, which is told before', async () => {
    const window = SystemData.getDevices(({ name }) => name === 'Kitchen window')[0]!;
    const device = simulated.home.gateways.home.devices.find(({ about }) => about.name === window.name)!;
    device.set({ state: 'open' });
    rules().get('9999')!.trigger = [
      { state: { devices: [{ device: { id: window.info.sid } }], data: [{ value: 'state', states: ['open'] }] } },
    ];
    await arm();
    await settled(() => expect(document.querySelector('.open-sensors')?.textContent).toBe('Kitchen window (Kitchen)'));
    await settled(() => expect(notice()).toContain('not armed'));
    expect([armed(), locked()]).toEqual([[], []]);
  });

  it('doesn’t wait until nobody moves, also with a sensor that an older version has stored', async () => {
    const sensor = simulated.home.gateways.home.devices.find(({ about }) => about.name === 'Motion sensor')!;
    sensor.set({ state: 'motion' });
    const state = { devices: [{ device: { id: sensor.about.sid } }], data: [{ value: 'state', states: ['motion'] }] };
    rules().get('9999')!.trigger = [{ state, delay: '30' }];
    await arm();
    await closed();
    const check = [{ value: 'state', states: ['motion', 'ok'] }];
    expect(rules().get('9999')).toMatchObject({ active: '1', trigger: [{ state: { ...state, check }, delay: '30' }] });
  });

  it('is told as it is when only one of both rules is taken', async () => {
    SystemData.addDevice({ name: 'Guarded', info: { sys: 'uxa', data: 'd2-06-10', address: '05A1', gateway: 1 } });
    const { devices } = simulated.home.gateways.home;
    const window = devices.find((device) => device.about.name === 'Kitchen window')!;
    window.set({ state: 'open' });
    const data = [{ value: 'state', states: ['open'] }];
    rules().get('9998')!.trigger = [{ state: { devices: [{ device: { id: window.about.sid } }], data } }];
    await arm();
    await settled(() => expect(button('deactivate')).toBeDefined());
    expect([armed(), notice()]).toEqual([['9999'], expect.stringContaining('Prealarm not armed')]);
  });

  it('is told as it is when a gateway then refuses to be locked', async () => {
    const { upstairs } = simulated.home.gateways;
    const answer = upstairs.answer.bind(upstairs);
    vi.spyOn(upstairs, 'answer').mockImplementation((request) => {
      if (request.path === '/lock') upstairs.pin = '1111';
      return answer(request);
    });
    await arm();
    await settled(() => expect(button('deactivate')).toBeDefined());
    expect([armed(), locked()]).toEqual([['9999'], ['home']]);
    expect(changed).toHaveBeenCalled();
  });
});

it('can be disarmed when its rules were stored without a type', async () => {
  for (const rule of rules().values()) Object.assign(rule, { type: undefined });
  await arm();
  await closed();
  expect(armed()).toEqual(['9999']);
  openScreen('alarm-selection', record('home'));
  await type('4861', 'deactivate');
  await tapOn('yes');
  await closed();
  expect(armed()).toEqual([]);
});

it.each([
  ['a pad that would now disarm', 'absence mode', '9999', true],
  ['the choice of what is to be guarded', undefined, '9997', true],
  ['a pad that would now arm', undefined, '9999', false],
])('a key that is faster closes %s', async (_case, tile, id, on) => {
  const { automation } = simulated.home.gateways.home;
  if (!on) automation.switchRule(id, true);
  openScreen('alarm-selection', record('home'));
  if (tile) await tapOn(tile);
  await settled(() => expect(button(tile || !on ? '1' : 'absence mode')).toBeDefined());
  automation.switchRule(id, on);
  // As the gateway tells it to all who listen.
  MEvents.trigger(MEvents.ALARM_UPDATE);
  await closed();
  expect([armed(), notice()]).toEqual([on ? [id] : [], expect.stringContaining(on ? 'been activated' : 'deactivated')]);
});

it('with both modes armed, nobody is told that the alarm is off before it is', async () => {
  for (const id of ['9997', '9999']) rules().get(id)!.active = '1';
  openScreen('alarm-selection', record('home'));
  await type('4861', 'deactivate');
  await settled(() => expect(notice()).toBe('Presence Mode: Disarmed'));
  await settled(() => expect(document.querySelectorAll('.pin-pad')).toHaveLength(1));
  await type('4861', 'deactivate');
  await closed();
  expect([armed(), notice()]).toEqual([[], expect.stringContaining('deactivated')]);
});

it.each([
  ['is silent for who types the PIN in time', true],
  ['rings for who does not', false],
])('the front door %s', async (_case, isInTime) => {
  const { devices } = simulated.home.gateways.home;
  const [door, siren] = ['Front door', 'Siren'].map((name) => devices.find(({ about }) => about.name === name)!);
  const address = `address=${siren!.about.address}`;
  const ring = { command: `/cmd?XC_FNC=sendSC&type=HM&${address}&data=triggerAlarm1,0,60,0` };
  const state = { devices: [{ device: { id: door!.about.sid } }], data: [{ value: 'state', states: ['open'] }] };
  Object.assign(rules().get('9999')!, { trigger: [{ delay: '1', state }], actions: [ring] });
  await arm();
  await closed();
  door!.set({ state: 'open' });
  simulated.home.gateways.home.report(door!);
  if (isInTime) {
    openScreen('alarm-selection', record('home'));
    await type('4861', 'deactivate');
  }
  await new Promise((resolve) => setTimeout(resolve, 1300));
  expect(siren!.states.state).toBe(isInTime ? 'off' : 'on');
});

it('the older alarm counts on when its pad is opened again', async () => {
  SystemData.save(homeConfig(['cellar']));
  const { cellar } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  record('cellar').info._alarmDelay = '1E';
  openScreen('alarm');
  await type('1234', 'activate');
  await settled(() => expect(document.querySelector('.countdown')?.textContent).toContain('30'));
  MPageHandler.back();
  await closed();
  openScreen('alarm');
  await settled(() => expect(document.querySelector('.countdown')).not.toBeNull());
  await type('1234', 'cancel');
  await closed();
  expect(cellar.tasks.at(-1)!.active).toBe('0');
});

it('the older alarm stands in the list of tasks, and is not switched or deleted there', async () => {
  SystemData.save(homeConfig(['cellar']));
  const { cellar } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  openScreen('task-list');
  const card = await settled(() => document.querySelector('.automation-card') ?? expect.fail());
  expect(card.textContent).toBe('ALARM: Alarmtask');
  expect([...card.querySelectorAll('[aria-label]')].map(({ ariaLabel }) => ariaLabel)).toEqual(['Edit']);
  const [task] = await new Promise<Task[]>((resolve) =>
    taskManager.getAllTasks([MGateway.getUXA(record('cellar'))!], (_error, tasks) => resolve(tasks)),
  );
  const refusal = () => new Promise((resolve) => taskManager.setTaskActive(task!, true, resolve));
  expect(await refusal()).toMatchObject({ msg: 'pin error' });
  // As an app does that doesn't know it for the alarm.
  task!.isAlarmTask = false;
  expect(await refusal()).toMatchObject({ msg: 'pin error' });
  expect(cellar.tasks.at(-1)!.active).toBe('0');
});

it('the older alarm can be disarmed when only one gateway has taken the PIN', async () => {
  SystemData.save(homeConfig(['cellar', 'workshop']));
  const { cellar, workshop } = simulated.home.gateways;
  cellar.alarm = { pin: '1234' };
  cellar.tasks.push({ sys: 'GROUP', id: 'FF', active: '0' });
  workshop.alarm = { pin: '1111', active: false };
  openScreen('alarm');
  await type('1234', 'activate');
  await settled(() => expect(button('deactivate')).toBeDefined());
  expect([cellar.tasks.at(-1)!.active, workshop.alarm.active]).toEqual(['1', false]);
});
