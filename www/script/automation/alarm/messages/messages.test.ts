/*
 * Runs the message store of the account service and that of a gateway against a simulated home. A
 * test gets a store for the first gateway, drives it through `list`, `read`, `save` and `remove`,
 * and then looks at a new list or straight into the simulator's records. Faults are set up in the
 * simulator just before the call that has to cope with them. The last two tests leave the stores'
 * results aside and check the editors: whether a page may be left, and which recipients pass.
 */
import { expect, it, vi } from 'vitest';
import { field, loseAnswer, settled, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import { runStorage } from '../../../core/storage';
import { openOnce } from '../../../ui/viewpage';
import { cloudMessages } from './cloud';
import { MGatewayNotificationEditView, MMailEditView, problemOf } from './editor';
import { gatewayMessages } from './gateway';
import { type Message, newMessage } from './messages';

const simulated = useHome();
/**
 * Text that is put unescaped into a URL-encoded request would lose its `&` and `+`. A message that
 * comes back unchanged therefore also shows that it was escaped on the way.
 */
const message = (fields: Partial<Message> = {}): Message => ({
  ...newMessage('EMAIL'),
  name: 'Alarm',
  recipient: 'a@b.de',
  message: 'Somebody & his dog + a friend',
  ...fields,
});

it('the account service keeps messages under ids of their own, also when another phone was quicker', async () => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  // Two stores for the same gateway, made apart, stand for two phones. `mine` lists before
  // `others` saves, so what it has seen ends at 0100 and 0101 looks free to it. Its own message
  // has to end up under 0102 without replacing the other one.
  const [mine, others] = [SystemData.getGateways()[0]!, SystemData.getGateways()[0]!].map(cloudMessages);
  await mine!.list();
  await others!.save(message({ name: 'Other' }));
  await mine!.save(message());
  const list = await mine!.list();
  expect(list.map(({ id, name }) => [id, name])).toEqual([
    ['0100', 'Somebody rings'],
    ['0101', 'Other'],
    ['0102', 'Alarm'],
  ]);
  const stored = await mine!.read(list[2]!);
  expect(stored).toMatchObject(message({ id: '0102', rest: expect.anything() }));
  // `stored` has its id, so this save changes 0102 in place, through the keeper that `read` has
  // set up for that id.
  await mine!.save({ ...stored, message: 'Changed' });
  expect(await mine!.read(list[2]!)).toMatchObject({ id: '0102', message: 'Changed' });
});

it('counts as deleted only once the account service has it no longer', async () => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  const store = cloudMessages(SystemData.getGateways()[0]!);
  const [listed] = await store.list();
  const stored = await store.read(listed!);
  // Bound before the spy replaces the method: the mock passes on whatever it does not refuse, and
  // would call itself if it looked `http` up later.
  const http = simulated.home.http.bind(simulated.home);
  // The refusal comes with status 200, so only the body and what is still stored can show that
  // nothing was deleted.
  const refusal = { status: 200, headers: {}, body: new TextEncoder().encode('{XC_ERR}') };
  const refusing = vi
    .spyOn(simulated.home, 'http')
    .mockImplementation(async (request) => (request.url.includes('deleteMessage') ? refusal : http(request)));
  await expect(store.remove(stored)).rejects.toThrow('not deleted');
  refusing.mockRestore();
  // The same message can be removed after a failed attempt, without being read again.
  await store.remove(stored);
  expect(await store.list()).toEqual([]);
});

it.each([
  ['the account service', cloudMessages, 'setMessage', 'deleteMessage'],
  ['a gateway', gatewayMessages, 'notification', '/data/act'],
] as const)('at %s, is saved and deleted also when the answer gets lost', async (_where, open, saving, deleting) => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  const store = open(SystemData.getGateways()[0]!);
  const before = await store.list();
  // The request is carried out and only its answer goes missing, so `save` has to find out by
  // itself that the message is there.
  loseAnswer(simulated.home, saving);
  await store.save(message());
  const listed = (await store.list()).at(-1)!;
  expect(listed.name).toBe('Alarm');
  loseAnswer(simulated.home, deleting);
  await store.remove(await store.read(listed));
  // Equality with the first list also rules out a second copy: had `save` stored the message
  // twice, one would be left after the removal.
  expect(await store.list()).toEqual(before);
});

it('the account service keeps one also while the gateway is off', async () => {
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
  simulated.home.gateways.home.isSilent = true;
  const store = cloudMessages(SystemData.getGateways()[0]!);
  await store.save(message());
  expect((await store.list()).at(-1)?.id).toBe('0101');
});

it('a gateway keeps them among its other actions, with what it knows besides', async () => {
  const { act } = simulated.home.gateways.home.records;
  // Actions without a notification take up 1, 2 and 4. The new message gets 3, and `list` has to
  // pass over the others, which is why it comes first below.
  for (const id of ['1', '2', '4']) act.set(id, []);
  const store = gatewayMessages(SystemData.getGateways()[0]!);
  await store.save(message());
  const [listed] = await store.list();
  expect(listed).toEqual({ id: '3', name: 'Alarm', kind: 'EMAIL' });
  // Put into the record behind the store's back. `read` has to carry it along in `rest`, and the
  // next save has to write it back although only the recipient changed.
  Object.assign(act.get('3')!, { later: 1 });
  await store.save({ ...(await store.read(listed!)), recipient: 'c@d.de' });
  expect(act.get('3')).toMatchObject({ later: 1, notification: { desc: 'Alarm', email: 'c@d.de' } });
  // The id is the key of the record and must not be written into it as well.
  expect(act.get('3')).not.toHaveProperty('id');
});

it('a gateway keeps a new one under the smallest number that is free and that no rule names', async () => {
  const { act, rle } = simulated.home.gateways.home.records;
  for (const id of ['1', '2', '4']) act.set(id, []);
  // No action 5 exists, but this rule names it. A message stored there would be sent by a rule
  // that was never meant for it.
  rle.set('7', { type: 'rule', actions: [{ action: 5, type: 'mail' }] });
  const store = gatewayMessages(SystemData.getGateways()[0]!);
  const save = async (): Promise<string | undefined> => {
    await store.save(message());
    return (await store.list()).at(-1)?.id;
  };
  expect(await save()).toBe('3');
  await store.remove(await store.read({ id: '3' }));
  // The elements are evaluated in order. The first save takes 3, which has just become free; the
  // second passes 4, which is taken, and 5, which the rule names, and gets 6.
  expect([await save(), await save()]).toEqual(['3', '6']);
  // Now 1 to 4 and 6 to 254 are taken and 5 is still named by the rule, so the save has to reject
  // rather than overwrite something.
  for (let id = 7; id <= 254; id++) act.set(String(id), []);
  await expect(save()).rejects.toThrow('no free number');
});

it.each([
  ['the account service', cloudMessages, MMailEditView, true],
  ['a gateway', gatewayMessages, MGatewayNotificationEditView, false],
] as const)('a name that was typed and erased again in a new one for %s', async (_where, open, editorOf, asks) => {
  const view = editorOf(newMessage('EMAIL'), open(SystemData.getGateways()[0]!), async () => {});
  openOnce({ id: 'edit-message', icon: '', title: '', view });
  await settled(() => expect(field('message-name')).not.toBeNull());
  // Two input events, and the field ends as empty as it began. The editor for the account service
  // still holds the page back, while the one for a gateway lets it go.
  for (const value of ['a', '']) {
    field('message-name')!.value = value;
    field('message-name')!.dispatchEvent(new Event('input', { bubbles: true }));
  }
  expect(view.canDestroy()).toBe(!asks);
});

it.each<[string, Partial<Message>, boolean]>([
  ['a@b.de', {}, true],
  ['a@b.d', { recipient: 'a@b.d' }, false],
  ['a b@c.de', { recipient: 'a b@c.de' }, false],
  ['no phone', { kind: 'PUSH', recipient: '' }, false],
  ['a phone', { kind: 'PUSH', recipient: 'arn:1' }, true],
  ['an address of 200 characters', { recipient: `${'a'.repeat(195)}@b.de` }, true],
  ['one of 201', { recipient: `${'a'.repeat(196)}@b.de` }, false],
])('takes %s for a recipient or not', (_case, fields, isValid) => {
  expect(!problemOf(message(fields), 'recipient')).toBe(isValid);
});
