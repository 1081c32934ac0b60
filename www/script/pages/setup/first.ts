/** The steps before a gateway's own: which model it is, and how the app is to look. */

import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { MAccountHandler } from '../../services/account';
import { MGateway } from '../../services/gateway';
import { illustration, type SheetButton, sheet, sheetButtons } from '../../services/joining';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';
import { tap } from '../../ui/touch';
import { MListView, MSwitchView } from '../../ui/widgets';
import { SetupStep } from './step';

/**
 * Draws the two steps that come before those of a model: the choice of the model and the choice of
 * the theme. A chosen model is handed to the page, which then puts the steps for cable or Wi-Fi
 * behind the leading ones. The theme step changes the theme at once through MUI and keeps nothing
 * of its own. Loading a configuration and logging out are offered beside the models only if the
 * setup wasn't opened for one.
 */
const K2_PLUS = 'EA';

export class IndexStepView extends SetupStep {
  render(container: HTMLElement): void {
    const models = el('div', { class: 'setup-models' });
    new MListView()
      .setList(offeredModels())
      .setAutoScroll(false)
      .setCallback(({ value }) => {
        // Has to come before nextStep. With a single theme this step is the only one in the page's
        // list until the model's steps are added, and nextStep would find nothing to open.
        this.page.setSetupSteps(String(value));
        this.page.nextStep();
      })
      .render(models);
    const logo = el('img', { class: 'setup-logo', src: MUI.icon('logo.png'), alt: CFG.defaults.appName });
    container.append(sheet(logo, el('h2', null, text('setup_select_gateway')), models, this.otherWays()));
  }

  /** Who sets a further gateway up has a configuration and stays logged in. */
  private otherWays(): HTMLElement | null {
    if (this.page._gatewayType) return null;
    const load: SheetButton = {
      text: 'load_config',
      id: 'load-cfg-btn',
      isQuiet: true,
      run: () => openScreen('load-config'),
    };
    return sheetButtons(load, { text: 'logout', id: 'logout', isQuiet: true, run: logout });
  }
}

/** The K2+ doesn't work together with other gateways. */
function offeredModels(): { text: string; icon: string; value: string }[] {
  // In Kx mode a model with version "EA" is left out even if it is active; otherwise `isActive`
  // alone decides.
  const isKxMode = MGateway.isKxMode();
  return Object.entries(CFG.gateways)
    .filter(([, { isActive, version }]) => isActive && !(isKxMode && version === K2_PLUS))
    .map(([value, { name, hasWifi }]) => ({
      text: name,
      icon: `gateway_einrichten/gateway_${hasWifi ? 'wlan' : 'lan'}.png`,
      value,
    }));
}

function logout(): void {
  new MAccountHandler().logout();
  APP.startUI();
}

/**
 * Each name is the key for MUI and also makes the id, the picture and the label: "dark" gives
 * theme-dark, theme_dark and DARK.
 */
const THEMES = ['ovu', 'dark', 'light'];

export class ThemeChoiceStepView extends SetupStep {
  render(container: HTMLElement): void {
    const boxes = new Map(THEMES.map((theme) => [theme, new MSwitchView()]));
    // Goes by the theme that is really set, so exactly the box that matches it is ticked and the
    // others are cleared.
    const mark = (): void => {
      for (const [theme, box] of boxes) box.setValue(theme === MUI.getTheme());
    };
    const choices = [...boxes].map(([theme, box]) => {
      const choice = el('div', { class: 'theme-choice', id: `theme-${theme}` }, illustration(`theme_${theme}`));
      // The box only shows the state. The tap belongs to the whole choice, picture included.
      box.setType('checkbox').disableUserControl().setLabel(theme.toUpperCase()).render(choice);
      return tap(choice, () => {
        // A tap on the current theme doesn't set it again.
        if (theme !== MUI.getTheme()) MUI.setTheme(theme);
        mark();
      });
    });
    // Ticks the current theme before the first tap.
    mark();
    const next: SheetButton = { text: 'next', id: 'vantrelId-setup-theme-nextBtn', run: () => this.page.nextStep() };
    const place = el('div', { class: 'theme-choices' }, ...choices);
    container.append(sheet(el('h2', null, text('choose_theme')), place, sheetButtons(next)));
  }
}
