/** What the kit makes of a few fields: rows and detail screens of device families. */
import { CommandHandler } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import { MDemoHandler } from '../core/modes';
import type { DeviceInfo, DeviceRecord, StateMap } from '../core/records';
import '../devices';
import {
  ButtonScreen,
  DialScreen,
  LightScreen,
  MBlindDetailView,
  modeLines,
  PRESETS,
  stepButton,
  UP_STOP_DOWN,
} from '../devices/kit/details';
import { ControlRow, type ModeLine, plainLook } from '../devices/kit/rows';
import { infoRow, numberRow, selectRow, testRow } from '../devices/kit/settings';
import { MDeviceListItemViewFactory } from '../devices/rows/factory';
import { MSimpleSettingsView } from '../devices/settings/simple';
import { text } from '../ui/markup';
import type { Example } from './example';

/**
 * The second field becomes info.data, while the type is 'IT' for all of them. Where the states are
 * empty, the row shows how its family looks without a report.
 */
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

/**
 * The names serve both as values of the state and as input for modeLines(), so the states of the
 * 'dial screen' example have to use the same spelling.
 */
const MODES = ['auto', 'day_heating', 'night_heating'] as const;
const PROGRAMS = ['p0', 'p1', 'p2', 'p3'] as const;

/**
 * A row with a measured value, modes at the right and a level beneath. It reads three states: temp
 * for the value, mode for the lines and state for the level.
 */
class Thermostat extends ControlRow {
  protected readonly look = plainLook('heater', 'heater');
  protected override readonly values = [['temp', '°C']] as const;
  protected override _renderRightItem(container: HTMLElement): void {
    const modes = ['auto', 'manu', 'boost'];
    // A line holds the mode and two pictures, the second with the ending _on: 'auto' gives
    // icons/heater/auto.png and icons/heater/auto_on.png. A new mode needs both files.
    const lines = modes.map((mode): ModeLine => [mode, `icons/heater/${mode}.png`, `icons/heater/${mode}_on.png`]);
    this.addModes(container, 'mode', lines);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    // The base class draws its part first, so the level lands after whatever that has put into the
    // bottom row.
    super._renderBottomRow(container);
    // From 5 to 30 in steps of 0.5 there are 51 values. The state to read is called 'state', but
    // the command sent on a change is tempTo, so the two names must not be merged.
    const level = { state: 'state', range: [5, 30], step: 0.5, unit: '°C' } as const;
    this.addLevel(container, level, (temperature) => this.send('tempTo', temperature));
  }
}
/**
 * Adds a second value for the slats, read from the state lamella, and two step buttons to the
 * usual position screen.
 */
class Blind extends MBlindDetailView {
  protected override readonly tilt = 'lamella';
  protected override readonly steps = [
    stepButton('btn_stepup', 'stepUp'),
    stepButton('btn_stepdown', 'stepDown'),
  ] as const;
}
/**
 * The commands stay those of a shutter, only the pictures differ: left sends moveUp and right
 * sends moveDown. The order of the entries is up, stop, down.
 */
class Curtain extends MBlindDetailView {
  protected override readonly commands = [
    ['btn_left', 'moveUp'],
    ['btn_stop', 'stop'],
    ['btn_right', 'moveDown'],
  ] as const;
}
class Segments extends MBlindDetailView {
  protected override readonly slider = 'segments';
}
/**
 * Two rails need two states. Instead of a single position, this reads top and bottom, which the
 * example sets to 20 and 70.
 */
class Rails extends MBlindDetailView {
  protected override readonly top = 'top';
  protected override readonly position = 'bottom';
}
/**
 * Two groups of modes share one dial. In both, the state that is read and the command that is sent
 * have the same name.
 */
class Zone extends DialScreen {
  protected override readonly modes = [
    { name: 'mode', state: 'mode', lines: modeLines('icons/heater', MODES), command: 'mode' },
    { name: 'weekly_schedules', state: 'weekday', lines: modeLines('icons/heater', PROGRAMS), command: 'weekday' },
  ] as const;
  protected override readonly measures = [['humidity', 'humidity', '%']] as const;
}
/**
 * Colour is read from the state rgb but sent with the command color, so a rename has to tell the
 * two apart. White has a command and a range but names no state.
 */
class Light extends LightScreen {
  protected override readonly colour = { state: 'rgb', command: 'color' };
  protected override readonly white = { command: 'colorTemp', range: [153, 500] } as const;
  protected override readonly presets = PRESETS;
}
/**
 * Overrides nothing, to show what LightScreen draws when colour, white and presets are not given.
 */
class Dimmer extends LightScreen {}
class Settings extends MSimpleSettingsView {
  /**
   * The rows tie labels to states and commands. The function write shapes the shown value, so 80
   * becomes '80%'.
   */
  protected override readonly rows = [
    infoRow({ label: 'radio_level', of: 'rssiPercentage', write: (value) => `${value}%` }),
    selectRow({
      name: 'mode',
      label: 'operation_mode',
      state: 'operation_mode',
      command: 'operation_mode',
      // A function rather than a finished list, so text() is asked for the words when the list is
      // needed and not when the field is set up.
      list: () => (['on', 'off', 'eco2k', 'eco4k'] as const).map((value) => ({ value, text: text(value) })),
    }),
    numberRow({ name: 'ramp', label: 'ramptime', state: 'ramp_time', command: 'setRampTime', range: [0, 255] }),
    testRow({ lines: () => UP_STOP_DOWN }),
  ];
}
class Shutter extends ButtonScreen {
  protected readonly commands = UP_STOP_DOWN;
}

/**
 * Sets the states before it returns, so a screen built from the record finds them from the start.
 */
function device(name: string, info: Partial<DeviceInfo>, states: StateMap = {}): DeviceRecord {
  // Nothing is sent, so everything stays as it is set.
  MDemoHandler._isDemo = true;
  // The number of devices already present, taken before the new one is added: with none the
  // address is K0, with eight it is K8. A caller's info can replace it.
  const address = `K${SystemData.getDevices().length}`;
  // The cast is needed because info may be partial and no index is given, so the compiler won't
  // point out a field that a screen requires.
  const record = { name, room: 1, info: { sys: 'uxa', address, ...info } } as DeviceRecord;
  SystemData.addDevice(record);
  CommandHandler.setStates(record, states);
  return record;
}

export const kit: Example[] = [
  [
    'family rows',
    (container) => {
      // Comes before the first device(), as the rows are added to the system data that this call
      // sets up.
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
  [
    'curtain screen',
    (container) =>
      new Curtain(device('Curtain', { _target: 'curtain', _direction: 'rtl' }, { position: 40 })).render(container),
  ],
  ['segments screen', (container) => new Segments(device('Shutter', {}, { position: 40 })).render(container)],
  ['rails screen', (container) => new Rails(device('Pleated', {}, { top: 20, bottom: 70 })).render(container)],
  [
    'dial screen',
    (container) => {
      // The values of mode and weekday are taken from MODES and PROGRAMS, so that one line of
      // either group matches the state.
      const states = { state: 21.5, temperature: 20.3, mode: 'auto', weekday: 'p1', humidity: 48 };
      new Zone(device('Bathroom', {}, states)).render(container);
    },
  ],
  [
    'light screen',
    (container) => new Light(device('Lamp', {}, { state: 'on', brightness: 70, rgb: 'ff8000' })).render(container),
  ],
  ['dimmer screen', (container) => new Dimmer(device('Dimmer', {}, { state: 'on', brightness: 40 })).render(container)],
  [
    'settings rows',
    (container) => {
      // Chosen to fit the rows: 80 is shown as '80%', 12 lies within the range from 0 to 255, and
      // eco2k is one of the four modes in the list.
      const states = { rssiPercentage: 80, ramp_time: 12, operation_mode: 'eco2k' };
      new Settings(device('Heating', { _target: 'curtain', type: 'ERFAL' }, states)).render(container);
    },
  ],
];
