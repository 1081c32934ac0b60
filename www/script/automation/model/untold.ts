/** Clouds don't tell the values of all commands. These take what the device's own screen sends. */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';

interface Values {
  extMeta?: string;
  options?: string[];
  unit?: string;
}
type Read = (state: string) => unknown;

/** A thermostat takes degrees as it shows them. */
const degrees = (read: Read): Values =>
  read('temperature_scale') === 'F' ? { extMeta: '50-90', unit: '°F' } : { extMeta: '9-32', unit: '°C' };
const effects = (): Values => ({ options: ['colorloop', 'none'] });

const MODULES: Record<string, Record<string, (read: Read) => Values>> = {
  nest: { tempLowTo: degrees, tempHighTo: degrees },
  hue: { effect: effects },
  lightify: { effect: effects },
  gardena: { start_override_timer: () => ({ extMeta: '0-100', unit: 'min' }) },
};

export function untoldValues({ module, id }: DeviceInfo, command: string): Values {
  const [device] = SystemData.findDevices('id', id).filter(({ info }) => info.module === module);
  const read: Read = (state) => device && CommandHandler.getCurrentState(`${device.index}:${state}`);
  return own(own(MODULES, module) ?? {}, command)?.(read) ?? {};
}
