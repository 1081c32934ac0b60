// Every picture that the app can ask for, by its path.

import type { Theme } from './colours';
import { art, type Family, type Look, type Sheet } from './kit';
import { logo, migration, setup, sign } from './setup';
import { shades } from './shades';
import { sliders } from './sliders';
import { deviceButtons } from './table-buttons';
import { deviceIcons, deviceTypes } from './table-devices';
import * as screens from './table-screens';
import { animations, vendors } from './vendors';
import { dashboardWeather, sunIcons, windIcons } from './weather';
import { colourWheel } from './wheel';

/** Icons are shown at up to 64 CSS pixels, on displays that have three dots to each. */
const iconPixels = 192;

/** Families by folder; these exist once for each theme. */
const themed: Record<string, Family> = {
  '': { ...screens.controls, ...shades, logo, logo_icon: sign },
  'icons/': screens.common,
  'icons/rooms/': screens.rooms,
  'icons/devicetypes/': deviceTypes,
  'icons/wind/': windIcons,
  'icons/sun/': sunIcons,
  'buttons/': deviceButtons,
  'dashboard/': screens.dashboard,
  'dashboard/weather/': dashboardWeather,
  'menu/': screens.menu,
  'settings/': { ...screens.settings, zireridi_migration2: migration },
  'alarm/': screens.alarm,
  'taskmanager/': screens.taskManager,
  'scenes/': screens.scenes,
  'heating_schedule/': screens.schedules,
  'gateway_einrichten/': setup,
  'shading-slider/': sliders,
  'vendors/': vendors,
};
for (const [folders, family] of Object.entries(deviceIcons))
  for (const folder of folders.split('|')) themed[`icons/${folder}/`] = { ...themed[`icons/${folder}/`], ...family };

/** The same in every theme. */
const shared: Record<string, Family> = {
  '': { colorwheel: colourWheel },
};

export interface Picture {
  /** Below the folder of a theme, or for a shared picture below "images". */
  file: string;
  shared: boolean;
  /** More than one for an animation. */
  frames: Sheet[];
}

const sheet = (look: Look | Sheet): Sheet =>
  typeof look === 'object' ? look : { width: 24, height: 24, pixels: iconPixels, draw: art(look) };

function list(families: Record<string, Family>, isShared: boolean): Picture[] {
  return Object.entries(families).flatMap(([folder, family]) =>
    Object.entries(family).flatMap(([names, look]) =>
      names.split('|').map((name) => ({ file: `${folder}${name}.png`, shared: isShared, frames: [sheet(look)] })),
    ),
  );
}

export const pictures: Picture[] = [
  ...list(themed, false),
  ...list(shared, true),
  ...Object.entries(animations).map(([name, frames]) => ({ file: `vendors/${name}.gif`, shared: false, frames })),
];

/** The paths in the form in which screens ask for them: "icons/add.png", "./images/colorwheel.png". */
export const picturePaths = (): string[] => pictures.map(({ file, shared }) => (shared ? `./images/${file}` : file));

/** Where a picture lies below "images". */
export const place = (picture: Picture, theme: Theme): string =>
  picture.shared ? picture.file : `${theme}/${picture.file}`;
