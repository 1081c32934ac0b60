/** Connects the account to an outside cloud: which one, what it needs to know, and the user's permission there. */
import type { ModulesInfo } from '../../../modules/cloudservice';
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { type MCloudConnection, MCloudHandler } from '../../services/cloud';
import { areaOf } from '../../services/joining';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { drawWayOut, iconButton } from '../../ui/header';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { MListView, MStepsView } from '../../ui/widgets';
import { drawRetry } from '../retry';
import { AuthView } from './authorization';
import { type Cloud, cloudOf, connectionsTo, type FoundClouds, readHosts } from './clouds';
import { HomematicInfoView, InfoView } from './information';

export class MAddCloudConnectionView extends View {
  /**
   * The wizard is one page with a stack of steps: `IndexView` comes first, then perhaps an
   * information step, then `AuthView` and at last `SuccessView`. The steps get the wizard itself,
   * or a callback into it, and add their successors through `addStepView`.
   */
  private readonly steps = new MStepsView(this.scope).setCallback(() => this.drawArrows());
  private readonly back = iconButton('icons/back.png', MUI.text('back'), () => this.steps.prev());
  private readonly next = iconButton('icons/next.png', MUI.text('next'), () => this.leave());
  /**
   * The fields are set from top to bottom, so both buttons must stand above this line.
   */
  private readonly arrows = el('nav', null, this.back, this.next);
  /**
   * Set once, by `finish`. From then on the way back is closed and the forward arrow leaves the
   * wizard.
   */
  private isDone = false;

  render(root: HTMLElement): void {
    root.classList.add('cloud-wizard');
    root.append(this.arrows);
    this.steps.render(root).add(new IndexView(this));
  }
  addStepView(step: View): void {
    this.steps.add(step).next();
    this.drawArrows();
  }
  /**
   * For work that ends late: the user may have gone back a step or left the wizard in the
   * meantime.
   */
  isCurrent(step: View): boolean {
    return !this.scope.ended && this.steps.getCurrent()?.view === step;
  }
  /** A hidden arrow keeps its room beside the other one. */
  private drawArrows(): void {
    // There are three states. On the first step the whole bar is hidden, on a later one only the
    // back arrow shows, and after success only the forward arrow. The success step does have a
    // predecessor, so `hasPrev` alone wouldn't close the way back.
    const goesBack = this.steps.hasPrev() && !this.isDone;
    this.arrows.hidden = !goesBack && !this.isDone;
    this.back.style.visibility = goesBack ? 'visible' : 'hidden';
    drawWayOut(this.arrows, goesBack);
    this.next.style.visibility = this.isDone ? 'visible' : 'hidden';
  }
  private leave(): void {
    if (!this.scope.ended) MPageHandler.back();
  }

  /** What a cloud needs before the user allows the connection. */
  getInfoView(type: string, domain?: string): View | null {
    // The step for the permission is built only when the user goes on, because for `homematic` it
    // needs the number typed before. The other types pass no parameters.
    const proceed = (parameters?: { sgtin: string }): void =>
      this.addStepView(new AuthView(type, this, domain, parameters));
    if (type === 'hue') return new InfoView('hue_auth_info', () => proceed());
    if (type === 'openweathermap') return new InfoView('openweathermap_auth_info', () => proceed());
    return type === 'homematic' ? new HomematicInfoView((sgtin) => proceed({ sgtin })) : null;
  }

  /** The connection stands, whatever the user is looking at by now. */
  finish({ type }: MCloudConnection, step: View): void {
    MNoty.succeeded(type);
    // If the user has moved on, no success step is pushed at him, but the update below still runs.
    if (this.isCurrent(step)) {
      // Must come before `addStepView`, which draws the arrows from this value.
      this.isDone = true;
      this.addStepView(new SuccessView(type));
    }
    // The event waits for the updated record and stays away when none comes back, so listeners
    // don't run on an old one.
    new MCloudHandler().updateCloudGateway((record) => record && MEvents.trigger(MEvents.CLOUD_CONNECTION_ADDED));
  }
}

/** The clouds that the account isn't connected to yet. */
class IndexView extends View {
  /**
   * Kept from the last load, because `choose` needs the host of the picked cloud later.
   */
  private hosts: ModulesInfo | null = null;
  private readonly list = new MListView<Cloud>();

  constructor(private readonly wizard: MAddCloudConnectionView) {
    super();
  }
  render(root: HTMLElement): void {
    void this.load(root);
  }
  private async load(root: HTMLElement): Promise<void> {
    // A retry comes through here again and must clear its own button first.
    root.replaceChildren();
    const waiting = text('cloud_conn_load_available');
    const { clouds, hasFailed } = await busy(waiting, () => this.available(), areaOf(root));
    if (this.scope.ended) return;
    if (hasFailed) MNoty.about(this).warning(text('t_error_getting_cloud_connection'));
    else MNoty.succeeded(this);
    // With no cloud to offer, a failure has to be ruled out before the user is told that there are
    // no more. If some were found, they are offered in spite of the warning.
    if (!clouds.length && hasFailed) return drawRetry(root, () => void this.load(root));
    if (!clouds.length) return void new MFormBuilder().addInfo(text('t_no_more_cloud_connections')).appendTo(root);
    this.onResume();
    this.list
      .setList(clouds)
      .setCallback(({ type }) => this.choose(type))
      .render(root);
  }
  override onResume(): void {
    this.list.fireCallbackOnce();
  }
  /** In the order in which they answer. */
  private async available(): Promise<FoundClouds> {
    const hosts = await readHosts();
    this.hosts = hosts;
    if (!hosts) return { clouds: [], hasFailed: true };
    const free: FoundClouds = { clouds: [], hasFailed: false };
    // A cloud that couldn't be asked isn't offered, as it may be connected already; it only sets
    // `hasFailed`.
    const ask = async ({ type }: { type: string }): Promise<void> => {
      const connections = await connectionsTo(type, hosts);
      if (!connections) free.hasFailed = true;
      else if (!connections.length) free.clouds.push(cloudOf(type));
    };
    // Only active clouds are offered. They are asked all at once, and each is added when its own
    // answer comes, so the order can differ from one load to the next.
    await Promise.all(CFG.cloudConnections.filter(({ active }) => active).map(ask));
    return free;
  }
  private choose(type: string): void {
    const domain = this.hosts?.[type]?.domain;
    // `getInfoView` gives null for a type that needs no preparation, and the user goes straight to
    // the permission.
    this.wizard.addStepView(this.wizard.getInfoView(type, domain) ?? new AuthView(type, this.wizard, domain));
  }
}

class SuccessView extends View {
  constructor(private readonly type: string) {
    super();
  }
  render(root: HTMLElement): void {
    const picture = el('img', { class: 'cloud-success', src: MUI.icon('settings/check.png'), alt: '' });
    new MFormBuilder()
      .addCustomElement(picture)
      .addInfo(text('add_cloud_conn_success', this.type === 'enet' ? 'ENET' : MUI.text(this.type)), undefined, true)
      .appendTo(root);
  }
}
