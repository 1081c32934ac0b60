/** Detail screens of the siren, the switch with coloured buttons, and the sensors that have a heater or a light. */
import type { DeviceCommand } from '../../core/records';
import { isKnown } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { MColorPaletteView } from '../../ui/controls';
import { append, el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { drawButtons, ON_OFF_PICTURES } from '../kit/buttons';
import { ControlScreen } from '../kit/details';
import { onOrOff } from '../kit/looks';
import { MStateControl } from '../state-control';
import { failureOf, stateNamesOf } from './names';

// Siren

const TONE = 'FREQUENCY_RISING';
const FLASHES = 'BLINKING_ALTERNATELY_REPEATING';
/** In seconds; the cloud's test has its own end. */
const DURATION = { gateway: 60, cloud: 10 };

const alarm = (seconds: number): DeviceCommand['ext'] => [
  { value: 'alarmAudio', ext: TONE },
  { value: 'alarmVisual', ext: FLASHES },
  { value: 'alarmDur', ext: seconds },
  { value: 'alarmDurUnit', ext: 'S' },
];

export class MHmSirenDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    const buttons = el('div', { class: 'device-buttons' });
    const { gateway, cloud } = DURATION;
    drawButtons(buttons, ON_OFF_PICTURES, (value) => this.sound(value === 'on'));
    root.append(buttons, el('p', null, text('t_siren_on_for_xxsec', this.isBehindHub ? cloud : gateway)));
  }
  private sound(on: boolean): void {
    if (!this.isBehindHub) return this.send('triggerAlarm', alarm(on ? DURATION.gateway : 0));
    const [first, second] = on
      ? ([
          ['test_optical', FLASHES],
          ['test_acoustic', TONE],
        ] as const)
      : ([
          ['test_acoustic', 'DISABLE_ACOUSTIC_SIGNAL'],
          ['test_optical', 'DISABLE_OPTICAL_SIGNAL'],
        ] as const);
    // Whatever becomes of the first, the second is sent too, and tells whether the siren can be reached.
    new MStateControl(this._device).exec({ value: first[0], ext: first[1] }, () => this.send(second[0], second[1]));
  }
}

// Switch with two coloured buttons

const COLOURS = ['off', 'blue', 'green', 'torqoise', 'red', 'purple', 'yellow', 'white'];

/** One of the buttons' lights: its states, and the commands that set them. */
interface Led {
  name?: TextKey;
  level: string;
  colour: string;
  dimTo: string;
  colourTo: string;
}
const ledOf = (number: 1 | 2, name: TextKey): Led => ({
  name,
  level: `led${number}Level`,
  colour: `led${number}Color`,
  dimTo: `led${number}dimTo`,
  colourTo: `led${number}colorTo`,
});
const LEDS = [ledOf(2, 'top_led_button'), ledOf(1, 'bottom_led_button')];
/** The cloud has both lights as one. */
const CLOUD_LEDS: Led[] = [{ level: 'dimmerLevel', colour: 'color', dimTo: 'brightness', colourTo: 'color' }];

export class MHmBslDetailView extends ControlScreen {
  protected override readonly failure = failureOf(this._device.info);
  /** The cloud answers before the device has done it. */
  protected override readonly reads = this.isBehindHub ? { waits: [500] } : undefined;
  protected override readonly readsWhenLeft = this.isBehindHub;

  protected renderControls(root: HTMLElement): void {
    const power = this.isBehindHub ? 'dimmerState' : 'state';
    const picture = el('img', { class: 'device-line-picture', alt: '' });
    const place = this.addLine(root, text('switch'), picture);
    this.addSwitch(place, power, () => this.send('toggle'));
    this.follow(power, (value) => {
      picture.src = MUI.icon(`icons/switch/${onOrOff(value)}.png`);
    });
    for (const led of this.isBehindHub ? CLOUD_LEDS : LEDS) this.addLed(root, led);
  }
  private addLed(root: HTMLElement, { name, level, colour, dimTo, colourTo }: Led): void {
    const block = el('div', { class: 'device-measures' }, name && el('h3', null, text(name)));
    root.append(block);
    const palette = new MColorPaletteView()
      .colorList(this.colours())
      .onCallback((chosen) => this.set(colour, chosen, colourTo, chosen))
      .render(block);
    this.follow(colour, (value) => isKnown(value) && palette.setColor(String(value).toLowerCase()));
    this.addLevel(root, text('led_brightness'), { state: level }, (value) => this.set(level, value, dimTo, value));
  }
  private colours(): readonly string[] {
    const { color } = Object(this._device.info.commands) as { color?: { values?: string[] } };
    return (this.isBehindHub && color?.values) || COLOURS;
  }
}

// Sensors

/** A rain sensor has a heater that dries it. */
export class MHmRainDetailView extends ControlScreen {
  protected override readonly reads = { waits: [0] };

  protected renderControls(root: HTMLElement): void {
    const { heater } = stateNamesOf(this._device.info);
    const picture = el('img', { class: 'device-line-picture', src: MUI.icon('icons/devicetypes/heater.png'), alt: '' });
    const place = this.addLine(root, text('heater_sensor'), picture);
    this.addSwitch(place, heater, (on) => this.send(on ? 'heaterOn' : 'heaterOff'));
  }
}

/** An air sensor shows what it measures by a light. */
export class MHmCo2DetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    const place = this.addLine(root, null, text('off'));
    this.addSwitch(place, 'switchState');
    append(place, text('on'));
    this.addLevel(root, text('led_brightness'), { state: 'dimmerLevel' }, (level) =>
      this.set('dimmerLevel', level, 'dimTo', level),
    );
  }
}
