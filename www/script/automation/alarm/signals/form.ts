/** The fields of a signal: which device, what it plays, how long and how loud. */
import { Systems } from '../../../../modules/gateway';
import { View } from '../../../core/view';
import type { AlarmEntry } from '../../../services/alarm';
import type { GatewayIds } from '../../../services/gateway-ids';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { type AlarmChoice, numberList, pleaseChoose, secondsList } from '../lists';
import { readSignal, type Signal, type Sound, type Sounder, sounderOf, soundersFor, writeSignal } from './signal';

/**
 * In seconds, for the duration (1 to 10) as well as for the pause (0 to 10, which `addPause` turns
 * into 0 to 10000 milliseconds).
 */
const LONGEST = 10;
/**
 * Each row stands for numbered files: 'alert' with 5 gives alert1.mp3 to alert5.mp3. Together the
 * rows make 11 choices. The defaults of the screens must be among them, or the select has no entry
 * for its value.
 */
const SOUNDS: [key: 'alarm' | 'activate' | 'deactivate' | 'error', file: string, count: number][] = [
  ['alarm', 'alert', 5],
  ['activate', 'activation', 2],
  ['deactivate', 'deactivation', 2],
  ['error', 'error', 2],
];

/**
 * The value is the position in the gateway's list, counted from 0 and written as text. The order
 * of that list therefore must not be changed here.
 */
const tones = (): AlarmChoice<string>[] =>
  Systems.HM_X!.IP_SEIREN_ACOUSTIC_ALARM_SELECTION.map((key: string, index: number) => ({
    value: String(index),
    text: MUI.text(key),
  }));
const files = (): AlarmChoice<string>[] =>
  SOUNDS.flatMap(([key, file, count]) =>
    numberList(1, count).map(({ value }) => ({
      value: `${file}${value}.mp3`,
      text: `${MUI.text(key).toUpperCase()} ${value} MP3`,
    })),
  );

interface SignalFormOptions {
  ids: GatewayIds;
  /** What is stored; empty for none. */
  entry: AlarmEntry;
  /** What each kind of device begins with. One without can't be chosen. */
  defaults: Partial<Record<Sounder, Sound>>;
  /**
   * Called at each choice, before anything is saved; the owner of the form keeps the entry.
   */
  changed(entry: AlarmEntry): void;
  /**
   * Adds rows of the screen's own, and its buttons. Drawn anew with each device. Something stored without a kind is for a
   * device that has gone.
   */
  finish(form: MFormBuilder, kind: Sounder | null, isEmpty: boolean): void;
}

/**
 * Holds the entry being edited and turns it into fields and back. `render` reads it, a choice goes
 * through `writeSignal` to `put`, and `put` tells the owner. Choosing another device draws the
 * whole form again.
 */
export class SignalForm extends View {
  private entry: AlarmEntry;
  private container!: HTMLElement;

  constructor(private readonly options: SignalFormOptions) {
    super();
    this.entry = options.entry;
  }

  /**
   * Can be called again on the same container: the new content replaces the old, and it is built
   * from `this.entry` and not from the entry in the options.
   */
  render(container: HTMLElement): void {
    this.container = container;
    const { ids, defaults, finish } = this.options;
    const devices = soundersFor(ids, Object.keys(defaults) as Sounder[]);
    const isEmpty = !Object.keys(this.entry).length;
    // Only with nothing stored is the hint enough. A stored entry needs its form also without any
    // device, or it couldn't be deleted.
    if (isEmpty && !devices.length) {
      const hint = text('t_info_no_supported_device_alarm');
      return container.replaceChildren(el('p', { class: 'gateway-hint' }, hint));
    }
    // Stays without a value when the stored entry doesn't lead to a device of this gateway; the
    // form then shows the unknown device.
    const signal = isEmpty ? null : readSignal(this.entry, ids);
    const form = new MFormBuilder();
    const label = text('device');
    if (isEmpty || signal) {
      form.addSelect({
        name: 'device-select',
        label,
        list: [pleaseChoose(), ...devices.map(({ index, name }) => ({ value: index, text: name }))],
        value: signal?.device.index ?? '',
        // The first choice, 'please choose', finds no device and so gives an empty entry. A found
        // device starts with the default sound of its kind; what was set for the device before
        // isn't carried over.
        callback: (index: number | string) => {
          const device = devices.find((one) => one.index === index);
          const sound = device && defaults[sounderOf(device)!];
          this.put(sound ? writeSignal({ device, ...sound }, ids) : {}, true);
        },
      });
    } else {
      // A select with a single choice and no callback: the entry can be seen but not altered, and
      // goes only by the button that `finish` adds.
      form.addSelect({
        name: 'unknown-select',
        label,
        list: [{ value: '', text: MUI.text('unknown_device') }],
        value: '',
      });
    }
    const kind = signal && sounderOf(signal.device);
    // A horn has neither a sound to select nor a duration, so these rows are left out for it.
    if (signal && kind !== 'horn') this.addSound(form, signal, kind === 'player');
    finish(form, kind, isEmpty);
    container.replaceChildren(form.build());
  }

  private addSound(form: MFormBuilder, signal: Signal, isPlayer: boolean): void {
    // Changes `signal` itself, so that a second change builds on the first although the form isn't
    // drawn again in between. Seconds and volume are handed over as text: 3 and 40 become '3' and
    // '40'.
    const change = (fields: Partial<Sound>): void => {
      Object.assign(signal, fields);
      const chosen = { seconds: String(signal.seconds), volume: String(signal.volume) };
      this.put(writeSignal({ ...signal, ...chosen }, this.options.ids));
    };
    form.addSelect({
      name: 'audio-select',
      label: text('activate'),
      list: isPlayer ? files() : tones(),
      value: signal.sound,
      callback: (sound: string) => change({ sound }),
    });
    form.addSelect({
      name: 'duration-select',
      label: join(text('duration'), ' ', text('seconds')),
      list: secondsList(1, LONGEST),
      value: signal.seconds,
      callback: (seconds: number) => change({ seconds }),
    });
    // Volume is for players alone. Its steps are 5, so the defaults 30 and 40 are among the
    // choices.
    if (!isPlayer) return;
    form.addSelect({
      name: 'volume-select',
      label: text('volume'),
      list: numberList(0, 100, 5),
      value: signal.volume,
      callback: (volume: number) => change({ volume }),
    });
  }

  /**
   * `isOther` tells that the device has changed, and with it the rows and buttons. For a mere
   * change of sound, duration or volume the fields already show the new value and stay.
   */
  private put(entry: AlarmEntry, isOther = false): void {
    this.entry = entry;
    this.options.changed(entry);
    if (isOther) this.render(this.container);
  }
}

/** The pause before a signal, in milliseconds. */
export const addPause = (form: MFormBuilder, value: number, callback: (pause: number) => void): MFormBuilder =>
  form.addSelect({
    name: 'duration-delay-select',
    label: join(text('action_audio'), ' ', text('delay')),
    list: secondsList(0, LONGEST).map((entry) => ({ ...entry, value: entry.value * 1000 })),
    value,
    callback,
  });
