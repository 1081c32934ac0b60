/** The fan's lamps, its external key, its errors, and the way back to how it was sold. */
import type { FanAnswer } from '../../../../modules/lan/gealan';
import { SystemData } from '../../../../modules/systemdata';
import { MViewDlg } from '../../../ui/dialogs';
import { MFormBuilder } from '../../../ui/forms';
import { type Markup, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { confirmed } from '../../confirm';
import { askFan } from '../fans';
import { IDENTIFY } from '../name';
import { trueOnceDone } from '../view';
import { withNumber } from './information';
import { drawMenu, FanDeviceScreen, FanScreen, SETTINGS_ICON } from './screen';

/**
 * Draws a menu that leads to the screens for lamps and errors, and that switches the external key
 * or resets the fan without leaving the page. The lamps screen draws its form at once, draws it
 * again with the fan's answer, and on saving checks the input before it sends anything. The error
 * screen reads the status once and builds its form from that. Failed requests come back from the
 * inherited helpers as null or false, so success is told only after testing the result.
 */
export class MGealanDeviceAdvancedView extends FanDeviceScreen {
  protected draw(): void {
    const { device, fan } = this;
    drawMenu(this.root, this.scope, [
      { text: 'led', icon: SETTINGS_ICON, page: 'deviceled', view: () => new MGealanDeviceLEDView(device, fan) },
      { text: 'externalKey', icon: SETTINGS_ICON, run: () => void this.askForKey() },
      { text: 'fanError', icon: SETTINGS_ICON, page: 'deviceerror', view: () => new MGealanDeviceErrorView(fan) },
      { text: 'factory-reset', icon: 'icons/refresh.png', run: () => void this.reset() },
    ]);
  }

  private async askForKey(): Promise<void> {
    const read = () => askFan(this.fan, 'readCommon');
    // The switch has to open in the position the fan reports. If that can't be read, no dialog
    // opens, so no guessed position can be saved.
    const common = await this.attempt('errorFanReadCommon', read, null);
    if (!common) return;
    const form = new MFormBuilder();
    form.addSwitch({ name: 'key', label: text('activateExternalKey'), value: common.ExtKey_Active === 'yes' });
    // The form gives the switch back as text, so it is compared with the word and not used as a
    // boolean: the text "false" would count as true.
    const isOn = (): boolean => form.getValue('key') === 'true';
    const dialog = new MViewDlg({ render: (place) => form.appendTo(place), getData: isOn })
      .setTitle(text('externalKey'))
      .setOkText(text('save'))
      .showCancel()
      .setCallback((on: boolean) => void this.setKey(on))
      .show();
    // The dialog goes away together with the screen that opened it.
    this.scope.onEnd(() => dialog.hide());
  }
  private async setKey(on: boolean): Promise<void> {
    if (await this.command('setExtKeyActive', [on], 'errorFanSetExtKey')) MNoty.success(text('success_general'));
  }

  private async reset(): Promise<void> {
    const look = { title: text('factory-reset'), deletes: true };
    if (!(await confirmed(text('fanResetWarning'), text('fanDoReset'), text('cancel'), look))) return;
    if (await this.command('resetData')) MNoty.success(text('fanResetDone'));
  }
}

// The lamps

interface LedForm {
  /**
   * The three numbers come from typed text and may be NaN until validate has passed them.
   */
  intensity: number;
  timeout: number;
  isReversed: boolean;
  /**
   * Six lower-case hex digits without a leading sign, as in "0000ff".
   */
  colour: string;
  duration: number;
}

/**
 * The upper limit of both the timeout and the duration. Their lower limits differ: the timeout may
 * be 0, the duration starts at 1.
 */
const LONGEST = 32_767;
const BRIGHTEST = 30;
const COLOUR = /^[\da-f]{6}$/;

/**
 * Both ends belong to the range, so 30 passes as intensity and 31 doesn't. NaN fails, because each
 * comparison with it is false.
 */
const isWithin = (value: number, least: number, most: number): boolean => value >= least && value <= most;

export class MGealanDeviceLEDView extends FanDeviceScreen {
  /**
   * Replaced at each drawing, so that getFormData reads the form that stands on the page.
   */
  private form = new MFormBuilder();

  protected draw(): void {
    // The page has a form before the fan answers. If the read fails, this one stays, with colour
    // and duration from the app's record.
    this.drawForm({});
    void this.load();
  }
  private drawForm({ Dimm, Timeout, ReverseDirection }: FanAnswer<'readLED'>) {
    const { identify_rgb = IDENTIFY.colour, identify_duration = IDENTIFY.seconds } = this.device.info;
    // The name serves as field name and as text key: "led_timeout" takes its label from
    // led_timeout and the line below it from led_timeout_desc.
    const number = (name: 'led_intensity' | 'led_timeout' | 'led_identify_duration', min: number, max: number) => ({
      name,
      type: 'number',
      label: text(name),
      subLabel: text(`${name}_desc`),
      min,
      max,
    });
    this.form = new MFormBuilder()
      .addInputText({ ...number('led_intensity', 1, BRIGHTEST), value: Dimm })
      .addInputText({ ...number('led_timeout', 0, LONGEST), value: Timeout })
      .addSwitch({ name: 'reverse', label: text('invertFanDirection'), value: ReverseDirection === 'yes' })
      .addInputText({
        name: 'led_identify_rgb',
        label: text('led_identify_rgb'),
        subLabel: text('led_identify_rgb_desc'),
        value: String(identify_rgb),
      })
      .addInputText({ ...number('led_identify_duration', 1, LONGEST), value: Number(identify_duration) })
      .addButton('save-btn', text('save'), 'blue', () => void this.save());
    this.root.replaceChildren(this.form.build());
  }
  private async load(): Promise<void> {
    const led = await this.read('readLED');
    if (led) this.drawForm(led);
  }

  /**
   * Lower-casing the colour here lets COLOUR do without capitals: "0000FF" is checked and saved as
   * "0000ff".
   */
  getFormData(): LedForm {
    const typed = (name: string): string => this.form.getValue(name).trim();
    return {
      intensity: Number(typed('led_intensity')),
      timeout: Number(typed('led_timeout')),
      isReversed: typed('reverse') === 'true',
      colour: typed('led_identify_rgb').toLowerCase(),
      duration: Number(typed('led_identify_duration')),
    };
  }
  validate({ intensity, timeout, colour, duration }: LedForm): boolean {
    const checks: [boolean, Markup][] = [
      [isWithin(intensity, 1, BRIGHTEST), text('warnFanLEDIntensityValue')],
      [isWithin(timeout, 0, LONGEST), text('warnFanLEDTimeoutValue')],
      [COLOUR.test(colour), text('warnFanLEDRGB')],
      [isWithin(duration, 1, LONGEST), text('warnFanLEDIdentifyDuration')],
    ];
    // Only the first failure is told, in the order of the fields: with an intensity of 31 and a
    // wrong colour, the warning is about the intensity.
    const failed = checks.find(([isRight]) => !isRight);
    if (failed) MNoty.warning(failed[1]);
    return !failed;
  }

  async save(): Promise<void> {
    const data = this.getFormData();
    if (!this.validate(data)) return;
    if (await this.attempt('errorFanCommand', () => trueOnceDone(this.send(data))))
      MNoty.success(text('successSaveFanLED'));
  }
  /** Colour and time of the lights by which a fan is found stand in the app's record, once the fan has taken the rest. */
  private async send({ intensity, timeout, isReversed, colour, duration }: LedForm): Promise<void> {
    const { fan, device } = this;
    // One command after the other, and the first failure ends the run. If the timeout is refused,
    // the fan already has the new intensity, but the direction isn't sent and the app's record
    // stays as it was.
    await askFan(fan, 'setLedIntensity', intensity);
    await askFan(fan, 'setLedTimeout', timeout);
    await askFan(fan, 'setLedReverseDirection', isReversed);
    Object.assign(device.info, { identify_rgb: colour, identify_duration: duration });
    SystemData.saveDevice(device);
  }
}

// Errors

export class MGealanDeviceErrorView extends FanScreen {
  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const status = await this.read('readStatus');
    if (!status) return;
    const isError = status.State === 'ERROR';
    // Without an error the code is 0, which gives the key fanError_0. A number without a text of
    // its own falls back to fanError_UNKNOWN.
    const code = isError ? Number(status.ErrorNr) : 0;
    const error = isError ? withNumber(status.Error, status.ErrorNr) : '';
    const description = MUI.text(`fanError_${code}`, MUI.text('fanError_UNKNOWN'));
    const form = new MFormBuilder()
      .addInputText({ name: 'error', label: text('fanError'), value: error, disabled: true })
      .addInputText({ name: 'description', label: text('fanErrorDesc'), value: description, disabled: true });
    if (isError) {
      form
        .addDivider()
        .addText({ text: text('fanErrorQuitDesc') })
        .addButton('quit-btn', text('fanErrorQuit'), 'blue', () => void this.command('quitError'))
        .addDivider()
        .addText({ text: text('fanErrorResetDesc') })
        .addButton('reset-btn', text('fanErrorReset'), '', () => void this.command('resetError'));
    }
    form.appendTo(this.root);
  }
}
