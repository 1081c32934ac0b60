/** Detail screens that list readings: of weather stations, brightness sensors and the groups of an access point. */
import { CommandHandler } from '../../../modules/commandhandler';
import { pause } from '../../core/async';
import { MDemoHandler } from '../../core/modes';
import { own } from '../../core/own';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MStateControl } from '../state-control';
import { originOf } from './names';
import { LOW_BATTERY, SABOTAGE, type StatusLine, StatusScreen, TIMEOUT, wordFor, yesOrNo } from './status-screen';
import { inHours } from './values';
import { windText } from './wind';

/**
 * Without a label of its own, a line is named after its state, so line('weatherHum', '%') looks
 * for the text "status_weatherHum". Pass undefined for a unit or icon that is left out, since the
 * label comes last.
 */
const line = (state: string, unit?: string, icon?: string, label = state): StatusLine => ({ state, unit, icon, label });
/** Minutes of sunshine. */
const sunshine = (state: string): StatusLine => ({
  ...line(state, 'h', 'icons/sun/sun.png'),
  // A line with write gets no unit added by the screen, so the "h" has to be written here as well.
  // 90 minutes become 1.5 and read "1.5 h".
  write: (minutes) => `${inHours(minutes)} h`,
});

// Weather stations

const temperature = (state: string): StatusLine => line(state, '°C', 'icons/temp/ok.png', 'weatherActualTemp');
const humidity = (state: string): StatusLine => line(state, '%', 'icons/hum/humidity_small.png', 'weatherHum');
const light = line('weatherIllu', 'lx', 'icons/devicetypes/brightness.png');
const wind = (state: string): StatusLine => line(state, 'km/h', 'icons/wind/wind.png', 'weatherWindS');
const degrees = (state: string): StatusLine => line(state, '°', 'icons/wind/wind_stateless.png', 'weatherWindD');
const rainfall = (state: string, label = state): StatusLine => line(state, 'mm', 'icons/rain_today.png', label);

const IP_STATION = [
  temperature('weatherActualTemp'),
  humidity('weatherHum'),
  light,
  sunshine('weatherSunD'),
  sunshine('sun_duration_yesterday'),
  wind('weatherWindS'),
];
const RAIN = [
  { ...line('weatherRain', undefined, 'icons/rain/raining.png'), write: yesOrNo },
  rainfall('weatherRainC'),
  rainfall('rainfall_yesterday'),
];

/** Classic stations name the wind's states in two ways, usually by the generation of their gateway. */
function stationLines(info: DeviceInfo, isTold: (state: string) => boolean): StatusLine[] {
  // The name usual for the gateway's origin comes first, but a name whose state is known wins over
  // one that isn't. At a newer gateway that has told only "winS", the line follows "winS". If
  // neither is known, the usual name stays, and the line is left out like others without a value.
  const nameOf = (newer: string, older: string): string => {
    const usual = originOf(info) === 'newer' ? newer : older;
    return [usual, newer, older].find(isTold) ?? usual;
  };
  const classic = [
    temperature('temp'),
    humidity('hum'),
    light,
    sunshine('weatherSunD'),
    wind(nameOf('windS', 'winS')),
    rainfall('rainC', 'weatherRainC'),
    degrees(nameOf('windD', 'winD')),
  ];
  // Keyed by the kind in info.data. A kind that isn't here gets the classic lines, so a new IP
  // station needs an entry of its own to show its "weather..." states.
  const ip: Record<string, StatusLine[]> = {
    ip_weather: IP_STATION,
    ip_weather2: [...IP_STATION, ...RAIN],
    ip_weather4: [
      ...IP_STATION,
      ...RAIN,
      { ...line('weatherWindDN', undefined, 'icons/wind/wind_stateless.png'), write: windText },
      degrees('weatherWindD'),
    ],
  };
  // Copies, so that the icons stay out of the shared lines. The copies keep isTrouble, and are
  // listed only when the state says yes.
  const troubles = [
    { ...LOW_BATTERY, icon: 'icons/sensors/battery_low.png' },
    { ...TIMEOUT, icon: 'icons/timeout.png' },
  ];
  return [...troubles, ...(own(ip, info.data) ?? classic)];
}

export class MHmWeatherDetailView extends StatusScreen {
  /**
   * Worked out once, while the screen is being made, from the states known at that moment. A wind
   * state first told under its other name later on doesn't change which one is followed.
   */
  protected readonly lines = stationLines(this._device.info, (state) => isKnown(this._states.get(state)));
}

// Brightness sensors

const ILLUMINATION = [
  line('illu', 'lx', undefined, 'currently'),
  line('maxIllu', 'lx', undefined, 'maximum'),
  line('minIllu', 'lx', undefined, 'minimum'),
  line('avgIllu', 'lx', undefined, 'average'),
];

/**
 * The current brightness is always listed, the other three only when they are known. If none of
 * the four is known, all are listed with "?", where the screen would otherwise say that there is
 * no data.
 */
export class MHmBrightnessDetailView extends StatusScreen {
  protected override readonly caption = text('brightness');
  /**
   * Must stay above lines, which reads it: fields are set in the order in which they are written.
   */
  private readonly isBlank = !ILLUMINATION.some(({ state }) => isKnown(this._states.get(state)));
  protected readonly lines = ILLUMINATION.map((entry) => ({
    ...entry,
    isAlways: this.isBlank || entry.state === 'illu',
  }));
}

// Groups of an access point

const MODES: Record<string, string> = {
  internal_protection: 'INTERNALLY_ARMED',
  external_protection: 'presence_mode',
  full_protection: 'absence_mode',
};

/**
 * Which readings a group has, by info.data. The order here is the order on the screen, and a state
 * that isn't known when the screen opens is left out.
 */
const groups: Record<string, StatusLine[]> = {
  hmip_group_home: [
    { ...line('alarm'), write: yesOrNo },
    {
      ...line('alarm_mode', undefined, undefined, 'alarmMode'),
      // The cloud's word is first turned into a key that has a text: "external_protection" becomes
      // "presence_mode". A word that isn't in MODES, such as "arming", is looked up as it came.
      write: (mode) => wordFor(own(MODES, mode) ?? String(mode)),
    },
    line('alarm_detail', undefined, undefined, 'alarmDetail'),
    line('temperature', '°C'),
    line('max_temperature', '°C', undefined, 'maxTemperature'),
    line('min_temperature', '°C', undefined, 'minTemperature'),
    line('humidity', '%'),
    line('weather_condition', undefined, undefined, 'weatherCondition'),
    line('wind_direction', undefined, undefined, 'windDirection'),
    line('wind_speed', 'km/h', undefined, 'windSpeed'),
  ],
  hmip_group_security: [
    { ...line('window'), write: (state) => wordFor(state === 'open' ? 'opened' : String(state)) },
    line('motion'),
    line('moisture'),
    line('presence'),
    line('power_failure', undefined, undefined, 'powerFailure'),
    line('smoke'),
    line('smoke_alarm_detail', undefined, undefined, 'smokeDetail'),
    line('water'),
  ],
  hmip_group_environment: [
    line('temperature', '°C'),
    line('humidity', '%'),
    line('illumination', 'lx'),
    line('raining'),
    line('windSpeed', 'km/h'),
  ],
  ip_weather: [
    line('weatherActualTemp', '°C'),
    line('weatherHum', '%'),
    line('weatherIllu', 'lx'),
    { ...sunshine('weatherSunD'), icon: undefined },
    line('weatherWindS', 'km/h'),
    line('weatherRain'),
    line('weatherRainC', 'mm'),
    line('weatherWindD', undefined, undefined, 'weatherWindDR'),
  ],
};

/**
 * Puts the three troubles before the readings of the group. A kind without an entry in groups has
 * the troubles alone, and when none of them says yes, the screen tells that there is no data.
 */
export class MHmApGroupDetailView extends StatusScreen {
  protected readonly lines = [SABOTAGE, LOW_BATTERY, TIMEOUT, ...(own(groups, this._device.info.data) ?? [])].map(
    (entry) => this.asTold(entry),
  );
  /** Some clouds tell yes and no as numbers; the record says which states are meant so. */
  private asTold(entry: StatusLine): StatusLine {
    // Object() turns a record without states into an empty object, so the lookup below finds
    // nothing instead of throwing.
    const states = Object(this._device.info.states) as Record<string, { type?: string } | undefined>;
    // The type in the record goes before the line's own way of writing: a "raining" of type BOOL
    // that comes as 1 reads as yes, not as "1".
    return states[entry.state]?.type === 'BOOL' ? { ...entry, write: yesOrNo } : entry;
  }
}

/** What the user can choose, by the cloud's word. */
const CHOICES = [
  ['disarmed', 'DISARMED'],
  ['external_protection', 'presence_mode'],
  ['full_protection', 'absence_mode'],
] as const;
/** How long the access point asks its devices before it knows whether it is armed. */
const ARMING_TIME = 5000;

/**
 * Adds the choice of the alarm mode to the readings of the home. A choice is sent, given time to
 * take effect and then compared with what the access point tells; only a mode that was reached, or
 * is still being armed, passes without a warning.
 */
export class MHmApGroupHomeDetailView extends MHmApGroupDetailView {
  private readonly choice = el('div', { class: 'device-measures' });

  protected override renderControls(root: HTMLElement): void {
    // Before the base class adds its list, so that the choice stands above the readings.
    root.append(this.choice);
    // The first value is drawn even if it is "arming", or the place would stay empty until the
    // arming ends.
    this.follow('alarm_mode', (mode) => {
      // While it is arming, the choice stays at what was asked for.
      if (mode !== 'arming' || !this.choice.firstChild) this.drawChoice(mode);
    });
    super.renderControls(root);
  }
  /**
   * Builds the whole group anew with the given mode marked. That also takes back a mark the user
   * has set when the home didn't follow.
   */
  private drawChoice(mode: StateValue): void {
    const list = CHOICES.map(([value, key]) => ({ value, name: text(key) }));
    const form = new MFormBuilder().addRadioGroup('mode', text('enable_alarm'), mode, list, (chosen) => {
      void this.setMode(String(chosen));
    });
    fill(this.choice, form.build());
  }

  private async setMode(chosen: string): Promise<void> {
    if (MDemoHandler.isDemo()) return;
    // True only if the cloud took the command; the overlay stays until the states have been
    // fetched again.
    const isSent = await busy(text('pleasewait'), () => this.arm(chosen));
    // Read after the wait, not before, since arm() has the states fetched anew.
    const mode = this._states.get('alarm_mode');
    const isUnderWay = isSent && mode === 'arming';
    // Back to the mode that is really told, unless the screen has been left. While the home is
    // still arming, the user's choice stays marked.
    if (!isUnderWay && !this.scope.ended) this.drawChoice(mode);
    // Also whoever has left the screen must not believe that the home is guarded.
    if (isUnderWay || (isSent && mode === chosen)) return;
    // Two warnings: if "full_protection" was taken but the home still tells "disarmed", the
    // activation failed. If the command wasn't taken, or the home didn't disarm, the general one
    // is shown.
    const isArming = isSent && chosen !== 'disarmed';
    MNoty.warning(text(isArming ? 't_err_hm_cloud_alarm_activation' : 'alarmerror'));
  }
  /** False when the cloud didn't take it. Otherwise the states tell by now what became of it. */
  private async arm(mode: string): Promise<boolean> {
    // Success and failure come through separate callbacks, which the promise joins into one
    // answer. Failure resolves to false instead of rejecting, so setMode() needs no catch.
    const isSent = await new Promise<boolean>((resolve) => {
      const control = new MStateControl(this._device, () => resolve(false));
      control.exec({ value: 'alarm_mode', ext: mode }, () => resolve(true));
    });
    if (!isSent) return false;
    // The states are asked for only after the pause; at once they would still tell the mode from
    // before. The pause applies to disarming too.
    await pause(ARMING_TIME);
    await new Promise<void>((resolve) => CommandHandler.getStatesForDevice(this._device, () => resolve()));
    return true;
  }
}
