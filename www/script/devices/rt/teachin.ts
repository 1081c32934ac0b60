/** Teaches RT receivers a new sender address. They never answer, so the user says whether the device has reacted. */
import { Systems } from '../../../modules/gateway';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { join, Markup, text } from '../../ui/markup';
import type { CatalogItem } from '../catalogs/items';
import { LearnFailure, LearnScreen, learnedDevice, ToldFailure, takenAt } from '../kit/learn';
import { explain } from './products';
import type { NextStep } from './settings';

const BREAK = new Markup('<br>');
/**
 * Puts a break before each line but the first, whose index 0 counts as false.
 */
const lines = (texts: Markup[]): Markup => join(...texts.flatMap((line, index) => (index ? [BREAK, line] : [line])));

export class MAddRtDeviceView extends LearnScreen {
  protected readonly system = 'RT';
  protected override readonly startText = 'learn_in';
  protected override readonly waiting = join(text('learn_in'), '...');
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    const { subtype = 'shutter' } = this.item;
    // A missing subtype and the catalog's "shading" both become "shutter", the word under which
    // the device is stored and its buttons are found.
    return subtype === 'shading' ? 'shutter' : subtype;
  }
  protected override get helpVendor(): string {
    return this.item.manufacturer ?? this.item.vendor ?? '';
  }
  private get isMhz(): boolean {
    return this.item.vendor?.toLowerCase() === 'mhz';
  }
  protected override get defaultName(): string {
    return this.isMhz ? `MHZ ${this.item.text}` : super.defaultName;
  }
  private get explanation() {
    return explain(this.item, this.kind);
  }
  protected override _getLearnText(): Markup {
    return this.explanation.instruction;
  }
  protected override renderStartButton(): void {
    super.renderStartButton();
    this._formBuilder.addInfo(this.explanation.hint, undefined, true);
  }

  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const { RT } = Systems;
    const taught = await this.wait(async () => {
      // The addresses in use are collected first and handed to the generator, so that the new one
      // can differ from them.
      const taken = await takenAt('RT', gateway);
      const address = RT?.generateAddress(taken.map((known) => ({ address: known })));
      return learnedDevice('RT', gateway, (done) => RT?.teach(gateway, { address }, done), { isListening: false });
    });
    if (!this.isDevice(taught)) throw new LearnFailure();
    if (await this.hasReacted(gateway, taught.address)) return taught;
    // The causes are shown here and the screen waits for "retry". ToldFailure then ends the
    // request, in contrast to the LearnFailure above, where the user has not yet been told
    // anything.
    await this.step({ text: lines(this.explanation.causes), buttons: ['retry'] });
    throw new ToldFailure();
  }

  /** Without a "yes" the receiver must forget the address: it would move together with the next one that gets it. */
  private async hasReacted(gateway: GatewayObject, address: string): Promise<boolean> {
    const [first, second] = this.explanation.question;
    // Stays empty when the step ends by an error, for instance because the user has left the
    // screen. Only "yes" counts as success.
    let answer = '';
    try {
      ({ name: answer } = await this.step({
        text: join(first!, ' ', second!),
        buttons: ['yes', 'no'],
        mustAnswer: true,
      }));
    } finally {
      // Stands in "finally" so that the address is also deleted when the step throws. The deletion
      // starts at once, as a promise runs its function immediately.
      const forgotten = new Promise<void>((resolve) => {
        if (answer === 'yes') resolve();
        else Systems.RT?.delSensor?.(gateway, address, () => resolve());
      });
      // Only after a "no" is somebody still at the screen to wait for the deletion. If the step
      // threw, its error goes on without delay while the deletion runs.
      if (answer === 'no') await this.wait(() => forgotten, null);
    }
    return answer === 'yes';
  }

  protected override about({ data }: Reply): Partial<DeviceInfo> {
    const { target, vendor, text: model } = this.item;
    // A receiver that was learned as a switch takes its target from the kind, others from the
    // catalog item. Empty values are left out of the result altogether. JAB's model is put in
    // lower case because the settings look it up under keys such as "pr57te".
    const _target = data === 'switch' ? this.kind : target;
    return {
      ...(_target && { _target }),
      ...(vendor && { vendor }),
      ...(vendor?.toLowerCase() === 'jab' && { _model: model.toLowerCase() }),
    };
  }
}

/** For MHZ's awnings and their lights. Whoever opens this screen says what follows the new device's settings. */
export class MAddMHZRtDeviceView extends MAddRtDeviceView {
  constructor(
    room: number,
    item: CatalogItem,
    gateway: GatewayRecord,
    private readonly next: NextStep | null = null,
  ) {
    // The field "next" is set only after this call, so nothing in the base constructor may rely on
    // it.
    super(room, item, gateway);
  }
  protected override get kind(): string {
    return this.item.target === 'light' ? 'light' : super.kind;
  }
  protected override announce([device]: DeviceRecord[]): void {
    // The event carries a pair of index and next step, or the bare index when there is no next
    // step. Listeners have to cope with both forms.
    MEvents.trigger(MEvents.DEVICE_ADDED, this.next ? [device?.index, this.next] : device?.index);
  }
}
