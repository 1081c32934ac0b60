/*
 * Drives the alarm editor as a user would: a rule is put into the simulated gateway's map, the
 * screen is opened and tapped through, and after saving the same map is read again. Steps that
 * depend on drawing or on answers are wrapped in `settled`, and the map is read only once the page
 * has closed. The table for `ListMerger` needs no screen and checks how an edited rule is joined
 * with what the gateway holds by then.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { button, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import { CFG } from '../../../core/config';
import type { DeviceRecord } from '../../../core/records';
import { press } from '../../../devices/testing';
import { type AlarmEntry, type AlarmRule, MKxAlarmHandler2 } from '../../../services/alarm';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { openHome } from '../../rules/home';
import { ListMerger, withAllLists } from './lists';
import './index';

const simulated = useHome();
/**
 * A function, so that each call reads the map of the home in use at that moment.
 */
const rules = () => simulated.home.gateways.home.records.rle as unknown as Map<string, AlarmRule>;
const named = (name: string): DeviceRecord => SystemData.getDevices((device) => device.name === name)[0]!;
/**
 * Ids are compared as text, so 777 here fits the sid '777' of a device.
 */
const reference = (id: unknown) => ({ device: { id: String(id) } });

/**
 * Stores the rule under the id for absence, 9999 for the alarm and 9998 for the prealarm, before
 * the home is read. `fields` are spread last and so replace the skeleton's own lists.
 */
async function open(kind: 'alarm' | 'prealarm', fields: Partial<AlarmRule> = {}): Promise<void> {
  rules().set(kind === 'alarm' ? '9999' : '9998', { ...MKxAlarmHandler2.alarmSkeleton('Alarm'), ...fields });
  const { mac } = simulated.home.gateways.home.about;
  openScreen('edit-alarm', (await openHome({ mac }))!, 'absence', kind);
  await settled(() => expect(MPageHandler.has('edit-alarm')).toBe(true));
}
/**
 * Texts of the current page's cards in document order. Cards marked as leaving are still in the
 * DOM but no longer count.
 */
const cards = (): string[] =>
  [...MPageHandler.current()!.view.querySelectorAll('.task-item:not(.leaving) .task-item-body')].map(
    ({ textContent }) => textContent!.trim(),
  );
/** A row of a dialog's list. */
const tick = (name: string): Promise<void> =>
  settled(() => {
    // The rows are looked up inside `settled`, as the dialog may not have been drawn yet.
    const rows = [...document.querySelectorAll('.dialog .device-picker [role]')];
    press(rows.find(({ textContent }) => textContent?.includes(name)));
  });
/**
 * The editor closes when saving succeeds; a refused save leaves it open.
 */
const saved = () => settled(() => expect(MPageHandler.has('edit-alarm')).toBe(false));

beforeEach(() => {
  // DOMs without layout, such as jsdom, don't implement this method, so calling it would throw.
  HTMLElement.prototype.scrollIntoView = () => {};
  const info = {
    sys: 'uxa',
    type: 'ENOCEAN',
    vendor: 'rehau',
    data: 'd2-06-10',
    address: '05A1',
    sid: '777',
    gateway: 1,
  };
  SystemData.addDevice({ name: 'Guarded window', info });
});

it('other sensors leave the front door, SmartGuards and unknown devices as they are', async () => {
  // The extra fields, a delay as text and a beep on triggering, must come through the editor
  // unchanged.
  const door = {
    delay: '30',
    state: { devices: [reference(named('Kitchen window').info.sid)], data: [], ontrigger: [{ command: 'beep' }] },
  };
  const others = [reference(777), reference('of another phone')].map((device) => ({ state: { devices: [device] } }));
  // This rule arms 9999 and has no lock command yet; saving the alarm has to add it.
  rules().set('3', {
    ...MKxAlarmHandler2.alarmActivationRuleSkeleton(),
    actions: [{ rule: 9999, command: 'activate' }],
  });
  await open('alarm', { trigger: [door, ...others] });
  expect(cards()).toEqual([
    expect.stringContaining('Guarded window'),
    expect.stringContaining('Kitchen window'),
    'Unknown device',
  ]);
  press(document.querySelector('[data-kind=if] .add'));
  await tick('Smoke detector');
  await tapOn('Apply to');
  await settled(() => expect(cards()).toHaveLength(4));
  // Changed on the gateway while the editor is open: saving must keep this newer value and not
  // write back the one it read on opening.
  rules().get('9999')!.active = '1';
  await tapOn('Save');
  await saved();
  const { trigger, active, id } = rules().get('9999')!;
  const smoke = { state: expect.objectContaining({ devices: [reference(named('Smoke detector').info.sid)] }) };
  // Entries without a delay come before the door, and the added sensor goes to the end. Their
  // contents are as they were.
  expect(trigger).toEqual([...others, door, smoke]);
  expect([active, id]).toEqual(['1', undefined]);
  // Waited for separately, since this other rule may be written after the page has closed.
  await settled(() => expect(rules().get('3')?.actions).toContainEqual({ command: '/lock' }));
});

it('a device that is not offered any more goes on guarding when another sensor is added', async () => {
  const info = { sys: 'uxa', type: 'HM', data: 'ip_tormatic', address: 'HmIP.T', sid: '778', gateway: 1 };
  SystemData.addDevice({ name: 'Garage door', info });
  const garage = { state: { devices: [reference(778)], data: [{ value: 'state', states: ['open'] }] } };
  await open('alarm', { trigger: [garage] });
  press(document.querySelector('[data-kind=if] .add'));
  await tick('Smoke detector');
  await tapOn('Apply to');
  // Three cards but two saved triggers: one card stands for nothing that is stored.
  await settled(() => expect(cards()).toHaveLength(3));
  await tapOn('Save');
  await saved();
  expect(rules().get('9999')!.trigger).toEqual([expect.anything(), garage]);
});

it('a SmartGuard is told what each rule waits for', async () => {
  await open('prealarm');
  // The prealarm has no button to add sensors one by one; its devices are ticked in a single
  // dialog.
  expect(document.querySelector('[data-kind=if] .add')).toBeNull();
  await tapOn('Prealarm triggered');
  await tick('Guarded window');
  await tapOn('Apply to');
  await settled(() => expect(cards()).toEqual([expect.stringContaining('Guarded window')]));
  await tapOn('Save');
  await saved();
  // Ticking the device writes the whole condition: what it waits for, what is checked beforehand,
  // and the commands for switching the prealarm on and off.
  const state = {
    devices: [reference(777)],
    data: [{ value: 'pre_alarm', states: ['true'] }],
    check: [{ value: 'window', states: ['closed'] }],
    onactivate: { command: 'preAlarmOn' },
    ondeactivate: { command: 'preAlarmOff' },
  };
  expect(rules().get('9998')?.trigger).toEqual([{ state }]);
});

it('what happens on activation comes after its signal, and stays there', async () => {
  // These two entries get no card, so the editor shows only the pause of 1000 that follows them.
  const signal = [{ delay: 2000 }, { command: 'signal' }];
  await open('alarm', { onactivation: [...signal, { delay: 1000 }], ondeactivation: [] });
  await tapOn('Event Actions', 'On Activation');
  await settled(() => expect(cards()).toEqual([expect.stringContaining('1 Seconds')]));
  // The only visible card can't move up, although two hidden entries stand before it.
  press(document.querySelector('[id=alarm-onactivation-configuration] [aria-label="Move up"]'));
  press(MPageHandler.current()!.view.querySelector('.add'));
  await tapOn('Gateway RGB LED');
  await settled(() => expect(cards()).toHaveLength(2));
  await tapOn('Apply to');
  // The first page saves what was edited on the second, so that one has to be left first.
  MPageHandler.back();
  await tapOn('Save');
  await saved();
  const red = { command: '/cmd?XC_FNC=SendSC&type=RGB&data=0103' };
  // `toMatchObject` compares the length of arrays too, so a lost or doubled signal would fail
  // here.
  expect(rules().get('9999')).toMatchObject({ onactivation: [...signal, { delay: 1000 }, red] });
});

it('what another writer has left odd is unknown, and stays', async () => {
  const odd = { trigger: [{ state: { devices: 'all' } }, { state: 5 }], actions: [{ command: 7 }] } as object;
  await open('alarm', odd);
  // The first card isn't one of the odd entries. The three after it are the two triggers and the
  // action.
  expect(cards().slice(1)).toEqual(Array(3).fill(expect.stringContaining('cannot be shown')));
  await tapOn('Save');
  await saved();
  expect(rules().get('9999')).toMatchObject(odd);
});

it('actions read like sentences; one that no card knows can only be deleted', async () => {
  const television = named('Television');
  SystemData.saveDevice({ ...television, info: { ...television.info, id: 'tv' } });
  const light = { command: '/cmd?XC_FNC=SendSC&type=RGB&data=0103', gateway: 'gone' };
  await open('alarm', { actions: [{ delay: 0 }, light, { id: 'tv', command: 'mute' }] });
  expect(cards().slice(-3)).toEqual(['Unknown device', 'Home LED Red', 'Television (Living room) Key: Mute']);
  const buttons = [...document.querySelectorAll('[data-kind=then] .task-item-buttons')];
  // The unknown action has one button, the other two have three each. A delay of 0 is no pause to
  // the cards, which is why it ends up as unknown.
  expect(buttons.map(({ childElementCount }) => childElementCount)).toEqual([1, 3, 3]);
});

it('an action without its message or scene isn’t saved', async () => {
  await open('alarm', { ondeactivation: [{ delay: 0 }, {}, { action: null }] });
  await tapOn('Save');
  // The notice names the list that holds the incomplete actions, and the Save button is still
  // there because the page stays open.
  await settled(() => expect(notice()).toContain('On Deactivation'));
  expect(button('Save')).toBeDefined();
});

it('messages that the gateway keeps are named by it, and say how they are sent', async () => {
  CFG.defaults.storesTaskManagerMessagesOnGateway = true;
  // The setting is shared by all tests, so it is put back even when this one fails.
  onTestFinished(() => {
    CFG.defaults.storesTaskManagerMessagesOnGateway = false;
  });
  const notification = { desc: 'Burglars', email: 'me@example.com' };
  simulated.home.gateways.home.records.act.set('7', { notification });
  // Only message 7 exists, so action 8 has no name to show.
  await open('alarm', { actions: [{ action: 8, type: 'push' }] });
  await settled(() => expect(cards().at(-1)).toBe('Unknown message'));
  await tapOn('Unknown message', 'Burglars');
  await settled(() => expect(document.querySelector('[data-kind=then] h3')?.textContent).toBe('E-Mail Message'));
  await tapOn('Save');
  await saved();
  // The chosen message decides the type as well: it has a mail address, so push becomes mail, and
  // the id is stored as text.
  expect(rules().get('9999')?.actions).toEqual([{ action: '7', type: 'mail' }]);
});

const [a, b, c, d] = [1, 2, 3, 4].map((delay) => ({ delay })) as [AlarmEntry, AlarmEntry, AlarmEntry, AlarmEntry];
// Columns are the list on opening, as edited here, as the gateway has it now, and the result.
// Where both added, [a] became [a, b] here and [a, c] there: the gateway's order is kept and b is
// put after it, giving [a, c, b].
it.each([
  ['left alone here', [a], [a], [b], [b]],
  ['changed only here', [a, b], [b, a], [a, b], [b, a]],
  ['added to by both', [a], [a, b], [a, c], [a, c, b]],
  ['removed from by both', [a, b, c], [b, c], [a, b], [b]],
  ['removed from here, added to there', [a, b], [b], [a, b, d], [b, d]],
])('a list that was %s', (_how, before, edited, now, expected) => {
  // The same entries go into both lists, but in `onactivation` behind two leading ones. The first
  // of these equals `a`, so removing `a` from the visible part must not touch it, and the second
  // must be taken from the gateway's current rule.
  const rule = (onactivation: AlarmEntry[], signal = {}) =>
    withAllLists({
      ...MKxAlarmHandler2.alarmSkeleton(''),
      actions: onactivation,
      onactivation: [a, signal, ...onactivation],
    });
  const merged = new ListMerger(rule(before)).ruleOf(rule(edited), rule(now, { command: 'new signal' }));
  expect(merged).toEqual(rule(expected, { command: 'new signal' }));
});

const horn = { sys: 'uxa', type: 'ENOCEAN', data: 'eltako_tf_alarm', address: 'X1', sid: '12', gateway: 1 };
// Both are picked from the same dialog, but the action depends on the device: one gets a complete
// command line, the other a short command with its data in `value`.
it.each([
  ['sounds and flashes', 'Siren', { command: expect.stringMatching(/&data=triggerAlarm1,1,300,0&address=/) }],
  ['is heard', 'Horn', { command: '/cmd', value: expect.objectContaining({ data: { cmd: 'triggerAlarm' } }) }],
])('a siren that is added %s', async (_what, name, action) => {
  SystemData.addDevice({ name: 'Horn', info: horn });
  await open('alarm');
  press(document.querySelector('[data-kind=then] .add'));
  await tapOn('Switch Device');
  await tick(name);
  await tapOn('Apply to');
  await settled(() => expect(cards().at(-1)).toContain(name));
  await tapOn('Save');
  await saved();
  expect(rules().get('9999')?.actions).toEqual([action]);
});
