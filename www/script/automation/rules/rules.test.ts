import { beforeEach, describe, expect, it, vi } from 'vitest';
import { button, cutNetwork, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { taskManager } from '../../../modules/taskmanager';
import { runStorage } from '../../core/storage';
import { View } from '../../core/view';
import { press } from '../../devices/testing';
import { MGateway, primaryGateway } from '../../services/gateway';
import { Gone } from '../../services/keeping';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { getDelay, type ListedRule, MRulesSkeletons, type Rule, type RuleAction, writeAstro } from '../model/rules';
import './index';
import '../scenes';
import { durationText } from './cards/times';
import { keepEdited } from './saving';

const simulated = useHome();
/**
 * A function, so that each call reaches the records of the home as it is then. The map is the live
 * one: writing to it changes what the gateway has.
 */
const stored = (): Map<string, Rule> => simulated.home.gateways.home.records.rle as unknown as Map<string, Rule>;
/**
 * A rule as a list would hand it over, with id and gateway. The clone keeps edits to it away from
 * the records. The id has to be stored already, or nothing but id and mac comes back.
 */
const listed = (id: string): ListedRule => {
  const { mac } = simulated.home.gateways.home.about;
  return { ...structuredClone(stored().get(id)!), id, mac };
};
/**
 * A new rule with a name, since the editor refuses to save one without. Given fields win over the
 * skeleton, and expected values are built with it too.
 */
const rule = (fields: Partial<Rule> = {}): Rule => ({ ...MRulesSkeletons.rule(), name: 'Evening', ...fields });

// The rows lie around the borders: a fraction under a minute, the last second before it, exactly
// one minute, one second more, a value that rounds up to two whole minutes, and the longest pause
// that the picker offers.
it.each([
  [1500, '1.5 Seconds'],
  [59_000, '59 Seconds'],
  [60_000, '1 Minute'],
  [61_000, '1 minutes 1 Seconds'],
  [119_600, '2 minutes'],
  [3_600_000, '60 minutes'],
])('a pause of %i ms reads "%s"', (milliseconds, text) => {
  expect(durationText(milliseconds)).toBe(text);
});

// Without a shift neither sign nor number is written; a negative delay brings its own minus, a
// positive one needs the plus.
it.each([
  ['sunrise', { event: 'sunrise', delay: 0 }],
  ['dawn-15', { event: 'dawn', delay: -15 }],
  ['sunset+30', { event: 'sunset', delay: 30 }],
])('"%s" is read and written', (astro, read) => {
  expect(getDelay(astro)).toEqual(read);
  expect(writeAstro(read.event, read.delay)).toBe(astro);
});

describe('a rule is saved', () => {
  // A trigger that the gateway can't watch itself, so saving a rule with it has to go through the
  // cloud.
  const cloud = {
    state: { sys: 'netatmo', data: { connection: '1', id: 'x', state: 'rain' }, comp: { operator: '>=', value: 1 } },
  };
  // One row for each call to the cloud: the id it was called with, then the number of triggers and
  // of actions.
  let told: unknown[][];
  let refuses: boolean;
  // Token and login are both set, so the cloud is asked in each test of this group unless the test
  // takes the login away.
  beforeEach(() => {
    told = [];
    refuses = false;
    SystemData.getGateways()[0]!.info._token = 'token';
    runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
    // A rule new to the cloud comes without an id and is answered with "c7"; a known one gets its
    // own id back. Calls are noted before the answer is chosen, so refused ones are in the list as
    // well.
    vi.spyOn(taskManager._cloudTM, 'saveRuleTrigger').mockImplementation((ids, triggers, actions, done) => {
      const [id = ''] = ids.cloudTaskIds;
      told.push([id, triggers[String(id)]?.length, actions.length]);
      const error = refuses ? ({ code: '1', msg: 'no answer', message: '' } as const) : null;
      done(error, error ? undefined : { id: id || 'c7' });
    });
  });
  // Has to be called before the records are changed: what it gets is the state against which later
  // changes are seen.
  const keeper = async (opened: Partial<ListedRule>) => keepEdited(MGateway.getUXA(await primaryGateway())!, opened);

  it('with what another phone has changed meanwhile', async () => {
    stored().set('5', rule({ order: 2, kept: 1 }));
    const opened = listed('5');
    const keeping = await keeper(opened);
    // Done behind the keeper's back, after the rule was opened.
    Object.assign(stored().get('5')!, { active: 0, newer: true });
    await keeping.save({ ...opened, name: 'Dinner' });
    // Only the name differs from the rule as opened, so only the name is written. The switch and
    // the new field come from the gateway, though the saved rule still had the old switch, and
    // `kept`, which the editor doesn't know, survives.
    expect(stored().get('5')).toEqual(rule({ order: 2, kept: 1, name: 'Dinner', active: 0, newer: true }));
  });

  it('with an action from each phone, and a condition between them', async () => {
    const [first, second, third] = [1000, 2000, 3000].map((delay) => ({ delay }));
    stored().set('5', rule({ order: 2, actions: [first!] }));
    const opened = listed('5');
    const keeping = await keeper(opened);
    // The other phone appends its action while this one still holds a list with the first alone.
    stored().get('5')!.actions.push(second!);
    // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
    const block = { if: { and: [{ time: '12:00' }] }, then: [third!], else: [] };
    await keeping.save({ ...opened, actions: [first!, block] });
    // The second action is missing from what was saved, but it was missing when the rule was
    // opened too, so it counts as added there and not as removed here. It stands before the block
    // that this phone added.
    expect(stored().get('5')?.actions).toEqual([first, second, block]);
  });

  it('anew when another phone has deleted it, and the user wants it still', async () => {
    stored().set('5', rule({ order: 4, cloudId: 'gone' }));
    const keeping = await keeper(listed('5'));
    stored().delete('5');
    stored().set('6', rule({ name: 'Other', order: 8 }));
    // Without a decision of the user the save fails with `Gone`, so that a deleted rule doesn't
    // come back by itself.
    await expect(keeping.save(rule())).rejects.toThrow(Gone);
    const id = await keeping.save({ ...rule(), order: undefined }, 'mine');
    // The new record goes behind the others: the highest order is 8, so it gets 9. The old cloud
    // id isn't taken over.
    expect(stored().get(id)).toEqual(rule({ order: 9 }));
    expect(stored().get('6')?.name).toBe('Other');
  });

  it('with its triggers in the cloud, which forgets them when they go', async () => {
    const id = await (await keeper(rule())).save(rule({ trigger: [cloud] }));
    expect(stored().get(id)?.cloudId).toBe('c7');
    const opened = listed(id);
    // A second keeper on the stored rule, which knows the cloud id from the first save. Removing
    // the last trigger has to reach the cloud as well, or it would go on starting the rule.
    await (await keeper(opened)).save({ ...opened, trigger: [] });
    // First a rule without an id and with one trigger, then the same rule by its id, emptied.
    expect(told).toEqual([
      ['', 1, 1],
      ['c7', 0, 0],
    ]);
    expect(stored().get(id)).not.toHaveProperty('cloudId');
  });

  it('not at all while the cloud refuses', async () => {
    stored().set('5', rule({ order: 1, cloudId: 'c7', trigger: [cloud] }));
    refuses = true;
    const opened = listed('5');
    // Which error comes is left open; what counts is that the save fails and the record keeps its
    // cloud id, by which the cloud can still be told later.
    await expect((await keeper(opened)).save({ ...opened, trigger: [] })).rejects.toBeTruthy();
    expect(stored().get('5')?.cloudId).toBe('c7');
  });

  it('and goes when it is deleted, also while nobody is logged in', async () => {
    stored().set('5', rule({ order: 1, cloudId: 'c7', trigger: [cloud] }));
    refuses = true;
    const keeping = await keeper(listed('5'));
    // With a login the cloud has to agree, and its refusal stops the deletion.
    await expect(keeping.remove()).rejects.toBeTruthy();
    // Without a login the cloud can't be asked, and that must not keep the rule at the gateway.
    // The same keeper is used again after its failure.
    runStorage.removeItem('accountAuth');
    await keeping.remove();
    expect(stored().size).toBe(0);
  });

  it('by a second attempt that changes it again, though the first one was stored without an answer', async () => {
    stored().set('5', rule({ order: 1 }));
    const opened = listed('5');
    const keeping = await keeper(opened);
    // The request gets through and is stored, but its answer is lost; so the save fails although
    // the record has changed, as the next expectation on the name shows.
    const reconnect = cutNetwork(simulated.home, '/data/rle');
    await expect(keeping.save({ ...opened, name: 'Dinner' })).rejects.toBeTruthy();
    reconnect();
    expect(stored().get('5')?.name).toBe('Dinner');
    // The rule was opened as "Evening" and the gateway now says "Dinner". The keeper has to know
    // that as its own earlier write, not as another phone's change that would need a question.
    await keeping.save({ ...opened, name: 'Night' });
    expect(stored().get('5')?.name).toBe('Night');
  });

  it('by a second attempt, once in the cloud and once at the gateway', async () => {
    const keeping = await keeper(rule());
    refuses = true;
    await expect(keeping.save(rule({ trigger: [cloud] }))).rejects.toBeTruthy();
    // The cloud comes first, so its refusal leaves no rule at the gateway. The filter passes over
    // records of other types.
    expect([...stored().values()].filter(({ type }) => type === 'rule')).toEqual([]);
    refuses = false;
    await keeping.save(rule({ trigger: [cloud] }));
    // Exactly one: the failed attempt has left nothing that the second could double.
    expect([...stored().values()].filter(({ type }) => type === 'rule')).toHaveLength(1);
  });
});

describe('the editor', () => {
  // Saving goes on after the tap, and the page closes only when it has succeeded. Tests wait for
  // this before they look at the records.
  const isClosed = (): Promise<void> => settled(() => expect(MPageHandler.has('rule-edit')).toBe(false));
  /** What was chosen counts once its dialog has gone. */
  const isDecided = (): Promise<void> => settled(() => expect(document.querySelector('.dialog')).toBeNull());
  // The headings in the order of the page, those of entries nested in a condition included.
  const cards = () => [...document.querySelectorAll('.task-item')].map((card) => card.querySelector('h3')?.textContent);

  it('shows what each entry is, and sends nothing while something is missing', async () => {
    const then: RuleAction[] = [];
    const actions: RuleAction[] = [
      {
        if: { and: [{ time: { from: '07:30', until: '16:20', days: '1111111' } }] },
        then,
        else: [{ delay: 1000 }],
      },
      { command: '/cmd?XC_FNC=SendSC&type=IT&data=on&address=1A2B008.0' },
      { command: '/cmd?XC_FNC=SendSC&type=RGB&data=0103' },
      { action: null },
      // Keys and scenes of a device may have any name.
      { command: 'activate', id: 'gone' },
      { command: 'alarm', id: 'gone' },
      { command: 'alarm', value: 80, device: { mod: 'cloud', sys: 'enet', data: { device: 'gone' } } },
      { command: 'on', device: { mod: 'uxa', sys: 'sonos', data: { id: 'gone' } } },
      { strange: true },
    ];
    stored().set('5', rule({ order: 1, actions, trigger: [{ time: '12:00', days: '1111111' }, { astro: 'dusk' }] }));
    // Cloned, because the record itself would change along with anything the editor stored.
    const before = structuredClone(stored().get('5'));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    // Two triggers, the condition with its span and the pause of its other branch, then one card
    // for each of the eight remaining actions. Commands named like a scene or rule still show as
    // devices.
    const wanted = [
      'Time',
      'Astro',
      'Condition',
      'Time',
      'Break',
      'Switch Device',
      'Switch RGB LED',
      'Execute scene',
      'Switch Device',
      'Switch Device',
      'Switch Device',
      'Switch Device',
      'Switch Device',
    ];
    await settled(() => expect(cards()).toEqual(wanted));
    await tapOn('Save');
    // An action without a chosen scene is a problem of its card, so the save stops before anything
    // is sent.
    await settled(() => expect(notice()).toContain('Execute scene: Select Scene'));
    expect(stored().get('5')).toEqual(before);
    // Where the entry says which kind of device it was, another can take its place.
    const links = [...document.querySelectorAll('.task-item .link.empty')].map(({ textContent }) => textContent);
    expect(links).toEqual(['Select Scene', 'Unknown device', 'Unknown device']);
    // Nothing was changed, so nothing is asked.
    MPageHandler.back();
    // The refused save hasn't counted as a change, so the guard lets the page go at once.
    expect(MPageHandler.has('rule-edit')).toBe(false);
  });

  it('joins the conditions by the word above them, and removes the one that was meant', async () => {
    const [morning, noon, night] = ['06:00', '12:00', '22:00'].map((from) => ({
      time: { from, until: '23:00', days: '1111111' },
    }));
    // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
    const block = { if: { and: [morning!, noon!, night!] }, then: [{ delay: 1000 }], else: [] };
    stored().set('5', rule({ order: 1, actions: [block] }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    // Tapping the word between the conditions opens the choice of how they are joined.
    await tapOn('AND', 'Or');
    await isDecided();
    const conditions = document.querySelectorAll('[data-kind=if] .task-item');
    // Noon is the third item that this selector finds, not the second, so the index is one higher
    // than in the list above.
    const removeNoon = conditions[2]!.querySelector('.task-item-button')!;
    // The button answers to touches, so both halves of one are sent by hand.
    for (const type of ['touchstart', 'touchend']) removeNoon.dispatchEvent(new Event(type));
    await tapOn('Save');
    await isClosed();
    // The word and the removed condition have changed; the order of the others and the actions of
    // the block have not.
    expect(stored().get('5')?.actions).toEqual([{ ...block, if: { or: [morning, night] } }]);
  });

  it('opens only where the user still waits for it', async () => {
    for (const name of ['First', 'Second']) stored().set(name, rule({ name }));
    // Something to go back from while the first editor is still loading.
    new MViewPage({
      id: 'left',
      view: new (class extends View {
        render(): void {}
      })(),
    });
    openScreen('rule-edit', listed('First'), []);
    // Comes before the modules and the stored rule have arrived, so the user has left the place
    // where the first editor was asked for. It must not appear late, over or instead of the
    // second.
    MPageHandler.back();
    openScreen('rule-edit', listed('Second'), []);
    await settled(() => expect(field('name')?.value).toBe('Second'));
  });

  it('saves its own rule, also when the editor of a scene was opened above it', async () => {
    stored().set('5', rule({ order: 1, actions: [{ delay: 5000 }] }));
    openScreen('rule-edit', listed('5'), []);
    await settled(() => expect(field('name')?.value).toBe('Evening'));
    // Both editors are open at once here. Each has its own store, and closing the upper one must
    // leave the lower one's untouched.
    openScreen('action-edit');
    await settled(() => expect(MPageHandler.has('action-edit')).toBe(true));
    MPageHandler.back();
    // The page may be gone from the handler before its elements are, and a save button of the
    // scene editor would still be found.
    await settled(() => expect(document.querySelector('.scene-editor')).toBeNull());
    await tapOn('Save');
    await isClosed();
    expect(stored().get('5')).toEqual(rule({ order: 1, actions: [{ delay: 5000 }] }));
  });

  it('waits for a key of a remote control, once the gateway knows it', async () => {
    const [television] = SystemData.getDevices(({ name }) => name === 'Television');
    // Makes the television a device that the gateway hasn't been taught yet; the last expectation
    // checks that it has an id again.
    delete television!.info.id;
    SystemData.saveDevice(television!);
    // Filled in only where the test's DOM lacks it; the dialogs may call it.
    Element.prototype.scrollIntoView ??= () => {};
    openScreen('rule-edit', rule(), []);
    // The whole way from an empty rule: add a trigger, choose its kind, then the device.
    await tapOn('You have no trigger yet', 'Devicetrigger', 'TelevisionLiving room', 'Apply to');
    await isDecided();
    await tapOn('Toggle');
    await settled(() => expect(button('Apply to')).toBeDefined());
    // The entry began with the key "Toggle". Its link opens the dialog, where the same word is
    // tapped before the other key.
    await tapOn('Toggle', 'Mute', 'Apply to');
    await isDecided();
    await tapOn('Save');
    const event = { sys: 'vantrel', data: { type: 'IR', data: '26005C00329514' } };
    await isClosed();
    // A map keeps the order of insertion, so the last record is the new rule.
    expect([...stored().values()].at(-1)?.trigger).toEqual([{ event }]);
    expect(SystemData.getDevice(television!.index)?.info.id).toBeTruthy();
  });

  it('tests the state of a handle for whose telegram an older rule has listened, once that is changed', async () => {
    const [handle] = SystemData.getDevices(({ name }) => name === 'Balcony handle');
    // The old form names the device by its address and waits for one telegram. It is still read,
    // and shown as "Opened".
    const event = { sys: 'vantrel', data: { type: 'IW', data: `${handle!.info.address}windowState=open` } } as const;
    stored().set('5', rule({ order: 1, trigger: [{ event }] }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    await tapOn('Opened');
    await settled(() => expect(button('Apply to')).toBeDefined());
    await tapOn('Opened', 'Tilted', 'Apply to');
    await isDecided();
    await tapOn('Save');
    await isClosed();
    // The new form names the device by its `sid` and not by its address. Only the change in the
    // dialog brings this about.
    const devices = [{ device: { id: handle!.info.sid } }];
    const state = { devices, data: [{ value: 'windowState', states: ['tilted'] }] };
    expect(stored().get('5')?.trigger).toEqual([{ state }]);
  });

  it('saves no trigger that can never come true', async () => {
    const [contact] = SystemData.getDevices(({ name }) => name === 'Thermostat');
    // The device and its channel can be read, but the empty list of states leaves no value. That
    // is the case which `validateData` reports.
    const state = { devices: [{ device: { id: contact!.info.sid } }], data: [{ value: 'mode', states: [] }] };
    stored().set('5', rule({ order: 1, trigger: [{ state }] }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    await tapOn('Save');
    await settled(() => expect(notice()).toContain('choose what the device triggers'));
  });

  it('shows what another writer has left odd as unknown, and stores it as it was', async () => {
    // Each has a field that a card looks for, with a value of the wrong kind.
    const odd = [{ command: 5 }, { delay: 'soon' }, { command: 'alarm', id: '1', value: {} }];
    // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
    const block = { if: { and: [null, { state: { devices: 'all' } }] }, then: 'x', else: [null, ...odd] };
    const trigger = [{ state: { devices: [{}], data: [{ value: 'state', states: null }] } }, { time: 7, days: 1 }];
    const before = rule({ order: 1, trigger, actions: [...odd, block] } as never);
    // The clone leaves `before` as it is for the comparison at the end, whatever the editor does
    // with the record.
    stored().set('5', structuredClone(before));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    // Two triggers, three odd actions and the block make six; its two conditions and the four
    // entries of `else` make twelve. The text in place of a list in `then` adds none.
    await settled(() => expect(cards()).toHaveLength(12));
    expect(new Set(cards())).toEqual(new Set(['Condition', ' Unknown element']));
    expect(document.body.textContent).not.toMatch(/undefined|NaN/);
    await tapOn('Save');
    await isClosed();
    // Null entries, the text in `then` and wrong types all have to come through a save unchanged:
    // what the editor can't read isn't its to repair.
    expect(stored().get('5')).toEqual(before);
  });

  it('asks which change stays when another phone has made the same one', async () => {
    stored().set('5', rule({ order: 1 }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    await settled(() => expect(field('name')?.value).toBe('Evening'));
    // The other phone renames the rule after the editor has read it.
    stored().get('5')!.name = 'Theirs';
    field('name')!.value = 'Mine';
    // Setting the value fires nothing by itself; the event is what takes the name to the store.
    field('name')!.dispatchEvent(new Event('input'));
    await tapOn('Save');
    await settled(() => expect(document.querySelector('.dialog')?.textContent).toContain('as well: Name'));
    // While the question is open, nothing has been written yet.
    expect(stored().get('5')!.name).toBe('Theirs');
    await tapOn('Mine');
    await isClosed();
    expect(stored().get('5')!.name).toBe('Mine');
  });

  it('adds a message of the account to one of the gateway', async () => {
    runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
    stored().set('5', rule({ order: 1, actions: [{ action: '7', type: 'mail' }] }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    await tapOn('Select message', 'Somebody rings');
    await isDecided();
    await tapOn('Save');
    await isClosed();
    // The gateway's own message keeps its id and type, and the one of the account goes into a
    // field beside them: one entry carries both.
    expect(stored().get('5')?.actions).toEqual([{ action: '7', type: 'mail', legacycloudaction: '0100' }]);
  });

  // The same cloud trigger twice; what differs is whether the rule was on when it was opened,
  // which decides whether it may be switched off.
  it.each([
    ['on', 1, 'cannot be deactivated'],
    ['off', 0, ''],
  ])('leaves a rule that the cloud starts switched %s', async (_word, active, told) => {
    runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
    SystemData.getGateways()[0]!.info._token = 'token';
    const data = { connection: '1', id: 'x', state: 'rain' };
    const trigger = [{ state: { sys: 'netatmo', data, comp: { operator: '=', value: 1 } } }];
    stored().set('5', rule({ order: 1, cloudId: 'c7', trigger, active }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    // Until the row is there `expect.fail` throws, which makes `settled` try again.
    const row = await settled(() => document.querySelector('.switch.row-box') ?? expect.fail());
    // One that was off may be switched on, and off again.
    for (const _tap of active ? [1] : [1, 2]) press(row);
    // Switched on, one tap is refused and explained. Switched off, two taps lead back to off. The
    // empty text of that row fits any notice, so there only the switch is really tested.
    expect([row.ariaChecked, notice()]).toEqual([String(!!active), expect.stringContaining(told)]);
    await tapOn('Save');
    await isClosed();
    expect(stored().get('5')?.active).toBe(active);
  });

  it('saves what another phone has deleted only when the user wants it, and never into another rule', async () => {
    stored().set('5', rule({ order: 1, actions: [{ delay: 5000 }] }));
    openScreen('rule-edit', listed('5'), [listed('5')]);
    await settled(() => expect(field('name')?.value).toBe('Evening'));
    const guests = rule({ name: 'Guests', actions: [{ delay: 1 }], trigger: [{ time: '12:00', days: '1111111' }] });
    // The id of the deleted rule now belongs to a different one, so finding a record under it
    // isn't enough to write there.
    stored().set('5', structuredClone(guests));
    field('name')!.value = 'Dinner';
    field('name')!.dispatchEvent(new Event('input'));
    // The question is answered with yes, which has the rule stored anew.
    await tapOn('Save', 'Yes');
    await isClosed();
    expect([...stored().values()].at(-1)?.name).toBe('Dinner');
    // The other rule keeps its name, actions and trigger: neither a merge nor an overwrite may
    // touch it.
    expect(stored().get('5')).toEqual(guests);
  });
});
