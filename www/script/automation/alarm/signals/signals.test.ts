/*
 * Checks how the alarm's sounds are stored, and what the two screens for signals and front doors
 * write into a rule. The first part writes a signal for each kind of sounder and reads it back
 * without a screen. The second opens a real screen on rule 9999 of a simulated gateway, taps
 * through its selects and compares the rule that the gateway then holds. Tests play another phone
 * by changing that rule directly while the screen is open, so the order of opening, changing and
 * saving matters.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { gatewayIndex } from '../../../../../simulator/config';
import { loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import { type AlarmRule, MKxAlarmHandler2 } from '../../../services/alarm';
import { GatewayIds } from '../../../services/gateway-ids';
import { MPageHandler } from '../../../ui/pages';
import { openOnce } from '../../../ui/viewpage';
import { openHome } from '../../rules/home';
import { MAlarmConfirmationView } from './confirmation';
import { MAlarmFrontDoorView } from './front-door';
import { readSignal, writeSignal } from './signal';

const simulated = useHome();
/**
 * This is the simulated gateway's own map, so a write here is seen by the next read of a screen,
 * and what a screen saves shows up here.
 */
const rules = () => simulated.home.gateways.home.records.rle as unknown as Map<string, AlarmRule>;
const named = (name: string): DeviceRecord => SystemData.getDevices((device) => device.name === name)[0]!;
/**
 * Fields of the given info override the defaults, and the record is then looked up by its name.
 * Tests therefore work with the device as SystemData lists it.
 */
const add = (info: Partial<DeviceInfo>): DeviceRecord => {
  SystemData.addDevice({ name: 'Sounder', info: { sys: 'uxa', address: 'X1', sid: '12', ...info } });
  return named('Sounder');
};

describe('a signal', () => {
  // The siren's command carries no volume, so reading gives 0, and the chosen value must be 0 too
  // for the round trip to match. The stored text "triggerAlarm12,0,3,0" loses its first 12
  // characters, and "12,0,3,0" then yields sound 12 and 3 seconds.
  const sound = { sound: '12', seconds: 3, volume: 0 };
  const file = 'file://file/public/a.mp3';
  it.each<[string, Partial<DeviceInfo>, typeof sound, object]>([
    [
      'siren',
      { sys: 'hm', type: 'HM', data: 'ip_siren', address: 'HmIP.1', gateway: 1 },
      sound,
      { command: '/cmd?XC_FNC=sendSC&type=HM&address=HmIP.1&data=triggerAlarm12,0,3,0' },
    ],
    [
      'speaker behind another gateway',
      { type: 'speaker', mod: 'sonos', id: 's1', gateway: 2 },
      { sound: 'a.mp3', seconds: 1, volume: 40 },
      { id: 's1', command: 'alarm', value: { file, volume: 40, time: 1 }, gateway: '7' },
    ],
    [
      'horn',
      { type: 'ENOCEAN', data: 'eltako_tf_alarm', gateway: 1 },
      { sound: 'activate', seconds: 0, volume: 0 },
      { command: '/cmd', value: { XC_FNC: 'SendGenericCmd', data: { cmd: 'activate' }, id: '12' } },
    ],
  ])('of a %s is read as it was written', (_kind, info, chosen, stored) => {
    const other = { sys: 'uxa', hwv: 'C1', ip: '10.0.0.2', mac: 'FF' };
    SystemData.save({ gateways: [...SystemData.getGateways(), { index: 2, name: 'Other', info: other }] });
    // The alarm belongs to the first gateway, which knows the second one, with mac FF, by the id
    // 7. That is why the speaker behind gateway 2 is stored with gateway "7", while the siren and
    // the horn are stored without one.
    const ids = new GatewayIds(SystemData.getGateways()[0]!, [{ id: '7', mac: 'FF' }]);
    const device = add(info);
    const entry = writeSignal({ device, ...chosen }, ids);
    expect(entry).toEqual(stored);
    // The speaker's file is stored with its path, yet read back as the bare name "a.mp3", because
    // reading keeps what follows the last slash.
    expect(readSignal(entry, ids)).toEqual({ device, ...chosen });
  });
});

describe('what is saved', () => {
  const reference = (name: string) => ({ device: { id: String(named(name).info.sid) } });
  const trigger = (name: string, fields: object = {}) => ({
    state: { devices: [reference(name)], data: [] },
    ...fields,
  });
  // Picks an option as a user would: waits until the field is drawn, opens its select with Enter,
  // taps the choices, and waits until the dialog is gone. Without the last wait the next step
  // could meet a dialog that is still open.
  const choose = async (field: string, ...choice: string[]): Promise<void> => {
    await settled(() => expect(document.querySelector(`input[name=${field}]`)).not.toBeNull());
    const box = document.querySelector(`input[name=${field}]`)!.closest('.select')!;
    box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    await tapOn(...choice);
    await settled(() => expect(document.querySelector('.dialog')).toBeNull());
  };
  // A saved screen closes itself, so just the page below it is left. Waiting for this also makes
  // sure that saving is over before the rule is compared.
  const closed = () => settled(() => expect(MPageHandler.list()).toEqual(['below']));
  const openRule = async (View: typeof MAlarmFrontDoorView | typeof MAlarmConfirmationView): Promise<void> => {
    const home = await openHome({ mac: simulated.home.gateways.home.about.mac });
    openOnce({ id: 'screen', icon: '', title: '', view: new View(home!, 9999, 'activation') });
  };
  // Each test gets a fresh rule, so that nothing one test saved reaches the next.
  beforeEach(() => void rules().set('9999', MKxAlarmHandler2.alarmSkeleton('Alarm')));

  it('is the signal alone: what other phones changed meanwhile stays, and so does what follows the signal', async () => {
    const lamp = { command: 'on', id: 'x' };
    // The lamp stands after the place of the signal and must still be there, in the same position,
    // after saving.
    rules().get('9999')!.onactivation!.push(lamp);
    await openRule(MAlarmConfirmationView);
    await choose('device-select', 'Siren');
    // This happens after the screen has read the rule and before it saves. A screen that wrote
    // back its old copy would undo both fields.
    Object.assign(rules().get('9999')!, { active: '1', trigger: [trigger('Kitchen window')] });
    await tapOn('save');
    await closed();
    const { onactivation, ...rule } = rules().get('9999')!;
    // The signal goes between the delay and the lamp: the leading entry stays first, and what
    // followed is pushed back by one.
    expect(onactivation).toEqual([{ delay: 0 }, { command: expect.stringContaining('triggerAlarm12,0,3,0') }, lamp]);
    expect(rule).toMatchObject({ active: '1', trigger: [trigger('Kitchen window')] });
  });

  it('is text where the user has chosen a number, and stored also when the answer gets lost', async () => {
    add({ type: 'speaker', mod: 'sonos', id: 's1', gateway: gatewayIndex('home') });
    await openRule(MAlarmConfirmationView);
    await choose('device-select', 'Sounder');
    await choose('volume-select', '55');
    // The gateway stores the rule, but the answer to the request with this file name is lost. The
    // screen must still find out that the rule was saved, and close.
    loseAnswer(simulated.home, 'activation1.mp3');
    await tapOn('save');
    await closed();
    // Volume and time are strings here, unlike the numbers in the round trip above, as they come
    // from the selects.
    expect(rules().get('9999')!.onactivation![1]).toMatchObject({
      value: { file: 'file://file/public/activation1.mp3', volume: '55', time: '1' },
    });
  });

  it('is one front door, and none that was only looked at', async () => {
    // The front door starts with a delay and with commands of its own in its state. Both must be
    // gone once another door is chosen, so the expected entry is the bare trigger.
    const sounding = { state: { ...trigger('Front door').state, ontrigger: [{ command: 'x' }] } };
    rules().get('9999')!.trigger = [{ ...sounding, delay: '30' }, trigger('Kitchen window'), trigger('Smoke detector')];
    await openRule(MAlarmFrontDoorView);
    await choose('device-select', 'Smoke detector (Kitchen)');
    await choose('delay-select', '45');
    // The smoke detector was chosen first and the delay set while it was shown. The 45 seconds
    // must go to the window, the last choice, and leave no trace on the detector.
    await choose('device-select', 'Kitchen window (Kitchen)');
    await tapOn('save');
    await closed();
    expect(rules().get('9999')!.trigger).toEqual([
      trigger('Front door'),
      trigger('Kitchen window', { delay: '45' }),
      trigger('Smoke detector'),
    ]);
  });

  it('is told when the chosen door has left the alarm meanwhile', async () => {
    rules().get('9999')!.trigger = [trigger('Front door', { delay: '30' })];
    await openRule(MAlarmFrontDoorView);
    await choose('delay-select', '45');
    // The door vanishes after the screen was drawn with it, so the change fails on the rule that
    // is read anew for saving.
    rules().get('9999')!.trigger = [trigger('Kitchen window')];
    await tapOn('save');
    await settled(() => expect(notice()).toContain('An error occurred'));
    // The failed change must not have written anything: the other phone's trigger stands alone,
    // without a delay.
    expect(rules().get('9999')!.trigger).toEqual([trigger('Kitchen window')]);
  });
});
