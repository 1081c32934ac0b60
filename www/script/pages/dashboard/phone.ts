/** The dashboard of phones: tabs for home, sensors, favourites and calendar. */
import { XC } from '../../core/host';
import { View } from '../../core/view';
import { MPushHandler } from '../../services/account/push';
import { MWeatherHandler } from '../../services/weather';
import { Stage } from '../../ui/columns';
import { el } from '../../ui/dom';
import { onTouch } from '../../ui/touch';
import { MWeatherView } from '../../ui/weather';
import { MTabView } from '../../ui/widgets';
import { type Offered, offered, openEntry, present } from '../entries';
import { phoneTabs, tiles } from './entries';
import { DashboardTiles } from './tiles';

export class MPhoneDashboardView extends View {
  private readonly tabs = new MTabView<Offered>();
  /**
   * The base class has already set up the scope when this field is initialised, so the stage can
   * be tied to it here.
   */
  private readonly stage = new Stage(this.scope);

  render(container: HTMLElement): void {
    // The default for shows serves the home entry, which brings no view of its own. Each call
    // makes a new HomeView.
    this.tabs
      .setTabs(offered(phoneTabs))
      .setCallback(({ shows = () => new HomeView() }) => present(shows(), this.stage))
      .setActive(0);
    const content = el('div', { class: 'tab-content' });
    this.stage.render(content);
    this.tabs.render(container);
    container.append(content);
    // Swiping to the left goes on to the next tab, to the right back to the previous one. Only the
    // content listens, not the row of tabs.
    onTouch({ el: content, onSwipeL: () => this.tabs.next(), onSwipeR: () => this.tabs.prev() });
    // Only Android renews a phone's push id by itself.
    if (!XC.type || XC.type === 'Android') MPushHandler.refresh();
  }

  override onResume(): void {
    // The page resumes only the dashboard itself, so the call has to be passed on to the stage.
    this.stage.onResume();
  }
}

/** The weather, and the tiles that lead everywhere else. */
class HomeView extends View {
  render(container: HTMLElement): void {
    const home = el('div', { class: 'home-tab' });
    container.append(home);
    // Bound to this view's scope and not the dashboard's, so that the weather ends with the home
    // view.
    new MWeatherView({ container: home, source: new MWeatherHandler(), scope: this.scope });
    new DashboardTiles(this.scope, tiles(), openEntry).render(home);
  }
}
