/**
 * The setup of a gateway, from its box to the app, one thing a step. As the first page of the app it ends at the
 * dashboard; opened from another screen it leads back there.
 */
import type { FoundGateway } from '../../../modules/gateway/wire';
import type { GatewayModel, GatewayModelKey } from '../../core/config';
import { CFG } from '../../core/config';
import type { GatewayInfo } from '../../core/records';
import { Scope } from '../../core/scope';
import type { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { searching } from '../../services/joining';
import { searchNetwork } from '../../services/search';
import { MStartUpHandler } from '../../services/startup';
import { el } from '../../ui/dom';
import { drawWayOut, iconButton, MHeaderView } from '../../ui/header';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler, type Page } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MStepsView } from '../../ui/widgets';
import { ProStepView1, ProStepView2, ProStepView3 } from './cable';
import { IndexStepView, ThemeChoiceStepView } from './first';
import { KxStepView4, KxStepView5, KxStepView6 } from './home';
import { MSetupProgressView } from './progress';
import { KxStepView1, KxStepView2, KxStepView3 } from './wifi';

export const SETUP = 'setup';

type Step = new (page: MSetupPage) => View & { canBack?(): boolean };

/** Steps before the model's own ones. The bar doesn't count them. */
const LEADING: Step[] = [IndexStepView, ThemeChoiceStepView];
const BY_CABLE: Step[] = [ProStepView1, ProStepView2, ProStepView3];
const BY_WIFI: Step[] = [KxStepView1, KxStepView2, KxStepView3, KxStepView4, KxStepView5, KxStepView6];

const stepsOf = (model: string): Step[] =>
  CFG.gateways[model as GatewayModelKey]?.hasWifi === false ? BY_CABLE : BY_WIFI;
const isLeading = (step: Step): boolean => LEADING.includes(step);

export class MSetupPage implements Page {
  _ui?: { $root: HTMLElement };
  readonly scope = new Scope();
  /** What lies below the header, and is covered while a step waits. */
  readonly area = el('main', { class: 'setup' });

  /** What the steps hand on. The password and the network belong to the gateway that is being set up. */
  _gatewayType?: string;
  gateway: FoundGateway | null = null;
  newGateway: GatewayInfo | null = null;
  gwPwd = '';
  ssid = '';

  private _steps: Step[];
  private _step = 0;
  private readonly backArrow = iconButton('icons/back.png', MUI.text('back'), () => this.goBack());
  private readonly progress = new MSetupProgressView();
  private readonly steps = new MStepsView(this.scope).setCallback(({ action }) => {
    if (action !== 'add') this.isSliding = false;
  });

  /**
   * Without a model key it is the app's first page. With `_setupBackup` another screen goes on with the gateway, and
   * the setup stores nothing.
   */
  constructor(
    private readonly gwType?: string,
    readonly _setupBackup?: () => void,
  ) {
    this._gatewayType = gwType;
    if (!gwType) this._steps = CFG.ui.themes.length > 1 ? [...LEADING] : [IndexStepView];
    else this._steps = MGateway.isKxMode() ? [IndexStepView] : stepsOf(gwType);
    MPageHandler.add(SETUP, this, !gwType);
  }

  onStart(): void {
    const root = this._ui?.$root;
    const First = this._steps[0];
    if (!root || !First) return;
    if (this.gwType) new MHeaderView({ icon: 'settings/gateway.png', title: text('add_gateway') }).render(root);
    const bar = el('nav', { class: 'setup-bar' }, this.backArrow);
    this.progress.render(bar);
    this.area.append(bar);
    this.area.classList.toggle('is-first-page', !this.gwType);
    root.append(this.area);
    this.steps.render(this.area);
    this.drawBar();
    this.steps.add(new First(this));
  }

  /** Nothing can be tapped while a step slides in: the second of two taps was meant for the step before. */
  private get isSliding(): boolean {
    return this.area.inert;
  }
  private set isSliding(on: boolean) {
    this.area.inert = on;
  }

  get model(): GatewayModel | undefined {
    return CFG.gateways[this._gatewayType as keyof typeof CFG.gateways];
  }
  get isAtFirstStep(): boolean {
    return this._step === 0;
  }

  /** The model's steps take the place of those of a model that was chosen before. */
  setSetupSteps(model: string): void {
    this._gatewayType = model;
    this._steps = [...this._steps.filter(isLeading), ...stepsOf(model)];
  }

  /** False when a second tap comes while the step that the first one has opened slides in. */
  nextStep(): boolean {
    const Next = this._steps[this._step + 1];
    if (this.isSliding || !Next) return false;
    this.enter(this._step + 1, () => new Next(this));
    return true;
  }

  /** A gateway that is in the home's network already needs only the last step. */
  takeOver(found: FoundGateway): void {
    if (!this.isSliding) this.enter(this._steps.length - 1, () => new KxStepView6(this, found));
  }

  private enter(index: number, make: () => View): void {
    this.isSliding = true;
    this.goTo(index);
    this.steps.add(make()).next();
  }

  restart(): void {
    if (this.isSliding) return;
    Object.assign(this, { gateway: null, newGateway: null, gwPwd: '', ssid: '' });
    this.isSliding = !!this.steps.setStep(0);
    this.goTo(0);
  }

  private goBack(): void {
    if (this.isSliding) return;
    const current = this.steps.getCurrent()?.view as InstanceType<Step> | undefined;
    this.isSliding = current?.canBack?.() !== false && !!this.steps.prev();
    this.goTo(this._step - Number(this.isSliding));
  }

  private goTo(index: number): void {
    this._step = index;
    MNoty.clear();
    this.drawBar();
  }

  /** The gateways of the chosen model in the phone's network. */
  async discoverGateways(milliseconds: number): Promise<FoundGateway[]> {
    const found = await busy(searching(), () => searchNetwork(milliseconds, this.scope), this.area);
    return found.filter(({ HWV }) => HWV === this.model?.version);
  }

  /** Steps from which there is no way back hide the arrow; it keeps its place. */
  showPrevBtn(on: boolean): void {
    this.backArrow.style.visibility = on ? 'visible' : 'hidden';
    drawWayOut(this.area, on);
  }
  showProgress(on: boolean): void {
    if (on) this.progress.show();
    else this.progress.hide();
  }

  private drawBar(): void {
    const leading = this._steps.filter(isLeading).length;
    const position = this._step - leading + 1;
    this.showPrevBtn(this._step > 0);
    this.showProgress(position > 0);
    if (position > 0) this.progress.setStepsCount(this._steps.length - leading).setProgress(position);
  }

  finish(): void {
    if (this.gwType) MPageHandler.back();
    if (this._setupBackup) return this._setupBackup();
    // A further gateway, too, gets its cloud access and its alarm at once.
    MStartUpHandler.update();
    if (!this.gwType) openScreen('dashboard');
  }
}
