import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Done, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import type { DeviceCommand, DeviceRecord } from '../../script/core/records';
import { SystemData } from '../systemdata';
import { CommandHandler, mayRepeat } from '.';

let device: DeviceRecord;
let sent: { value: string; answer: Done }[];
let told: string[];

beforeEach(() => {
  vi.useFakeTimers();
  SystemData.reset();
  const info = { sys: 'uxa', type: 'HU', data: 'blind', address: '1', gateway: 1 };
  device = SystemData.addDevice({ name: 'Blind', info }) as DeviceRecord;
  sent = [];
  told = [];
  CommandHandler.gatewayOf = () =>
    ({
      executeCommandCravlon: (_info: unknown, { value }: DeviceCommand, answer: Done) =>
        void sent.push({ value, answer }),
    }) as never;
});
afterEach(() => vi.useRealTimers());

const give = (value: string, then?: () => void): void =>
  CommandHandler.execute(device.index, { value }, false, (error) => {
    told.push(`${value} ${error ? 'failed' : 'done'}`);
    then?.();
  });
const values = (): string[] => sent.map(({ value }) => value);

describe('the commands of one device', () => {
  it('go out one after another, each followed by what it entails', () => {
    give('on', () => give('dimTo'));
    give('off');
    expect(values()).toEqual(['on']);
    sent[0]!.answer(gatewayError('000001', 'refused'));
    expect(values()).toEqual(['on', 'dimTo']);
    sent[1]!.answer(null);
    sent[2]!.answer(null);
    expect(values()).toEqual(['on', 'dimTo', 'off']);
    expect(told).toEqual(['on failed', 'dimTo done', 'off done']);
  });

  it('fail together when nobody is at the other end, and the next one is tried', () => {
    for (const value of ['moveUp', 'moveDown', 'stepDown']) give(value);
    sent[0]!.answer(gatewayError(NO_ANSWER, 'timeout'));
    expect(told).toEqual(['moveUp failed', 'moveDown failed', 'stepDown failed']);
    give('moveUp');
    expect(values()).toEqual(['moveUp', 'moveUp']);
  });

  it('make way for "stop", which waits for nothing but a short head start', () => {
    give('moveUp');
    give('moveDown');
    give('stop');
    expect([values(), told]).toEqual([['moveUp'], ['moveDown done']]);
    vi.advanceTimersByTime(500);
    expect(values()).toEqual(['moveUp', 'stop']);
    give('moveDown');
    sent[1]!.answer(null);
    expect(values()).toEqual(['moveUp', 'stop']);
    sent[0]!.answer(null);
    expect(values()).toEqual(['moveUp', 'stop', 'moveDown']);
  });

  it('are stopped by whatever their system calls it', () => {
    const dpts = { 38: { type: 'SwitchMultilevel' } };
    const fields = { type: 'ZWAVE2', genericType: 17, specificType: 6, address: '5', instance: '0', dpts };
    device.info = { ...device.info, ...fields };
    for (const value of ['up@5.0.38', 'down@5.0.38', 'off@5.0.38']) give(value);
    vi.advanceTimersByTime(500);
    expect(values()).toEqual(['up@5.0.38', 'off@5.0.38']);
  });

  it('are not held up for ever by one whose answer never comes', () => {
    give('moveUp');
    vi.advanceTimersByTime(60_000);
    expect(told).toEqual(['moveUp failed']);
    give('moveDown');
    expect(values()).toEqual(['moveUp', 'moveDown']);
  });
});

it.each([
  ['moveUp', NO_ANSWER, 'timeout', true],
  ['StepUp', NO_ANSWER, 'timeout', false],
  ['lightToggle', NO_ANSWER, 'timeout', false],
  ['StepUp', NO_ANSWER, 'connect ECONNREFUSED 10.0.0.1:80', true],
  ['StepUp', NO_ANSWER, 'no connection', true],
  ['StepUp', '000001', 'refused by the device', false],
])('repeats %s after "%s %s": %s', (value, code, message, expected) => {
  expect(mayRepeat(device.info, { value }, gatewayError(code, message))).toBe(expected);
});

it('takes states from a read that succeeded, and only for devices that an entry names', () => {
  const nameless = SystemData.addDevice({ name: 'Speaker', info: { sys: 'uxa', gateway: 1 } }) as DeviceRecord;
  CommandHandler.storeStates(1, [
    { state: { level: 1 } },
    null as never,
    { type: 'HU', adr: '1', state: { level: 2 } },
  ]);
  const level = (index: number) => CommandHandler.getCurrentState(`${index}:level`);
  expect([level(nameless.index), level(device.index)]).toEqual(['?', 2]);

  const failed = vi.fn();
  CommandHandler.drivers.set('sonos', {
    execute: () => {},
    getStates: (_device, done) => done(gatewayError('010002', 'off'), { code: '010002' }),
  });
  const player = SystemData.addDevice({ name: 'Player', info: { sys: 'sonos', mod: 'sonos' } }) as DeviceRecord;
  CommandHandler.getStatesForDevice(player, failed);
  expect(failed).toHaveBeenCalledWith(expect.objectContaining({ code: '010002' }), undefined);
  expect(CommandHandler.getCurrentState(`${player.index}:code`)).toBe('?');
});
