/** The detail screens of HAUTAU drives and fans, and the settings of both. */
import { CommandHandler } from '../../../modules/commandhandler';
import { isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { MTextBtnView } from '../../ui/buttons';
import { el } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { imageButton } from '../buttons';
import { ControlScreen, modeLines } from '../kit/details';
import { addStateList, type StateLine } from '../kit/lan/state-list';
import type { SettingsRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';
import { saysYes } from '../state-control';
import { errorList, errorsIn } from './errors';
import { isVentra302, tellsBlocked } from './kinds';

const BLOCKED = '"PowerCutOff"';

/** Lists what is wrong with a drive, and goes once nothing is. */
export class MHautauDriveDetailView extends ControlScreen {
  private readonly states = tellsBlocked(this._device.info) ? ['error', 'blocked'] : ['error'];
  private readonly list = errorList(() => CommandHandler.getStatesForDevice(this._device));
  private hasLeft = false;

  protected renderControls(root: HTMLElement): void {
    root.append(this.list.element);
    for (const state of this.states) this.follow(state, () => this.renderErrors());
  }
  private renderErrors(): void {
    const [error = '?', blocked = '?'] = this.states.map((state) => this._states.get(state));
    const errors = [...errorsIn(error), ...(saysYes(blocked) ? [BLOCKED] : [])];
    this.list.show(errors);
    // A screen is drawn before its page is open, and only an open page can be left.
    if (!errors.length) this.scope.after(0, () => this.leave());
  }
  /** Another page may lie over this one by now, or the drive may have reported something after all. */
  private leave(): void {
    const isOnTop = MPageHandler.current()?.page.scope === this.scope;
    if (this.hasLeft || !isOnTop || !this.list.element.hidden) return;
    this.hasLeft = true;
    MPageHandler.back();
  }
}

const hours = (part: number) => (runtime: StateValue) =>
  `${(isKnown(runtime) && String(runtime).split(',')[part]?.trim()) || '?'} h`;
const RUN_TIMES: readonly StateLine[] = [
  { state: 'filter', name: 'filter', picture: 'icons/window_fan/filter_change.png', write: (life) => `${life} %` },
  ...(['level_standby', 'level1', 'level2', 'level3'] satisfies TextKey[]).map((name, part) => ({
    state: 'runtime',
    name,
    picture: `icons/code/${part}.png`,
    write: hours(part),
  })),
];

const keyPicture = (keys: StateValue): string =>
  isKnown(keys) ? `icons/sensors/${saysYes(keys) ? 'unlocked' : 'locked'}.png` : 'icons/undefined.png';

export class MHautauFanDetailView extends ControlScreen {
  protected override readonly failure = 'error_ip_device_not_reachable';
  private readonly isLarge = isVentra302(this._device.info);

  protected renderControls(root: HTMLElement): void {
    const levels = this.isLarge ? [1, 2, 3, 4] : [1, 2, 3];
    this.addModes(root, {
      state: 'state',
      lines: modeLines('icons/zahlen', levels, { ending: '-active' }),
      command: 'level',
      chosen: Number,
    });
    const buttons = el('div', { class: 'device-buttons' });
    root.append(buttons);
    if (this.isLarge) this.addLevelButton(buttons, 'auto', 5);
    this.addLevelButton(buttons, 'standby', 0);
    this.addKeyLock(root);
    const errors = errorList(() => CommandHandler.getStatesForDevice(this._device));
    root.append(errors.element);
    this.follow('error', (error) => errors.show(errorsIn(error)));
    addStateList(root, RUN_TIMES, (state, draw) => this.follow(state, draw), 'runtimes');
  }
  private addLevelButton(container: HTMLElement, name: TextKey, level: number): void {
    const button = new MTextBtnView()
      .setText(text(name))
      .setCallback(() => this.send('level', level))
      .render(container);
    this.follow('state', (state) => {
      if (String(state) === String(level)) button.addClass('chosen');
      else button.removeClass('chosen');
    });
  }
  private addKeyLock(root: HTMLElement): void {
    const toggle = (): void => this.send(saysYes(this._states.get('keys')) ? 'disableKeys' : 'enableKeys');
    const line = el('div', { class: 'device-buttons' });
    root.append(line);
    const button = imageButton(keyPicture('?')).setCallback(toggle).render(line);
    new MTextBtnView().setText(text('status_keylock')).setCallback(toggle).render(line);
    this.follow('keys', (keys) => void button.updateImg(keyPicture(keys)));
  }
}

/** What the device reported last: a filter that is due, and what is wrong. */
const reports: SettingsRow = {
  fields(form) {
    const errors = errorsIn(form.state('error'));
    const lines = [
      ...(form.info.type === 'fan' && saysYes(form.state('change')) ? [text('dev_filter_change')] : []),
      ...(errors.length ? [join(text('dev_reports_err'), ': ', errors.join(', '))] : []),
    ];
    if (!lines.length) return;
    const list = el('div', null, ...lines.map((line) => el('p', null, el('strong', null, line))));
    form.builder.addInfo(list, text('devinfo'));
  },
};

export class MHautauSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [reports];
}
