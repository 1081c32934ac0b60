/** The first steps: the phone finds the fan, in the home's network or in the fan's own. */
import { Fan } from '../../../../modules/lan/gealan';
import { SECURE_PORT } from '../../../../modules/lan/peer';
import { buildSettings } from '../../../core/settings';
import { MValidator } from '../../../core/validator';
import { illustration, sheet, sheetButtons, showFor } from '../../../services/joining';
import type { TextKey } from '../../../texts/keys';
import { MConfirmDlg } from '../../../ui/dialogs';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { scanCode } from '../../../ui/scanner';
import { askFan, FAN_ACCESS_POINT } from '../fans';
import { readFanName } from '../name';
import { ACCESS_POINT_NAME, canSwitchWifi, type Login } from '../wifi';
import { handOver } from './finishing';
import { StepConnectedToFan } from './joining';
import { orLine, WizardStep } from './step';
import type { MGealanFanSetupPage } from './wizard';

/**
 * This is the fork of the setup. A new fan is reached through its own network, while a fan already
 * in the home's network is found by its IP address and skips the joining steps.
 */
export class StepConnectFan0 extends WizardStep {
  protected draw(): void {
    const { wizard } = this;
    const known = sheetButtons({
      text: 'setup_already_wifi_fan',
      isQuiet: true,
      run: () => wizard.open(new StepConnectFanEnterIP(wizard)),
    });
    this.root.append(
      sheet(
        illustration('fan'),
        el('p', null, text('info_new_fan')),
        sheetButtons({ text: 'setup_new_fan', run: () => wizard.open(new StepConnectFan1(wizard)) }),
        el('div', { class: 'setup-other-way' }, el('p', null, text('info_already_wifi_fan')), known),
      ),
    );
  }
}

/**
 * Enter in the field and the button both start connect. A fan that answers goes straight to
 * handOver, without the steps for its name, Wi-Fi or switches.
 */
export class StepConnectFanEnterIP extends WizardStep {
  private readonly form = new MFormBuilder();

  protected draw(): void {
    this.form.addInputText({ name: 'ip', label: text('ip_address'), enterCb: () => void this.connect() });
    this.root.append(
      sheet(
        el('h2', null, text('t_enter_gealan_ip')),
        this.form.build(),
        el('p', { class: 'fan-hint' }, text('info_ip_address_fan')),
        sheetButtons({ text: 'connect', run: () => void this.connect() }),
      ),
    );
  }
  private async connect(): Promise<void> {
    // Blanks around the address are dropped before the check, so a pasted address passes. No
    // request is made for text that is not a valid address.
    const ip = this.form.getValue('ip').trim();
    if (!MValidator.validateIP(ip)) return MNoty.within(this).warning(text('validation_error_ip_invalid'));
    const fan = new Fan(ip, SECURE_PORT);
    // Both reads must succeed for the fan to count as found. They also fill in the name and the
    // MAC address, which the fan has to carry before it is handed over.
    const read = async (): Promise<void> => {
      fan.name = await readFanName(fan);
      fan._mac = (await askFan(fan, 'readIpMac')).MAC;
    };
    // Success and failure both become a plain value, so the check of the scope comes before either
    // outcome is acted on. A user who has left gets neither a new step nor a warning.
    const isFound = await this.wait(text('connectingToFan'), read).then(
      () => true,
      () => false,
    );
    if (this.scope.ended) return;
    if (isFound) handOver(this.wizard, fan);
    else MNoty.warning(text('errorFanNoConnection'), false);
  }
}

export class StepConnectFan1 extends WizardStep {
  protected draw(): void {
    const { wizard } = this;
    this.root.append(
      sheet(
        illustration('fan_wlan'),
        el('h2', null, text('fanEnableWLAN')),
        sheetButtons({ text: 'next', run: () => wizard.open(new StepConnectFan2(wizard)) }),
      ),
    );
  }
}

// The fan's own network

const LONGEST_SERIAL = 10;
/**
 * The access point's name and six characters after it, which is what readSticker appends from
 * three two-digit parts of a MAC address.
 */
const SSID_LENGTH = 16;

/** Each fan's password is made from the number on its sticker. */
export const buildPassword = (serial: string): string =>
  buildSettings.fan.passwordPrefix + serial.trim().padStart(LONGEST_SERIAL, '0');

/** A sticker's code is the serial number alone, or the MAC address before it. */
export function readSticker(code: string): { serial: string; ssid?: string } {
  const scanned = code.trim();
  // Without the separator the whole code is taken as the serial number, and no network name can be
  // told from it.
  if (scanned.indexOf(' - ') < 1) return { serial: scanned };
  // For example, 'aa:bb:cc:1d:2e:3f - 12345' gives the serial '12345', and its last three parts
  // become the ending '1D2E3F' of the network's name.
  const [mac = '', serial = ''] = scanned.split(' - ');
  const parts = mac.split(':');
  // A first half that does not have six parts is no MAC address. The serial number is still used,
  // and the missing ssid tells scan to leave that field alone.
  if (parts.length !== 6) return { serial };
  return { serial, ssid: ACCESS_POINT_NAME + parts.slice(3).join('').toUpperCase() };
}

/**
 * Expects trimmed values, and gives undefined when both are fit for use. The serial number is
 * checked first: an empty one and one of eleven characters get different warnings, and only then
 * does the name count. Its start and its length must both be right.
 */
function loginError(ssid: string, serial: string): TextKey | undefined {
  if (!serial) return 'warnFanSerialNumber';
  if (serial.length > LONGEST_SERIAL) return 'warnFanSerialNumberInvalid';
  const isName = ssid.startsWith(ACCESS_POINT_NAME) && ssid.length === SSID_LENGTH;
  return isName ? undefined : 'warnFanSSID';
}

const PLACEHOLDER = `${ACCESS_POINT_NAME}XXXXXX`;

export class StepConnectFan2 extends WizardStep {
  private readonly form = new MFormBuilder();

  protected draw(): void {
    // Decides two things: whether the automatic button is offered at all, and which way Enter in
    // the serial field goes. Where the app cannot switch networks, Enter leads to the manual step.
    const canSwitch = canSwitchWifi();
    const scan = sheetButtons({ text: 'barcodeScan', isQuiet: true, run: () => void this.scan() });
    this.form
      .addInputText({
        name: 'wlan-ssid',
        label: text('ssid'),
        value: PLACEHOLDER,
        placeholder: PLACEHOLDER,
        editCallback: toUpperCase,
      })
      .addInputText({
        name: 'fan-sn',
        label: text('sn'),
        footer: { text: text('help'), callback: () => this.help() },
        enterCb: () => this.connect(canSwitch),
      });
    this.root.append(
      sheet(
        scan,
        orLine(),
        this.form.build(),
        sheetButtons(canSwitch && { text: 'connectAuto', run: () => this.connect(true) }, {
          text: 'connectManu',
          run: () => this.connect(false),
        }),
      ),
    );
  }
  private help(): void {
    showFor(this.scope, new MConfirmDlg({ body: text('helpConnectToFan'), noCancel: true }));
  }

  /**
   * The fields stay untouched if nothing was scanned or the step was left while the scanner was
   * open.
   */
  private async scan(): Promise<void> {
    const code = await scanCode('i2of5,qrcode');
    if (!code || this.scope.ended) return;
    const { serial, ssid } = readSticker(code);
    this.form.setValue('fan-sn', serial);
    // A code with only the serial number must not wipe a name that the user has typed.
    if (ssid) this.form.setValue('wlan-ssid', ssid);
  }

  /**
   * Both ways of connecting pass the same checks here, so no step after this one gets an unusable
   * login.
   */
  private connect(automatically: boolean): void {
    const [ssid, serial] = ['wlan-ssid', 'fan-sn'].map((name) => this.form.getValue(name).trim()) as [string, string];
    const error = loginError(ssid, serial);
    if (error) return MNoty.warning(text(error));
    // The serial has at most ten characters by now, so padding brings each to the same length:
    // '12345' becomes '0000012345' behind the prefix.
    void this.enter({ ssid, password: buildPassword(serial) }, automatically);
  }
  private async enter(login: Login, automatically: boolean): Promise<void> {
    const { wizard } = this;
    // Kept on the wizard because a much later step needs it: once the fan has joined the home's
    // network, returnHome reads it to know whether the phone may be switched back by itself.
    wizard._inAutoConnectMode = automatically;
    // By hand, the user first sees the login to type in the phone's settings. Automatically, the
    // next step opens only once the phone has joined; otherwise this one stays.
    if (!automatically) wizard.open(new StepConnectToFanAPManually(wizard, login));
    else if (await wizard._connectWifi(login)) wizard.open(StepChangePassword(wizard, login));
  }
}

/**
 * Writing the value moves the cursor to the end of the field. The selection is read before and put
 * back after, so that typing in the middle of the name goes on there.
 */
function toUpperCase(field: HTMLInputElement): void {
  const { selectionStart, selectionEnd } = field;
  field.value = field.value.toUpperCase();
  field.setSelectionRange(selectionStart, selectionEnd);
}

/** In its own network the fan takes the password of that network for requests too. */
const StepChangePassword = (wizard: MGealanFanSetupPage, { password }: Login) =>
  new StepConnectedToFan(wizard, new Fan(FAN_ACCESS_POINT, undefined, undefined, password));

/**
 * Nothing here checks that the phone has really joined. The button goes on at the user's word, and
 * the next step copes with a late connection by asking for the name again and again.
 */
export class StepConnectToFanAPManually extends WizardStep {
  constructor(
    wizard: WizardStep['wizard'],
    private readonly login: Login,
  ) {
    super(wizard);
  }
  protected draw(): void {
    const { wizard, login } = this;
    const rows = [
      [text('ssid'), login.ssid],
      [text('password'), login.password],
    ] as const;
    this.root.append(
      sheet(
        illustration('fan_wlan'),
        el('h2', null, text('connectToFanAPManually')),
        el(
          'table',
          { class: 'fan-login' },
          ...rows.map(([name, value]) => el('tr', null, el('th', null, name), el('td', null, value))),
        ),
        el('p', { class: 'fan-hint' }, text('fanAPPasswordAlreadyChanged')),
        sheetButtons({ text: 'iAmConnected', run: () => wizard.open(StepChangePassword(wizard, login)) }),
      ),
    );
  }
}
