/*
 * Draws the row of a weather station and tells its states afterwards, so the values read back have
 * come through the row's updates.
 */
import { expect, it } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { loadTexts } from '../../texts';
import { MDeviceListItemViewFactory } from '../rows/factory';
import '../index';

it('a weather station shows what it measures, of the sensors that it has', async () => {
  await loadTexts('en');
  const info = { sys: 'uxa', type: 'CM', data: 'sensor', deviceType: '01', sensors: ['wind_state', 'rain_state'] };
  const station = SystemData.addDevice({ name: 'Roof', info }) as DeviceRecord;
  const row = document.createElement('div');
  MDeviceListItemViewFactory.getView(station)!.render(row);
  // `light_state` is told as well, but `sensors` doesn't name it, so it must not appear among the
  // values.
  CommandHandler.setStates(station, { wind_state: 4.5, rain_state: true, light_state: 300 });
  const values = [...row.querySelectorAll('.device-row-value')].map((value) => value.textContent?.trim());
  expect(values).toEqual(['4.5 m/s', 'Rain: yes']);
});
