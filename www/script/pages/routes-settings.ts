/** The pages of the settings, of the weather and of the app itself. None of them is needed before somebody opens it. */
import { APP } from '../core/app';
import { text } from '../ui/markup';
import { addPages, type PageRow } from '../ui/page-table';

/**
 * A row holds the picture, the key of the title and a function that loads the view. The import
 * stands inside that function, so the code is fetched when the page is opened.
 */
const MSettingsThemePage: PageRow = [
  'settings/theme.png',
  'theme',
  async () => new (await import('./settings/theme')).MSettingsThemeView(),
];
/**
 * Asks for the place of the weather. The forecast below has the same picture and title but another
 * view.
 */
const MSettingsWeatherPage: PageRow = [
  'settings/weather.png',
  'weather',
  async () => new (await import('./weather/place')).MSettingsWeatherView(),
];

// The keys are the names by which screens are opened, so they have to match the callers letter by
// letter: "setting-weather" has no "s" where "settings-theme" has one. What a caller passes on
// reaches the loading function, as with chosen and next. The title of whatsnew is a function
// because it contains the app's version, which a plain key couldn't carry.
addPages({
  settings: ['menu/settings.png', 'settings', async () => new (await import('./settings/list')).MSettingsListView()],
  'gateway-select': [
    'settings/gateway.png',
    'gateway',
    async (chosen) => new (await import('./settings/gateway-tiles')).MUxaGatewayListView().setOnTileClick(chosen),
  ],
  'settings-theme': MSettingsThemePage,
  'setting-weather': MSettingsWeatherPage,
  forecast: [
    'settings/weather.png',
    'weather',
    async () => new (await import('./weather/forecast')).MWeatherForecastView(),
  ],
  'lang-settings': [
    'settings/lang.png',
    'language',
    async () => new (await import('./app/language')).MLangSettingsView(),
  ],
  about: ['settings/about.png', 'about', async () => new (await import('./app/texts')).MAboutView()],
  privacy: ['settings/privacy.png', 'privacy', async () => new (await import('./app/texts')).MPrivacyView()],
  imprint: ['settings/imprint.png', 'imprint', async () => new (await import('./app/texts')).MImprintView()],
  'factory-reset': [
    'settings/reset.png',
    'factory-reset',
    async () => new (await import('./app/reset')).MFactoryResetView(),
  ],
  support: [
    'settings/support.png',
    'contact_support',
    async () => new (await import('./app/support')).MContactSupportView(),
  ],
  whatsnew: [
    'settings/about.png',
    () => text('whatsnew', APP.version),
    async (next) => new (await import('./app/whatsnew')).MWhatsNew(next),
  ],
});
