// The buttons that send commands: of devices, players and remote controls.

import { arrowhead, both, button, buttons, type Draw, type Family, inset, letters, stroke } from './kit';
import { garage, window } from './openings';
import { slats } from './shades';

/** Digits on buttons: levels and remote keys. */
export const digits = Object.fromEntries(Array.from({ length: 10 }, (_, n) => [n, inset(`numeric-${n} ink`, 1.5)]));

/**
 * The names differ from those in the remote table below: `previous` and `next` are skip signs
 * here, while that table draws them as rewind and fast-forward and keeps the skip signs for
 * `prev_track` and `next_track`. `mute` is the crossed-out speaker and `non_mute` the sounding
 * one.
 */
export const player = buttons({
  play: 'play ink',
  pause: 'pause ink',
  stop: 'stop ink',
  previous: 'skip-previous ink',
  next: 'skip-next ink',
  playlist: 'playlist-play ink',
  mute: 'volume-off ink',
  non_mute: 'volume-high ink',
  plus: 'plus-thick ink',
  minus: 'minus-thick ink',
  right: 'chevron-right ink',
});

/**
 * A coloured key on its own round ground, so its entries stand outside the `buttons` call. The
 * ring reaches 11.5 + 0.375 = 11.875 from the centre and so stays within 0 to 24. Ground and ring
 * follow the palette, but the colour inside is fixed, since a red key has to stay red under any
 * palette.
 */
const dot =
  (colour: string): Draw =>
  (c) =>
    `<circle cx="12" cy="12" r="11.5" fill="${c.raised}" stroke="${c.line}" stroke-width=".75"/><circle cx="12" cy="12" r="7" fill="${colour}"/>`;

/** Devices behind learned infrared and radio codes, and the keys of their remotes. */
export const codes: Family = {
  ir: 'remote ink',
  'shutter|shading': 'blinds-horizontal ink',
  dvd: 'disc-player ink',
  hifi: 'audio-video ink',
  ac: 'air-conditioner cool',
  heater: 'radiator ink',
  fan: 'fan ink',
  light: 'lightbulb-outline ink',
  receiver: 'set-top-box ink',
  switch: 'light-switch ink',
  gameconsole: 'controller-classic-outline ink',
  tv: 'television ink',
  siren: 'alarm-light-outline ink',
  bell: 'bell-outline ink',
  garage: garage(1, 'ink'),
  entertainment: 'speaker ink',
  other: 'shape-outline ink',
  blue: dot('#2f6fe4'),
  green: dot('#2f9e4f'),
  red: dot('#d93a3f'),
  yellow: dot('#edb91f'),
  ...buttons({
    ...digits,
    up: 'chevron-up ink',
    down: 'chevron-down ink',
    left: 'chevron-left ink',
    right: 'chevron-right ink',
    mute: 'volume-off ink',
    sound: 'volume-high ink',
    volume_up: 'volume-plus ink',
    volume_down: 'volume-minus ink',
    play: 'play ink',
    pause: 'pause ink',
    stop: 'stop ink',
    record: 'record alarm',
    previous: 'rewind ink',
    next: 'fast-forward ink',
    prev_track: 'skip-previous ink',
    next_track: 'skip-next ink',
    toggle: 'power ink',
    ok: letters('OK'),
    on: 'power-on ink',
    off: 'power alarm',
    back: 'keyboard-return ink',
    info: 'information-variant ink',
    teletext: 'text-box-outline ink',
    input: 'import ink',
    plus: 'plus-thick ink',
    minus: 'minus-thick ink',
    text_input: 'pencil-outline ink',
  }),
};

/**
 * Makes the 48 by 24 ground itself, a pill because the corner radius 11.5 is half of the height
 * 23. The given look goes to 16 and the crossed-out speaker to 32, which divides the width into
 * thirds. Both inner drawings get the same palette `c` as the ground. The entries that use it must
 * state the size 48 by 24, as the numbers here rely on it.
 */
const wide =
  (look: Draw): Draw =>
  (c) =>
    `<rect x=".5" y=".5" width="47" height="23" rx="11.5" fill="${c.raised}" stroke="${c.line}" stroke-width=".75"/>${inset(look, 0.6, 16)(c)}${inset('volume-off muted', 0.6, 32)(c)}`;
/**
 * A numeral between two lines at heights 4 and 20. It is scaled by 1.15 and not taken from
 * `digits`, whose 1.5 is meant for a numeral without lines around it.
 */
const position = (n: number): Draw =>
  both((c) => stroke(c.muted, 'M4 4h16M4 20h16', 1.8), inset(`numeric-${n} ink`, 1.15));
/**
 * Slats left of the middle and an arrow right of it, at 8.5 and 19. The two callers pass -35 and
 * 35 degrees, so that up and down are mirror images and differ in more than the arrow. Like the
 * helpers above, it must be defined before `deviceButtons`, which calls it while the module loads.
 */
const tilting = (degrees: number, arrow: string): Draw => both(inset(slats(degrees), 0.86, 8.5), inset(arrow, 0.8, 19));

/** The buttons that send a device's commands. */
export const deviceButtons: Family = {
  ...buttons({
    btn_up: arrowhead(0),
    btn_down: arrowhead(180),
    btn_stop: inset('square-rounded ink', 0.85),
    btn_left: arrowhead(-90),
    btn_right: arrowhead(90),
    btn_stepup: 'chevron-up ink',
    btn_stepdown: 'chevron-down ink',
    btn_stepleft: 'chevron-left ink',
    btn_stepright: 'chevron-right ink',
    btn_lamellaup: tilting(-35, 'chevron-up ink'),
    btn_lamelladown: tilting(35, 'chevron-down ink'),
    btn_pos: 'format-vertical-align-center ink',
    btn_pos1: position(1),
    btn_pos2: position(2),
    btn_on: 'power-on ink',
    btn_off: 'power-off ink',
    btn_open: 'arrow-expand-horizontal ink',
    btn_close: 'arrow-collapse-horizontal ink',
    btn_window_tilted: window.tilted('ink'),
    btn_window_closed: window.closed('ink'),
    btn_door_open: 'door-open ink',
    btn_lock: 'lock ink',
    btn_unlock: 'lock-open-variant ink',
    btn_unlock_red: 'lock-open-variant alarm',
    btn_light_on: 'lightbulb-on on',
    btn_light_off: 'lightbulb-outline ink',
    btn_undefined: 'help offline',
  }),
  ...buttons(
    { btn_on2: 'power ink', btn_co2: 'molecule-co2 ink', 'btn_h2o|btn_humidity': 'water-percent ink' },
    '_active',
  ),
  btn_a: button(letters('A')),
  btn_d: button(letters('D')),
  btn_a_inactive: button(letters('A', 'offline')),
  btn_d_inactive: button(letters('D', 'offline')),
  btn_silentUp: { width: 48, height: 24, pixels: 384, draw: wide(arrowhead(0)) },
  btn_silentDown: { width: 48, height: 24, pixels: 384, draw: wide(arrowhead(180)) },
};
