/** What the kit makes of a few fields: rows and detail screens of device families. */
import { CommandHandler } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, StateMap } from '../core/records';
import '../devices';
import { ButtonScreen, PositionScreen, UP_STOP_DOWN, ValuesScreen } from '../devices/kit/details';
import { ControlRow, type ModeLine, plainLook } from '../devices/kit/rows';
import { MDeviceListItemViewFactory } from '../devices/rows/factory';
import type { Example } from './example';

const rows: [name: string, data: string, states: StateMap][] = [
  ['Floor lamp', 'switch', { switchState: 'on' }],
  ['Ceiling light', 'dimmer', { dimmerState: 40 }],
  ['Awning', 'shutter', {}],
  ['Towel heater', 'heater', {}],
  ['Garden door', 'door', { doorState: 'open' }],
  ['Hall', 'motion', {}],
  ['Door bell', 'bell', {}],
  ['Wall button', 'button', {}],
];

class Thermostat extends ControlRow {
  protected readonly look = plainLook('heater', 'heater');
  protected override readonly values = [['temp', '°C']] as const;
  protected override _renderRightItem(container: HTMLElement): void {
    const modes = ['auto', 'manu', 'boost'];
    const lines = modes.map((mode): ModeLine => [mode, `icons/heater/${mode}.png`, `icons/heater/${mode}_on.png`]);
    this.addModes(container, 'mode', lines);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const level = { state: 'state', range: [5, 30], step: 0.5, unit: '°C' } as const;
    this.addLevel(container, level, (temperature) => this.send('tempTo', temperature));
  }
}
class Blind extends PositionScreen {
  protected override readonly tilt = 'lamella';
  protected override readonly steps = [
    ['btn_stepup', 'stepUp'],
    ['btn_stepdown', 'stepDown'],
  ] as const;
}
class Shutter extends ButtonScreen {
  protected readonly commands = UP_STOP_DOWN;
}
class Air extends ValuesScreen {
  protected readonly measures = [
    ['temp', 'temp', '°C'],
    ['hum', 'humidity', '%'],
  ] as const;
}

function device(name: string, info: Partial<DeviceInfo>, states: StateMap = {}): DeviceRecord {
  const address = `K${SystemData.getDevices().length}`;
  const record = { name, room: 1, info: { sys: 'uxa', address, ...info } } as DeviceRecord;
  SystemData.addDevice(record);
  CommandHandler.setStates(record, states);
  return record;
}

export const kit: Example[] = [
  [
    'family rows',
    (container) => {
      SystemData.enterDemo({});
      for (const [name, data, states] of rows) {
        MDeviceListItemViewFactory.getView(device(name, { type: 'IT', data }, states))?.render(container);
      }
      new Thermostat(device('Bathroom', {}, { temp: 20.5, state: 22, mode: 'auto' })).render(container);
    },
  ],
  ['button screen', (container) => new Shutter(device('Shutter', { data: 'shutter' })).render(container)],
  [
    'position screen',
    (container) => new Blind(device('Blind', { _target: 'blind' }, { position: 60, lamella: 30 })).render(container),
  ],
  ['values screen', (container) => new Air(device('Air', {}, { temp: 21.5 })).render(container)],
];
