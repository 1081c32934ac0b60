/** In the fan's own network: it gets its name, and is told the home's Wi-Fi. */
import { Fan } from '../../../../modules/lan/gealan';
import { SystemData } from '../../../../modules/systemdata';
import { illustration, networkName, sheet, sheetButtons } from '../../../services/joining';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MListView } from '../../../ui/widgets';
import { askFan, reasonOf } from '../fans';
import { IDENTIFY, nameError, readFanName } from '../name';
import { trueOnceDone } from '../view';
import { type Addresses, addressesAtHome, type Login, networksAround, sendTo } from '../wifi';
import { StepConfigureFan } from './finishing';
import { FanStep, orLine, WizardStep } from './step';

/**
 * Nineteen reads have eighteen pauses between them, so a fan that never answers costs 18 × 5000 =
 * 90000 of waiting, besides the reads themselves.
 */
const NAME_READS = 19;
const BETWEEN_READS = 5000;

/**
 * The name is read as soon as the step is drawn. Saving it and having the fan identify itself are
 * both optional, as 'continue' asks for neither.
 */
export class StepConnectedToFan extends FanStep {
  private readonly form = new MFormBuilder();

  protected draw(): void {
    const { wizard, fan } = this;
    this.form.addInputText({ name: 'fan-name', label: text('name') });
    this.root.append(
      sheet(
        el('h2', { class: 'caps' }, text('connected')),
        illustration('fan_wlan'),
        this.form.build(),
        sheetButtons(
          { text: 'continue', run: () => wizard.open(new StepConnectedToFan2(wizard, fan)) },
          { text: 'saveName', run: () => void this.saveName() },
          { text: 'identify', run: () => void this.identify() },
        ),
      ),
    );
    void this.readName();
  }

  private async readName(): Promise<void> {
    const { wizard, fan, scope } = this;
    if (!(await wizard._connectWifi())) return;
    const name = await this.wait(text('fanQueryingName'), () => this.patientName());
    // Comes before the look at the name, because leaving the step also ends the reading with null,
    // and that must not restart the setup.
    if (scope.ended) return;
    // Only null means that no read has succeeded. The setup then starts over, since no later step
    // could reach the fan either.
    if (name === null) {
      MNoty.error(text('errorFanConnection'), false);
      return wizard.restart();
    }
    fan.name = name;
    this.form.setValue('fan-name', name);
  }
  /** The phone may still be on its way into the fan's network. */
  private async patientName(): Promise<string | null> {
    for (let read = 0; read < NAME_READS && !this.scope.ended; read++) {
      if (read) await this.scope.pause(BETWEEN_READS);
      // A failed read becomes null and leads to the next try. An empty name is an answer like any
      // other and ends the loop.
      const name = await readFanName(this.fan).catch(() => null);
      if (name !== null) return name;
    }
    return null;
  }

  private async identify(): Promise<void> {
    const { fan } = this;
    await this.request('connectingToFan', null, () =>
      trueOnceDone(askFan(fan, 'identify', IDENTIFY.colour, IDENTIFY.seconds)),
    );
  }
  /**
   * The name is checked before anything is sent, and nameError gives text that is ready to show,
   * not a key.
   */
  private async saveName(): Promise<void> {
    const name = this.form.getValue('fan-name').trim();
    const error = nameError(name);
    if (error) return MNoty.warning(error);
    if (!(await this.request('fanSavingSettings', null, () => trueOnceDone(askFan(this.fan, 'changeName', name)))))
      return;
    // Set only after the fan has taken the name, so that the object never holds one the fan
    // refused. The later steps carry this object on.
    this.fan.name = name;
    MNoty.info(text('successChangeFanName'));
  }
}

export class StepConnectedToFan2 extends FanStep {
  protected draw(): void {
    const hasGateway = SystemData.anyUxaGwsStored();
    this.root.append(
      sheet(
        el('h2', { class: 'caps' }, text('connected')),
        illustration('fan_wlan'),
        sheetButtons({ text: 'connectToWLAN', run: () => void this.scan() }),
      ),
    );
    // Staying in the fan's own network is offered only if no gateway is stored. With one, the fan
    // has to join the home's network.
    if (hasGateway) return;
    const alone = sheetButtons({ text: 'useSoftAPMode', isQuiet: true, run: () => void this.stayAlone() });
    // Added to the sheet itself, which is the root's first child, so that it stands below the
    // button drawn above.
    this.root.firstElementChild?.append(orLine(), alone);
  }
  /**
   * The names are fetched before the next step opens, so a failed scan leaves this step and its
   * button in place.
   */
  private async scan(): Promise<void> {
    const { wizard, fan } = this;
    const names = await this.request('fanScanningForWiFi', 'errorFanScanWiFi', () => networksAround(fan));
    if (names) wizard.open(new StepSelectWLANForFan(wizard, fan, names));
  }
  /**
   * The fan keeps its address here, so the same object goes on and only lacks its MAC address.
   * Without that answer the step does not change.
   */
  private async stayAlone(): Promise<void> {
    const { wizard, fan } = this;
    const read = () => askFan(fan, 'readIpMac');
    const addresses = await this.request('fanQueryingIpMac', 'errorFanCommand', read);
    if (!addresses) return;
    fan._mac = addresses.MAC;
    wizard.open(new StepConfigureFan(wizard, fan, { softap: true }));
  }
}

export class StepSelectWLANForFan extends FanStep {
  constructor(
    wizard: WizardStep['wizard'],
    fan: Fan,
    private readonly names: string[],
  ) {
    super(wizard, fan);
  }
  protected draw(): void {
    const { wizard, fan, names } = this;
    // Called without a name for a network that is not in the list, which gives the next step an
    // empty field to type in.
    const choose = (ssid = ''): void => wizard.open(new StepConnectFanToWLAN(wizard, fan, ssid));
    const place = el('div', { class: 'network-list' });
    new MListView()
      .setLabel(text('availableNetworks'))
      .setList(names.map((ssid) => ({ text: ssid, icon: 'gateway_einrichten/wifi.png', ssid })))
      .setAutoScroll(false)
      .setCallback(({ ssid }) => choose(ssid))
      .render(place);
    this.root.append(sheet(place, sheetButtons({ text: 'wifiNotInList', isQuiet: true, run: () => choose() })));
  }
}

/**
 * A name taken from the list can still be edited here before it is sent.
 */
export class StepConnectFanToWLAN extends FanStep {
  private readonly form = new MFormBuilder();

  constructor(
    wizard: WizardStep['wizard'],
    fan: Fan,
    private readonly ssid: string,
  ) {
    super(wizard, fan);
  }
  protected draw(): void {
    this.form
      .addInputText({ name: 'ssid', label: text('ssid'), value: this.ssid })
      .addPasswordInput({ name: 'password', label: text('password'), enterCb: () => void this.connect() });
    this.root.append(
      sheet(
        el('p', null, text('infoConnectToWLAN')),
        this.form.build(),
        sheetButtons({ text: 'connect', run: () => void this.connect() }),
      ),
    );
  }

  private async connect(): Promise<void> {
    const { wizard, fan, form, scope } = this;
    // Neither value is trimmed, as blanks may belong to a network's name or password.
    const home: Login = { ssid: form.getValue('ssid'), password: form.getValue('password') };
    const join = () => trueOnceDone(sendTo(fan, home));
    if (!(await this.request('fanConnectingToWLAN', 'connectFanToWifiError', join))) return;
    MNoty.info(text('successConnectFanToWiFi'));
    // The fan may drop the phone while it joins the other network, so the phone's connection is
    // seen to before the fan is asked for its new address.
    if (!(await wizard._connectWifi())) return;
    // The order of the checks below matters: leaving the step ends everything, an address counts
    // before any error, and an error is shown on top of the failure step, which opens either way.
    const { found, error } = await this.wait(text('fanQueryingIpMac'), () => addressesAtHome(fan, scope));
    if (scope.ended) return;
    if (found) return this.returnHome(fanAtHome(fan, found), home);
    if (error) MNoty.error(reasonOf(error), false);
    wizard.open(new StepFailedWLAN(wizard));
  }

  /** The fan is in the home's network; the phone follows it, or is taken there by its user. */
  private async returnHome(fan: Fan, home: Login): Promise<void> {
    const { wizard } = this;
    // In manual mode the phone is not switched at all. In automatic mode it uses the login just
    // given to the fan, as both belong in the same network now.
    const isBack = wizard._inAutoConnectMode && (await wizard._connectWifi(home));
    if (this.scope.ended) return;
    // If the automatic way back has failed, the wizard goes on in manual mode and the user is
    // asked to change the network.
    wizard._inAutoConnectMode = isBack;
    // The steps before this one speak to the fan in the network that it has left.
    wizard.open(isBack ? new StepConfigureFan(wizard, fan, {}, home) : new StepSwitchWLAN(wizard, fan, home), true);
  }
}

/**
 * The address is given when a Fan is made, so the new network needs a new object. Port, user and
 * password go over unchanged; name and MAC address are no arguments of the constructor and are set
 * afterwards.
 */
function fanAtHome({ _port, _username, _password, name }: Fan, { STAIPAddress = '', MAC }: Addresses): Fan {
  return Object.assign(new Fan(STAIPAddress, _port, _username, _password), { _mac: MAC, name });
}

export class StepFailedWLAN extends WizardStep {
  protected draw(): void {
    this.root.append(
      sheet(
        illustration('fan'),
        el('p', null, text('setup_fan_failed_wlan')),
        sheetButtons({ text: 'restartSetup', run: () => this.wizard.restart() }),
      ),
    );
  }
}

/**
 * Reached in manual mode or when the phone could not be switched back. The user's word is enough
 * to go on, since the next step repeats its requests until the fan answers or the tries run out.
 */
export class StepSwitchWLAN extends FanStep {
  constructor(
    wizard: WizardStep['wizard'],
    fan: Fan,
    private readonly home: Login,
  ) {
    super(wizard, fan);
  }
  protected draw(): void {
    const { wizard, fan, home } = this;
    this.root.append(
      sheet(
        illustration('fan_wlan'),
        el('h2', null, text('connectToPreviousWLAN')),
        networkName(home.ssid),
        sheetButtons({ text: 'iAmConnected', run: () => wizard.open(new StepConfigureFan(wizard, fan, {}, home)) }),
      ),
    );
  }
}
