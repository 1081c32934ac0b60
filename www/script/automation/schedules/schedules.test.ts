/*
 * Tries the rules for lengthening and warming periods on plain data, then the heating schedule
 * screens in a simulated home. The screen tests put records straight into the gateway's `rle` map,
 * open a screen and tap through it, and then read the map again, so they judge what was stored and
 * not only what is shown. Writing to that map while an editor is open plays the part of a second
 * phone. Screens load and close in their own time, so their steps wait with `settled` before they
 * go on. Some tests leave out the screen and call `ScheduleKeeper` or the device choices directly.
 */
import { describe, expect, it, vi } from 'vitest';
import { cutNetwork, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { Undecided } from '../../services/keeping';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { isMeant } from '../model/references';
import { choicesFor, chooseHeaters, heatersFor } from './devices';
import '.';
import { moveEnd, type Period, setTemperature } from './periods';
import { type HeatingSchedule, type ListedSchedule, newSchedule, ScheduleKeeper } from './record';

const dayOf = (...starts: string[]): Period[] =>
  starts.map((start) => ({ start, command: 'temperature', value: '20.00' }));

describe('a period', () => {
  // Period 1 runs from 04:00 to 08:00. 612 minutes is rounded to 610, which is 10:10; 0 is held at
  // 04:00 plus 45 minutes, and 1440 at 15:00 less 45 minutes. Period 3 may reach 23:15, as the one
  // after it ends at midnight. Period 4 has none after it, so nothing changes.
  it.each([
    ['as far as the finger', 1, 612, ['00:00', '04:00', '10:10', '15:00', '20:00']],
    ['not over its own start', 1, 0, ['00:00', '04:00', '04:45', '15:00', '20:00']],
    ['not over the next one', 1, 1440, ['00:00', '04:00', '14:15', '15:00', '20:00']],
    ['not over midnight', 3, 1440, ['00:00', '04:00', '08:00', '15:00', '23:15']],
    ['never at the end of the day', 4, 600, ['00:00', '04:00', '08:00', '15:00', '20:00']],
  ])('ends %s', (_name, index, minutes, starts) => {
    const periods = dayOf('00:00', '04:00', '08:00', '15:00', '20:00');
    moveEnd(periods, index, minutes);
    expect(periods.map(({ start }) => start)).toEqual(starts);
  });

  // 20.3 doubled is 40.6, which rounds to 41 and halves to 20.5. The other two lie outside the
  // range from 5 to 30 and stop at its ends.
  it.each([
    [20.3, '20.5'],
    [1, '5.0'],
    [31, '30.0'],
  ])('is %d degrees warm as %s', (degrees, value) => {
    const [period] = dayOf('00:00');
    setTemperature(period!, degrees);
    expect(period!.value).toBe(value);
  });
});

describe('heating schedules', () => {
  const road = useHome();
  // Pairs of id and schedule, copied out of the map, so a later save doesn't alter a list that was
  // already read.
  const stored = (): [string, HeatingSchedule][] => [...road.home.gateways.home.records.rle] as never;
  // Writes the whole record under id 7, in place of what was there. A new schedule has neither
  // days nor devices, so both are filled in here unless `fields` says otherwise.
  const store = (fields: Partial<HeatingSchedule> = {}): void => {
    const devices = [{ device: { id: 'gone' } }];
    road.home.gateways.home.records.rle.set('7', { ...newSchedule(), days: '1111111', devices, ...fields });
  };
  // `expect.fail` throws while the button isn't there yet, so a missing button never passes for a
  // found one.
  const control = (label: string): Promise<HTMLElement> =>
    settled(() => document.querySelector<HTMLElement>(`.automation-card [aria-label="${label}"]`) ?? expect.fail());
  const press = async (label: string): Promise<void> => {
    const button = await control(label);
    for (const type of ['touchstart', 'touchend']) button.dispatchEvent(new Event(type));
  };

  const isClosed = (): Promise<void> => settled(() => expect(MPageHandler.has('schedule-edit')).toBe(false));
  // Setting a value from code fires no event, so the input event has to be sent by hand for the
  // form to hear of the change.
  const rename = (name: string): void => {
    field('input_name')!.value = name;
    field('input_name')!.dispatchEvent(new Event('input'));
  };

  it('are said to be unknown by the address of the gateway that keeps them', async () => {
    const [{ info }] = SystemData.getGateways() as [GatewayRecord];
    cutNetwork(road.home, '/api/rules');
    openScreen('heating-schedules');
    await settled(() => expect(notice()).toBe(`${info.ip}: ${MUI.text('errorgettingschedules')}`));
  });

  it('open with a period that has no time, and leave it alone', async () => {
    // The first period lacks everything, and the second has a number where a time belongs. For
    // display they become 00:00 with 20.00 and 04:00 with the stored 21.0.
    const periods = [{}, { start: 5, value: '21.0' }] as never;
    store({ periods });
    openScreen('heating-schedules');
    await press('Edit');
    await settled(() => expect(document.querySelectorAll('.timeline-bar')).toHaveLength(2));
    expect(document.querySelector('.timeline-view')!.innerHTML).not.toMatch(/undefined|NaN/);
    // Choosing a bar scrolls the info into view, and a test DOM may lack that method.
    Element.prototype.scrollIntoView ??= () => {};
    const bar = document.querySelectorAll('.timeline-bar')[1]!;
    for (const type of ['touchstart', 'touchend']) bar.dispatchEvent(new Event(type));
    const handles = [...document.querySelectorAll('.timeline-handle')];
    // The handles stand in the page as temperature, then end. The chosen bar is the last one, so
    // its end reads 24:00; that handle is hidden but labelled all the same.
    expect(handles.map((handle) => handle.getAttribute('aria-valuetext'))).toEqual(['21 °C', '24:00']);
    rename('Winter');
    await tapOn('Save');
    await isClosed();
    // The gaps filled for display must not reach the store: only the name differs from what was
    // there.
    expect(stored()[0]![1]).toMatchObject({ name: 'Winter', periods });
  });

  it('keep what another phone has changed, and devices that this one does not have', async () => {
    store();
    openScreen('heating-schedules');
    await press('Edit');
    await settled(() => expect(field('input_name')).toBeTruthy());
    // The other phone's change comes after the editor has opened, so the editor still holds the
    // old days. Saving its whole copy would bring those back and lose `extra`.
    store({ days: '1000000', extra: 1 } as Partial<HeatingSchedule>);
    rename('Winter');
    await tapOn('Save');
    await isClosed();
    expect(stored()[0]![1]).toMatchObject({ name: 'Winter', days: '1000000', extra: 1 });
    // A second record would mean that the edit was added as a new schedule instead of being saved
    // under its own id.
    expect(stored()).toHaveLength(1);
  });

  it('list a device that was deleted, to be taken out', async () => {
    const gateway = SystemData.getGateways()[0]!;
    const [heater] = heatersFor(gateway);
    const before = [{ device: { id: 'gone' } }];
    const { devices, ticked } = choicesFor(before, [heater!], gateway);
    expect(devices.map(({ name }) => name)).toEqual([heater!.name, 'Unknown device']);
    // The deleted device comes after the known heater and is the only one ticked, since `before`
    // refers to nothing else.
    expect(ticked).toEqual([devices[1]!.index]);
    const [unknown, chosen] = chooseHeaters(before, devices, gateway);
    expect(unknown).toEqual(before[0]);
    expect(isMeant(chosen!, heater!, { indexOf: () => gateway.index } as never)).toBe(true);
    // Leaving the unknown device out of the chosen ones is what removes its reference; the
    // heater's reference comes through unchanged.
    expect(chooseHeaters([unknown!, chosen!], [heater!], gateway)).toEqual([chosen]);
  });

  it('ask which times shall stay where those of two phones would cross', async () => {
    // One phone moves the second start from 08:00 to 14:00, the other the third from 15:00 to
    // 13:00. Each is in order alone, but together they would give 14:00 before 13:00, which
    // `isInOrder` refuses.
    const [opened, mine, theirs] = [
      ['00:00', '08:00', '15:00'],
      ['00:00', '14:00', '15:00'],
      ['00:00', '08:00', '13:00'],
    ].map((starts) => ({ ...newSchedule(), periods: dayOf(...starts) }));
    store(theirs);
    const _gw = SystemData.getGateways()[0]!;
    const keeper = new ScheduleKeeper(_gw, { ...opened!, _id: '7', _gw } as ListedSchedule);
    await expect(keeper.save(mine!)).rejects.toThrow(Undecided);
    // The answer "mine" settles it for the periods as a whole, so the other phone's 13:00 goes
    // too.
    await keeper.save(mine!, 'mine');
    expect(stored()[0]![1].periods).toEqual(mine!.periods);
  });

  it('are stored once, also when the answer to the first attempt got lost', async () => {
    const reconnect = cutNetwork(road.home, '/data/rle');
    const keeper = new ScheduleKeeper(SystemData.getGateways()[0]!);
    await expect(keeper.save({ ...newSchedule(), name: 'Day' })).rejects.toBeTruthy();
    reconnect();
    // The same keeper has to be used again, as it is the one that made the first attempt. Had both
    // attempts left a record, the names would be Day and Night.
    await keeper.save({ ...newSchedule(), name: 'Night' });
    expect(stored().map(([, { name }]) => name)).toEqual(['Night']);
  });

  it('open although another writer has left fields out or stored nonsense in them', async () => {
    // There are no days or devices, the start is a number and the periods are a word, yet the
    // editor has to come up with the name.
    road.home.gateways.home.records.rle.set('7', { type: 'heatingschedule', name: 'Day', start: 5, periods: 'none' });
    openScreen('heating-schedules');
    await press('Edit');
    await settled(() => expect(field('input_name')?.value).toBe('Day'));
  });

  it('are copied under a free name, and one that was deleted asks for nothing', async () => {
    store({ name: 'Day' });
    road.home.gateways.home.records.rle.set('8', { ...newSchedule(), name: 'Day (1)' });
    openScreen('heating-schedules');
    await press('copy');
    // "Day (1)" is already taken by record 8, so the copy has to count on to 2.
    await settled(() => expect(stored().map(([, { name }]) => name)).toContain('Day (2)'));
    await press('Edit');
    await settled(() => expect(field('input_name')).toBeTruthy());
    rename('Changed');
    await tapOn('Delete', 'Yes');
    await isClosed();
    // Three records less the deleted one. The changed name was never saved, and the page still
    // closes without a question about it.
    expect(stored()).toHaveLength(2);
  });

  it('tell all that is missing, and name the gateways that do not answer', async () => {
    const { gateways } = road.home;
    openScreen('heating-schedules');
    await tapOn('Add');
    await settled(() => expect(field('input_name')).toBeTruthy());
    await tapOn('Save');
    // A new schedule already has a name but neither days nor devices, so one message has to tell
    // of both.
    await settled(() => expect(notice()).toMatch(/day.*device/));
    MPageHandler.back();
    await tapOn('Yes');
    await isClosed();
    // From here on the gateway fails each request. The list is left and opened again so that it
    // has to load anew.
    vi.spyOn(gateways.home, 'answer').mockRejectedValue(new Error('gone'));
    MPageHandler.back();
    await settled(() => expect(MPageHandler.has('heating-schedules')).toBe(false));
    openScreen('heating-schedules');
    await settled(() => expect(notice()).toContain(gateways.home.ip));
    // The page before may still be on its way out.
    const list = (): string | null => [...document.querySelectorAll('.automation-list')].at(-1)!.textContent;
    await settled(() => expect(list()).toContain('could not be loaded'));
  });
});
