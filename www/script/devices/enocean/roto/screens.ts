/** Detail and settings of Roto's window drive, with its ventilation programme. */
import { isKnown } from '../../../core/records';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { ControlScreen } from '../../kit/details';
import { infoRow, type SettingsRow } from '../../kit/settings';
import { isTrue } from '../../state-control';
import { radioLevel } from '../setting-rows';
import { KeepingSettingsView, keptRow } from '../settings/keeping';
import { Programme } from './programme';
import { OPEN_STOP_CLOSE } from './rows';

/**
 * The ventilation programme sits in a form below the buttons. A single Programme draws the fields,
 * checks that they are complete and holds the states to write, while this screen only sends.
 */
export class MRotoETecDetailView extends ControlScreen {
  protected override readonly failure = 'request_error';
  private readonly programme = new Programme(() => this.store());

  protected renderControls(root: HTMLElement): void {
    const controls = this.addLine(root, text('controls'));
    controls.classList.add('device-modes');
    for (const [face, command] of OPEN_STOP_CLOSE) {
      this.addButton(controls, `buttons/${face}.png`, () => this.send(command));
    }
    this.addAiring(this.addLine(root, text('auto_ventilation')));
    const form = new MFormBuilder();
    // Programme gets its way of following states handed in: here the screen's own follow, in the
    // settings row the form's. That lets the same fields serve both places.
    this.programme.render(form, (state, draw) => this.follow(state, draw));
    form.appendTo(root);
  }
  /** Pauses the programme unless the drive says that it isn't running. */
  private addAiring(container: HTMLElement): void {
    // Shared by the button and the follower below, so a press acts on what was told last. While it
    // is true, a press passes false with 'deactivate', otherwise true with 'activate'.
    let isOn = true;
    const airing = this.addButton(container, 'icons/player/pause.png', () =>
      this.set('function', !isOn, isOn ? 'deactivate' : 'activate'),
    );
    this.follow('function', (value) => {
      isOn = !isKnown(value) || isTrue(value);
      airing.updateImg(`icons/player/${isOn ? 'pause' : 'play'}.png`);
    });
  }
  /**
   * An incomplete programme sends nothing and shows nothing. The states are written and the
   * success is told only in the callback of the command, so the app doesn't show a programme
   * before that.
   */
  private store(): void {
    const ext = this.programme.complete();
    const { states } = this.programme;
    if (!ext) return;
    this._states.exec({ value: 'setFunction', ext }, () => {
      for (const [name, value] of Object.entries(states)) this._states.set(name, value);
      MNoty.success(text('saved_e_drive_automatic'));
    });
  }
}

/** A drive that was just taught in has no programme yet. */
const programme = (): SettingsRow => {
  // One instance for both functions below: send reads what the user entered in the fields that
  // were drawn from it.
  const chosen = new Programme();
  return {
    when: (_info, { isNew }) => !isNew,
    fields(form) {
      form.builder.addHeading({ text: text('t_automatic_programm') });
      chosen.render(form.builder, (state, draw) => form.follow(state, draw));
    },
    async send(form) {
      // Choosing no programme counts as done and sends nothing, whereas an incomplete one gives
      // false. Otherwise the result is that of the command.
      if (chosen.isNone) return true;
      const ext = chosen.complete();
      if (!ext) return false;
      const isSaved = await busy(text('pleasewait'), () => form.exec('setFunction', ext));
      if (isSaved) MNoty.success(text('saved_e_drive_automatic'));
      else MNoty.error(text('request_error'));
      return isSaved;
    },
  };
};

export class METecDriveSettingsView extends KeepingSettingsView {
  /**
   * Must stand above rows: fields are initialised in order, and keptRow(this.kept) would get
   * undefined otherwise. Both have to hold the same object, because its programme lives inside it.
   */
  protected readonly kept = programme();
  protected override readonly rows = [
    radioLevel(),
    infoRow({ label: 'tilt_counter', of: 'tilt_counter' }),
    infoRow({ label: 'error', of: 'error', write: (value) => text(`roto_${value}`) }),
    keptRow(this.kept),
  ];

  override render(root: HTMLElement): void {
    // The rows are rendered before the drive is asked, and nothing here waits for the outcome.
    super.render(root);
    // The drive tells its counters when it is asked for service.
    void this.form.exec('service');
  }
}
