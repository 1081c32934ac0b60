/** The last steps: the fan's lamps and key are set, and it goes to the home gateway, or stays with the phone. */
import type { Fan } from '../../../../modules/lan/gealan';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceRecord } from '../../../core/records';
import { illustration, sheet, sheetButtons } from '../../../services/joining';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import { MEvents } from '../../../ui/events';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { answerTo } from '../../kit/lan/home';
import { askFan, MGealanFanFactory } from '../fans';
import { tellFailure, trueOnceDone } from '../view';
import type { Login } from '../wifi';
import { FanStep } from './step';
import { MGealanIpDeviceHandler } from './transfer';
import type { MGealanFanSetupPage } from './wizard';

/** Without a gateway the phone drives the fan itself. */
export function handOver(wizard: MGealanFanSetupPage, fan: Fan, home?: Login): void {
  // Both classes take the same arguments, so the choice is made once and the step is built in one
  // place. The home login is left out for a fan found by its address.
  const Step = SystemData.anyUxaGwsStored() ? StepGwTransfer : StepCreateRoom;
  wizard.open(new Step(wizard, fan, home));
}

/**
 * Six tries have five pauses between them, so insist spends 5 × 4000 = 20000 on waiting before it
 * gives up, besides the time of the requests.
 */
const TRIES = 6;
const BETWEEN_TRIES = 4000;
/**
 * Waited once before the first request of load, on top of the pauses between tries.
 */
const FIRST_READ = 5000;

interface Failure {
  key: TextKey;
  error: unknown;
}
/** A round of requests: null when all went well, else the last failure. */
type Try = () => Promise<Failure | null>;

/**
 * A rejection becomes a value here, so a round can send its second request even if the first has
 * failed, and then decide what to report.
 */
const failureOf = (key: TextKey, work: Promise<unknown>): Promise<Failure | null> =>
  work.then(
    () => null,
    (error: unknown) => ({ key, error }),
  );

/**
 * The switches are shown at once, corrected as the fan answers, and written back on 'next'.
 * Reading and writing both go in rounds through insist. With softap set the text differs and the
 * address is not shown.
 */
export class StepConfigureFan extends FanStep {
  private readonly form = new MFormBuilder();

  constructor(
    wizard: MGealanFanSetupPage,
    fan: Fan,
    private readonly options: { softap?: boolean },
    private readonly home?: Login,
  ) {
    super(wizard, fan);
  }
  protected draw(): void {
    const { root, fan, options } = this;
    root.append(
      sheet(
        illustration('fan_wlan'),
        el('p', null, text(options.softap ? 'infoFanSetupDoneSoftAP' : 'infoFanSetupDone')),
        !options.softap && el('strong', null, fan._ip),
        this.form.build(),
        sheetButtons({ text: 'next', run: () => void this.save() }),
      ),
    );
    this.drawSwitches();
    void this.load();
  }
  /**
   * Redraws both switches even if only one value is new. With { isReversed: true } and the key
   * switch on, the key switch is drawn on again.
   */
  private drawSwitches(values: { isReversed?: boolean; hasKey?: boolean } = {}): void {
    // The defaults read the present switches, so this has to come before the form is emptied in
    // the next line.
    const { isReversed = this.isOn('reverse'), hasKey = this.isOn('key') } = values;
    this.form.build().replaceChildren();
    this.form
      .addSwitch({ name: 'reverse', label: text('invertFanDirection'), value: isReversed })
      .addSwitch({ name: 'key', label: text('activateExternalKey'), value: hasKey });
  }
  /**
   * The form gives a switch's value as text, so anything but 'true' counts as off.
   */
  private isOn(name: string): boolean {
    return this.form.getValue(name) === 'true';
  }

  /** Fan and phone have just changed their network, and may not find each other at once. */
  private async insist(attempt: Try): Promise<boolean> {
    const { scope } = this;
    // Holds only the latest failure, so the user gets one message at the end and not one for each
    // try.
    let failure: Failure | null = null;
    for (let tried = 0; tried < TRIES && !scope.ended; tried++) {
      // The first try starts at once. Success on the third has cost two pauses.
      if (tried) await scope.pause(BETWEEN_TRIES);
      failure = await attempt();
      // A round that went well still gives false if the step was left meanwhile, which keeps save
      // from opening the next step over another screen.
      if (!failure) return !scope.ended;
    }
    if (failure && !scope.ended) tellFailure(failure.key, failure.error);
    return false;
  }

  private async load(): Promise<void> {
    const { wizard, fan, scope } = this;
    await this.wait(text('fanReadLEDAndCommon'), () => scope.pause(FIRST_READ));
    // If the phone cannot be connected, no request is sent and the switches stay as drawn.
    if (scope.ended || !(await wizard._connectWifi())) return;
    // Each answer updates its own switch as soon as it is there, even if the other request fails.
    // A failed round is repeated whole, and if both fail, the later failure is reported.
    const read: Try = async () => {
      const led = await failureOf(
        'errorFanReadLED',
        askFan(fan, 'readLED').then(({ ReverseDirection }) =>
          this.drawSwitches({ isReversed: ReverseDirection === 'yes' }),
        ),
      );
      const common = await failureOf(
        'errorFanReadCommon',
        askFan(fan, 'readCommon').then(({ ExtKey_Active }) => this.drawSwitches({ hasKey: ExtKey_Active === 'yes' })),
      );
      return common ?? led;
    };
    await this.wait(text('fanReadLEDAndCommon'), () => this.insist(read));
  }

  private async save(): Promise<void> {
    const { wizard, fan } = this;
    if (!(await wizard._connectWifi())) return;
    // A repeated round sends both settings again, which does no harm as they are fixed values and
    // not changes. The switches are read anew each time.
    const write: Try = async () => {
      const led = await failureOf(
        'errorFanSetLEDDirection',
        askFan(fan, 'setLedReverseDirection', this.isOn('reverse')),
      );
      const key = await failureOf('errorFanSetExtKey', askFan(fan, 'setExtKeyActive', this.isOn('key')));
      return key ?? led;
    };
    const isSaved = await this.wait(text('fanSavingSettings'), () => this.insist(write));
    // The fan is handed over only when one round has written both settings. Otherwise the step
    // stays open and 'next' can be pressed again.
    if (isSaved) handOver(wizard, fan, this.home);
  }
}

abstract class LastStep extends FanStep {
  constructor(
    wizard: MGealanFanSetupPage,
    fan: Fan,
    protected readonly home?: Login,
  ) {
    super(wizard, fan);
  }
}

export class StepCreateRoom extends LastStep {
  /** The settings of the new device take this step's place. A fan that was set up again keeps its record. */
  protected draw(): void {
    const device = this.wizard.getDevice(this.fan, this.home);
    const { mac } = device.info;
    MGealanFanFactory.forget(String(mac));
    // The MAC address tells whether this fan was set up before, as its IP address may have
    // changed. Without the test for an empty one, a fan with no MAC address would match a record
    // that has none either.
    const [known] = SystemData.getDevices(({ info }) => info.sys === 'gealan' && !!mac && info.mac === mac);
    // The later spread wins: fresh values replace old ones, and fields that only the old record
    // has remain. The info part is merged by itself because the outer spread would replace it
    // whole.
    const stored = known
      ? { ...known, ...device, info: { ...known.info, ...device.info } }
      : SystemData.addDevice(device);
    if (known) SystemData.saveDevice(stored as DeviceRecord);
    // The event carries the record's index, and is not sent if no record came of it.
    if (stored) MEvents.trigger(MEvents.DEVICE_ADDED, stored.index);
  }
}

export class StepGwTransfer extends LastStep {
  protected draw(): void {
    this.root.append(
      sheet(
        illustration('gateway_im_wlan'),
        el('p', null, text('transferFanFromConfig')),
        sheetButtons({ text: 'transferFan', run: () => void this.transfer() }),
      ),
    );
  }
  private async transfer(): Promise<void> {
    const device = this.wizard.getDevice(this.fan, this.home);
    // A function and not a promise, so the transfer starts only when attempt calls it. The gateway
    // answers through a callback, which answerTo makes into something to wait for.
    const add = () => trueOnceDone(answerTo((told) => new MGealanIpDeviceHandler().addOntoGateway(device, told)));
    // After a failure nothing is announced, and the button is still there for another go.
    if (!(await this.attempt('request_error', add, text('transferFan')))) return;
    MGealanFanFactory.forget(String(device.info.mac));
    MEvents.trigger(MEvents.DEVICE_ADDED);
  }
}
