/** Leads the user through the steps of a flow, and asks the gateway what each of them says. */
import { devicesOn } from '../../../../modules/systemdata/identity';
import type { Params, Reply } from '../../../core/gateway';
import type { DeviceRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import type { Choice } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
import { announceInTurn, LearnFailure, type NewDevice, ToldFailure } from '../../kit/learn';
import { addENOCEAN, addSensor, learnENOCEAN, teachinENOCEAN } from '../requests';
import { withoutChannel } from '../teachin';
import { withPlainFailure } from '../wizards/wizard';
import { addressStep, validateAddress } from './address';
import { type Action, flowOf, type Move, readMove } from './flows';
import { type About, codeOf, type Guide, guideOf, instructionOf, POWERLINE } from './guides';
import { modelPictures, picturesNamed } from './pictures';
import { EltakoScreen } from './screen';

/** The link to the step on which the user types the address. */
const BY_ADDRESS = 'eltako_teach_w_adr';
/** What "Continue" does, with what the user has typed. */
type Next = (address: string) => Promise<Reply>;

const CHANNELS = ['1', '2', '3'];
const METERS = {
  eltako_f3z14d_ec: 'power_meter',
  eltako_f3z14d_gc: 'gas_meter',
  eltako_f3z14d_wc: 'water_meter',
} as const;
const WITH_ADDRESS: readonly Action[] = ['address', 'sensor', 'senders at', 'first at'];

export abstract class SteppedScreen extends EltakoScreen {
  protected override readonly stick = undefined;
  /** The last step refuses devices that the app has: see `finished`. */
  protected override readonly refusesKnown = false;
  private readonly guide = guideOf(this.item);
  private readonly flow = flowOf(MGateway.isK2Plus(this.gateway), codeOf(this.item), this.item.subtype, this.item.br);
  /** Which of a meter's channels is taught in, and what it counts. The user is asked once. */
  private channel = '';
  private counts = 'eltako_f3z14d_ec';
  /** A relay's entry at the gateway, and the senders for its two channels. */
  protected senders: Reply[] = [];
  /** The first of two channels that are devices of their own. */
  private first?: Reply;
  private isSplit = false;

  protected override get mustAnswer(): boolean {
    return true;
  }
  protected override get subtype(): string | undefined {
    const { subtype } = this.item;
    return subtype === 'eltako_f3z14d' ? this.counts : subtype;
  }

  // The steps

  override showSettings(): void {
    void this.learn();
  }
  protected override request(): Promise<Reply> {
    this.first = undefined;
    return this.takeSteps(this.flow.moves, this.flow.typed);
  }

  /** Until the gateway has been asked for something, the user may choose to type the device's address instead. */
  private async takeSteps(moves: readonly Move[], typed?: readonly Move[]): Promise<Reply> {
    let reply: Reply = {};
    let mayType = !!typed;
    for (const [index, move] of moves.entries()) {
      if (move === 'meter') {
        if (!this.channel) await this.chooseMeter();
        continue;
      }
      const [number, action] = readMove(move);
      if (action === 'mode' && !(await this.wantsMode())) continue;
      const known = reply;
      const next: Next = async (address) => {
        const result = await this.actions[action](known, address);
        return index === moves.length - 1 ? this.finished(result) : result;
      };
      // With "first" the device itself is taught in for the first time: what was before has only prepared the gateway.
      const hasLink = !!typed && (mayType || action === 'first');
      const answer = WITH_ADDRESS.includes(action)
        ? await this.renderTeachInWithAddress(number, next)
        : await this.renderTeachIn(number, hasLink, next);
      if (!answer) {
        this.dropSenders();
        return this.takeSteps(typed ?? []);
      }
      reply = answer;
      if (action !== 'next') mayType = false;
    }
    return reply;
  }

  /** Null when the user wants to type the device's address instead. */
  private renderTeachIn(number: number, withAddress: boolean, next: Next): Promise<Reply | null> {
    const { guide, item, named } = this;
    const line = this.lineOf(number);
    const told = instructionOf(line, named);
    const isOnK3Plus = line === POWERLINE && MGateway.isK3Plus(this.gateway);
    const shown = guide.pictures?.[number];
    const step = {
      text: isOnK3Plus ? join(text('t_learn_eo_eltako_powerline_hint_k3p'), told) : told,
      pictures: shown ? picturesNamed(shown) : modelPictures(item),
      link: withAddress ? BY_ADDRESS : undefined,
    } as const;
    return this.step(step, async ({ name }) => (name === BY_ADDRESS ? null : next('')));
  }
  private renderTeachInWithAddress(number: number, next: Next): Promise<Reply> {
    const told = instructionOf(this.guide.typed ?? this.lineOf(number), this.named);
    return this.step(addressStep(told, this.item), ({ value }) => next(value('address')));
  }
  private lineOf(number: number): Guide['steps'][number] {
    return this.guide.steps[number] ?? 't_learn_general';
  }
  private get named(): About {
    return { model: this.item.text, channel: this.channel };
  }

  private async chooseMeter(): Promise<void> {
    const channels = CHANNELS.map((value) => ({ value, text: join(text('channel'), ` ${value}`) }));
    const kinds = Object.entries(METERS).map(([value, key]) => ({ value, text: text(key) }));
    this.channel = await this.choose('t_learn_eltako_power_meter_channel_info', 'channel', channels);
    this.counts = await this.choose('t_learn_eltako_power_meter_info', 'type', kinds);
  }
  private async choose(question: TextKey, name: TextKey, list: Choice[]): Promise<string> {
    const select = { name, label: text(name), list, value: list[0]?.value };
    const answer = await this.step({ text: text(question), fields: (form) => form.addSelect(select) });
    return answer.value(name);
  }
  /** Whether the gateway is to be taught in a second time, for the device's mode of operation. */
  protected async wantsMode(): Promise<boolean> {
    return (await this.ask(text('t_teachin_eo_operation_mode', this.item.text), 'yes', 'no')) === 'yes';
  }

  // What is asked of the gateway

  /** The step below the overlay has said what to do. Why the gateway refuses is told only of devices that it listens to. */
  protected override wait<T>(work: () => Promise<T>, content: Child = null): Promise<T> {
    return withPlainFailure(() => super.wait(work, content));
  }
  private readonly actions: Record<Action, (known: Reply, address: string) => Promise<Reply>> = {
    next: async (known) => known,
    take: async (known) => {
      if (!known.address) throw new LearnFailure('t_error_teachin_eltako_eo_adr');
      return known;
    },
    teachin: ({ sid }) => this.teachin({ sid }),
    mode: ({ sid }) => this.teachin({ sid, function: 'operation_mode' }),
    learn: (known) => this.hear(known),
    address: (_known, address) => this.teachinAt(address),
    sensor: (_known, address) => this.addSensor(address),
    senders: () => this.addSenders(),
    'senders at': async (_known, address) => {
      validateAddress(this, address, true);
      return this.addSenders(address);
    },
    'sender 1': () => this.teachin({ sid: this.senders[1]?.sid }),
    'sender 2': async () => {
      await this.teachin({ sid: this.senders[2]?.sid });
      return this.senders[0] ?? {};
    },
    both: async () => {
      const reply = await this.teachin({});
      if (!Array.isArray(reply) || reply.length < 2) throw new LearnFailure('t_learn_error');
      this.first = reply[0];
      return reply[1];
    },
    first: async () => {
      this.first = await this.teachin({ sid: this.senders[1]?.sid });
      return this.addSenders();
    },
    'first at': async (_known, address) => {
      this.first = await this.teachinAt(address);
      return {};
    },
  };

  protected async teachin({ sid, ...parameters }: Params): Promise<Reply> {
    const reply = await this.wait(() =>
      teachinENOCEAN(this.gateway, { ...this.parameters(), ...(sid ? { sid } : {}), ...parameters }),
    );
    if (![reply].flat().some((device) => this.isDevice(device))) throw new LearnFailure('t_learn_error');
    return reply;
  }
  protected async teachinAt(address: string): Promise<Reply> {
    validateAddress(this, address);
    return this.teachin({ address });
  }
  protected async addSensor(address: string): Promise<Reply> {
    validateAddress(this, address);
    return this.wait(() => addSensor(this.gateway, { ...this.parameters(), adr: address }));
  }
  /** A device that the gateway doesn't know yet has to send. */
  protected hear({ sid, address }: Reply): Promise<Reply> {
    const known = sid ? { sid } : { ...(address && { address }) };
    const { search } = this.guide;
    const learn = (): Promise<Reply> => learnENOCEAN(this.gateway, { ...this.parameters(), ...known });
    return this.explained(address, () => super.wait(learn, search ? text(search) : null));
  }
  /** What becomes of a device that the gateway has heard of and then not learned. */
  protected abstract explained(address: string | undefined, ask: () => Promise<Reply>): Promise<Reply>;

  /** Two channels are told apart by who sends to them: the gateway gets a sender for each. */
  private async addSenders(address?: string): Promise<Reply> {
    const parameters = { ...this.parameters(), senderID: 'FFFFFFFF', ...(address && { address }) };
    const [entry, ...senders] = [await this.wait(() => addENOCEAN(this.gateway, parameters))].flat();
    if (!entry?.address) throw new LearnFailure('t_learn_error');
    this.senders = [entry, senders[0] ?? entry, senders[1] ?? entry];
    return entry;
  }

  /** Has the gateway forget a relay that wasn't taught in to the end. */
  protected dropSenders(): void {
    const [entry] = this.senders;
    this.senders = [];
    if (entry && !this.isStored(entry.address)) void this._deleteDevice(entry.address);
  }

  // The result

  /** One device, or one for each channel. When the app has it already, the user is told and the step stays. */
  private finished(reply: Reply): Reply {
    const { first, senders } = this;
    const [entry] = [reply].flat();
    const address = withoutChannel(entry?.address);
    const channels = senders.slice(1).map(({ sid }, index) => ({ ...entry, sid, address: `${address}:${index}` }));
    const results = first ? [first, reply] : channels.length ? channels : [reply].flat();
    this.isSplit = results.length > 1;
    const devices = results.flatMap((result, index) => this.records(result, index));
    const isKnown = (device: NewDevice): boolean =>
      this.isSplit ? this.hasChannelOf(device) : this._deviceExists(device);
    this._device = devices.find((device) => !this.isRenewed(device) && isKnown(device));
    if (!this._device) return results;
    this._warnExisting();
    throw new ToldFailure();
  }
  private hasChannelOf({ info }: NewDevice): boolean {
    return !!info.address && this.isStored(info.address);
  }
  protected isStored(address: string): boolean {
    return devicesOn({ type: this.system, address, gateway: this.gateway.index }).length > 0;
  }

  protected override records(result: Reply, index: number): NewDevice[] {
    const devices = super.records(result, index);
    if (!this.isSplit) return devices;
    return devices.map((device) => ({ ...device, name: `${device.name} ${text('channel')} ${index + 1}` }));
  }
  /** The settings of a second channel follow those of the first. */
  protected override announce(devices: DeviceRecord[]): void {
    this.senders = [];
    announceInTurn(devices);
  }
}
