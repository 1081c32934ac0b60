/** The self-calibration of a shade: it runs from end to end, and tells by a state when it is done. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { Scope } from '../../core/scope';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MButtonView } from '../../ui/widgets';
import type { SettingsForm } from '../settings/form';
import { tellDevice } from './configuration';

/** Not every device reports by itself, so it is asked. */
const ASKED_EVERY = 4000;
/** No shade takes longer. */
const LONGEST = 180_000;
const NOT_SUPPORTED = '01000B';

export class Calibration {
  private readonly start = new MButtonView().setText(text('calibrationStart')).setCallback(() => void this.begin());
  private readonly stop = new MButtonView().setText(text('calibrationStop')).setCallback(() => void this.end());
  private readonly progress = el(
    'div',
    { role: 'status' },
    el('img', { class: 'spin', src: MUI.icon('icons/refresh.png'), alt: '' }),
    el('span', null, text('calibrationInProgress'), ' ...'),
  );
  /** There while the shade runs. */
  private running?: Scope;

  /** `finished` shows the times that the device has found. */
  constructor(
    private readonly form: SettingsForm,
    private readonly finished: () => Promise<void>,
  ) {}

  add(): void {
    const place = el('div', { class: 'shade-calibration' });
    this.start.render(place);
    this.stop.render(place);
    place.append(this.progress);
    this.form.builder.addCustom(place);
    this.draw();
  }
  private draw(): void {
    this.start.show(!this.running);
    this.stop.show(!!this.running);
    this.progress.hidden = !this.running;
  }

  private async begin(): Promise<void> {
    const [error] = await tellDevice(this.form, 'calibrationStart');
    if (this.form.scope.ended) return;
    if (error) {
      const isUnable = error.code === NOT_SUPPORTED;
      return MNoty.warning(text(isUnable ? 'calibrationNotSupported' : 'error_general'));
    }
    this.follow();
  }
  private async end(): Promise<void> {
    const [error] = await tellDevice(this.form, 'calibrationStop');
    if (this.form.scope.ended) return;
    if (error) MNoty.warning(text('error_general'));
    else this.rest();
  }
  private rest(): void {
    this.running?.end();
    this.running = undefined;
    this.draw();
  }

  private follow(): void {
    const { device, scope } = this.form;
    this.running?.end();
    const running = scope.child();
    this.running = running;
    this.draw();
    const heard = (name: string, value?: unknown): void => {
      if (name !== 'calibration' || value !== false) return;
      this.rest();
      void this.finished().then(() => MNoty.success(text('calibrationCompleted')));
    };
    running.add(CommandHandler.subscribeForDevice(device, heard));
    const read = (): void => CommandHandler.getStatesForDevice(device);
    read();
    running.every(ASKED_EVERY, read);
    running.after(LONGEST, () => this.rest());
  }
}
