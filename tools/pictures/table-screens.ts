// Pictures of the app's own screens: dashboard, menu, settings, editors, alarm, setup and the toolkit's controls.

import { button, type Family, more, type Sheet, series } from './kit';

/**
 * The tone is `accent` throughout, so rooms look alike in weight when they stand side by side; a
 * new room should keep to it. `garage` is a plain icon here, not the drawn gate that the device
 * tables take from the openings.
 */
export const rooms: Family = {
  babyroom: 'baby-carriage accent',
  bathroom: 'shower accent',
  bedroom: 'bed-king-outline accent',
  childroom: 'teddy-bear accent',
  diningroom: 'silverware-fork-knife accent',
  floor: 'stairs accent',
  garage: 'garage accent',
  hobby: 'palette-outline accent',
  kitchen: 'stove accent',
  livingroom: 'sofa-outline accent',
  office: 'desk accent',
  wash: 'washing-machine accent',
  guestroom: 'bag-suitcase-outline accent',
  garden: 'flower-outline accent',
  pool: 'pool accent',
  other: 'floor-plan accent',
};

/**
 * Places to go to use `accent`, while the alarm and gateway entries let the tone carry the state:
 * `alarm` when armed, `warn` while arming or partly armed, `muted` when off. A lost alarm
 * connection is toned `offline`, but a lost gateway is toned `alarm`. A locked gateway is still
 * reachable in the picture, a router with a lock laid over it in `warn`.
 */
export const dashboard: Family = {
  home: 'home-outline accent',
  sensor: 'motion-sensor accent',
  favorites: 'star-outline accent',
  calendar: 'calendar-month-outline accent',
  rooms: 'sofa-outline accent',
  devices: 'devices accent',
  tasks: 'clipboard-text-clock-outline accent',
  scenes: 'movie-open-outline accent',
  cams: 'cctv accent',
  settings: 'cog-outline accent',
  alarm_active: 'shield-lock alarm',
  alarm_active_presence: 'shield-home alarm',
  alarm_arming: 'shield-sync-outline warn',
  alarm_part: 'shield-half-full warn',
  alarm_inactive: 'shield-off-outline muted',
  alarm_disconnect: 'shield-alert-outline offline',
  gateway_disconnect: 'router-wireless-off alarm',
  gateway_locked: 'router-wireless warn + lock warn',
};

/**
 * Tasks, scenes, settings, rooms and devices repeat the pictures of `dashboard` word for word, so
 * change both tables together if a destination should look the same in both places. The two `add_`
 * entries wrap the picture of their plain counterpart in `more`.
 */
export const menu: Family = {
  tasks: 'clipboard-text-clock-outline accent',
  scenes: 'movie-open-outline accent',
  heating_schedules: 'radiator accent + clock accent',
  settings: 'cog-outline accent',
  rooms: 'sofa-outline accent',
  devices: 'devices accent',
  add_rooms: more('sofa-outline accent'),
  add_devices: more('devices accent'),
  groups: 'lightbulb-group-outline accent',
  alarm: 'lock-reset accent',
};

/**
 * Names mix hyphens and underscores and have to be matched as they stand. Direction is drawn the
 * same way for both stores: loading points down and saving points up, as part of the cloud icon or
 * as an arrow laid over the router.
 */
export const settings: Family = {
  rooms: 'sofa-outline accent',
  gateway: 'router-wireless accent',
  alarm: 'shield-home-outline accent',
  configurations: 'tune-variant accent',
  gateway_backup: 'content-save-outline accent + router-wireless accent',
  gateway_backup_restore: 'backup-restore accent',
  weather: 'weather-partly-cloudy accent',
  qr_code: 'qrcode accent',
  theme: 'theme-light-dark accent',
  support: 'lifebuoy accent',
  lang: 'translate accent',
  about: 'information-outline accent',
  privacy: 'shield-account-outline accent',
  imprint: 'scale-balance accent',
  reset: 'restore-alert accent',
  account: 'account-circle-outline accent',
  logout: 'logout-variant accent',
  lock: 'lock-outline accent',
  link: 'link-variant accent',
  check: 'check-bold accent',
  cloud: 'cloud-outline accent',
  'cloud-export': 'cloud-arrow-up-outline accent + account-voice accent',
  config_download: 'file-download-outline accent',
  'load-from-cloud': 'cloud-download-outline accent',
  'save-to-cloud': 'cloud-upload-outline accent',
  'load-from-gateway': 'router-wireless accent + arrow-down-bold accent',
  'save-to-gateway': 'router-wireless accent + arrow-up-bold accent',
  pushdevices: 'cellphone-message accent',
  settings: 'cog-outline accent',
  zireridi_migration: 'swap-horizontal-bold accent',
};

/**
 * The three results of a confirmation differ in tone: `ok` for activation, `muted` for
 * deactivation and `alarm` for an error. The rest of the table is in `accent`. Deactivation looks
 * the same as `alarm_inactive` on the dashboard.
 */
export const alarm: Family = {
  presence: 'home-account accent',
  absence: 'home-export-outline accent',
  pin: 'dialpad accent',
  messages: 'message-alert-outline accent',
  mail: 'email-outline accent',
  status: 'shield-search accent',
  configuration: 'shield-edit-outline accent',
  delay: 'timer-sand accent',
  confirmation: 'bullhorn-outline accent',
  confirmation_activation: 'shield-check-outline ok',
  confirmation_deactivation: 'shield-off-outline muted',
  confirmation_error: 'shield-alert-outline alarm',
  alarmkey: 'key-wireless accent',
  frontdoor: 'door-closed-lock accent',
  'cloud-activation': 'cloud-lock-outline accent',
};

/**
 * A switch of the app as a sheet of its own size, since 40 by 24 is not square; 240 pixels are 6
 * to the unit. Tasks, schedules and the controls all draw their switches with it, so a change here
 * reaches all three tables.
 */
const toggle = (on: boolean): Sheet => ({
  width: 40,
  height: 24,
  pixels: 240,
  // The knob keeps a gap of 2.5 to the track on the side it rests against: on, 28 + 8.5 = 36.5
  // with the track ending at 39; off, 12 - 8.5 = 3.5 with the track starting at 1. The gap above
  // and below is the same. Track and knob change tone together, so that the knob stands out in
  // both states.
  draw: (c) =>
    `<rect x="1" y="1" width="38" height="22" rx="11" fill="${on ? c.accent : c.offline}"/><circle cx="${on ? 28 : 12}" cy="12" r="8.5" fill="${on ? c.onAccent : c.surface}"/>`,
});

/** Things that one does to a card of the task, rule, scene and schedule lists. */
const cardControls: Family = {
  add: 'plus-circle-outline accent',
  copy: 'content-copy ink',
  edit: 'pencil-outline ink',
  delete: 'trash-can-outline ink',
  play: 'play-circle-outline accent',
};

/**
 * The card controls are spread first, so a later entry with the same name would replace one of
 * them for this list alone. The parts of a rule go by two sets of words, such as `if` and
 * `trigger`, and share a picture. A `then` that hangs on a condition shows a forking arrow, and
 * `then-always` a straight one.
 */
export const taskManager: Family = {
  ...cardControls,
  up: 'chevron-up ink',
  down: 'chevron-down ink',
  task: 'clipboard-text-clock-outline accent',
  task_on: toggle(true),
  task_off: toggle(false),
  'if|trigger': 'flash-outline accent',
  'and|condition': 'filter-outline accent',
  'then|condition-then|condition-else': 'arrow-decision-outline accent',
  'then-always': 'arrow-right-circle-outline accent',
  time: 'clock-outline accent',
  timespan: 'clock-time-four-outline accent + arrow-left-right accent',
  astro: 'weather-sunset-up accent',
  'sensor|trigger_device': 'motion-sensor accent',
  status: 'list-status accent',
  ir: 'remote accent',
  device: 'gesture-tap-button accent',
  sound: 'volume-high accent',
  led: 'led-on accent',
  mail: 'email-outline accent',
  push: 'cellphone-message accent',
  http: 'web accent',
  scenes: 'movie-open-outline accent',
  break: 'timer-sand accent',
  unknown: 'help-circle-outline offline',
};

/**
 * Here `then` and `then-always` share the straight arrow, unlike in `taskManager`, where `then`
 * forks. Copying entries from one table to the other would lose that difference.
 */
export const scenes: Family = {
  ...cardControls,
  scene: 'movie-open-outline accent',
  'then|then-always': 'arrow-right-circle-outline accent',
  device: 'gesture-tap-button accent',
  break: 'timer-sand accent',
};

/**
 * Does not spread `cardControls`, so pictures for adding or editing a schedule are not found in
 * this family. The two states are the same toggles as for tasks.
 */
export const schedules: Family = {
  schedule: 'radiator accent',
  schedule_active: toggle(true),
  schedule_inactive: toggle(false),
};

/** Plain controls and marks of all screens. */
export const common: Family = {
  add: 'plus ink',
  back: 'arrow-left ink',
  next: 'arrow-right ink',
  'arrow/left': 'arrow-left ink',
  arrow_left: 'chevron-left ink',
  arrow_right: 'chevron-right muted',
  arrow_up: 'chevron-up ink',
  arrow_down: 'chevron-down ink',
  delete: 'close ink',
  edit: 'pencil-outline ink',
  edit_2: 'pencil-outline muted',
  more_2: 'dots-vertical muted',
  move_1: button('arrow-up-down accent', 0.66),
  move_2: button('arrow-left-right accent', 0.66),
  help: 'help-circle-outline accent',
  refresh: 'refresh accent',
  undefined: 'help-rhombus-outline offline',
  warning: 'alert alarm',
  timeout: 'wifi-off warn',
  // Beside a charge it says what is measured, and alone it warns that there is little of it.
  battery: 'battery-outline warn',
  blocked: button('cancel offline', 0.66),
  effect: 'creation accent',
  db: 'ear-hearing ink',
  pressure: 'gauge ink',
  rain_today: 'weather-pouring cool',
  rain_yesterday: 'weather-pouring cool + history muted',
  'remote/remote-on': 'cloud-check-outline ok',
  'remote/remote-off': 'cloud-off-outline muted',
  'place/indoor': 'home-outline muted',
  'place/outdoor': 'pine-tree muted',
};

/** What the toolkit's controls are drawn with. */
export const controls: Family = {
  switch_on: toggle(true),
  switch_off: toggle(false),
  'radio/switch_on': 'check-circle accent',
  'radio/switch_off': 'checkbox-blank-circle-outline muted',
  check_in: 'checkbox-marked accent',
  check_out: 'checkbox-blank-outline muted',
  eye: 'eye-outline muted',
  eye_off: 'eye-off-outline muted',
  // Drawn by hand because the inner dot needs `onAccent` on top of `accent`. There is no outline,
  // so the disc spans exactly 1 to 23.
  point_slider: (c) =>
    `<circle cx="12" cy="12" r="11" fill="${c.accent}"/><circle cx="12" cy="12" r="4.2" fill="${c.onAccent}"/>`,
  ...series(
    [0, 1, 2, 3, 4],
    (points) => `password_bar_${points}`,
    (points) => ({
      width: 100,
      height: 10,
      pixels: 400,
      // Four bars at steps of 25.5 and 23.5 wide leave gaps of 2, and the last one ends at 76.5 +
      // 23.5 = 100, the full width. All filled bars share the tone of the score: with 3 points the
      // first three are `on` and the fourth is `line`. With 0 points no bar passes the test, so
      // the index -1 is never looked up. A fifth bar would need a new step, a new tone and a
      // longer list of scores.
      draw: (c) =>
        [0, 1, 2, 3]
          .map(
            (i) =>
              `<rect x="${i * 25.5}" y="2" width="23.5" height="6" rx="3" fill="${i < points ? c[(['alarm', 'warn', 'on', 'ok'] as const)[points - 1]!] : c.line}"/>`,
          )
          .join(''),
    }),
  ),
  'notices/info': 'information accent',
  'notices/success': 'check-circle ok',
  'notices/warning': 'alert warn',
  'notices/error': 'alert-octagon alarm',
  'favorites/active': 'star on',
  'favorites/inactive': 'star-outline ink',
  'help/warning': 'alert-circle-outline warn',
  'help/service': 'face-agent accent',
  'help/community': 'forum-outline accent',
};
