/** Takes Z-Wave devices into the network of a gateway's stick and out of it, and lists those that the app doesn't have. */
import { type InclusionProgress, ZWAVE2, type ZwaveNode } from '../../../modules/gateway/systems/zwave';
import { SystemData } from '../../../modules/systemdata';
import { isTaken } from '../../../modules/systemdata/identity';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { type Child, el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, MOverlay } from '../../ui/overlay';
import { MListView } from '../../ui/widgets';
import { LearnFailure, LearnScreen, learned, type NewDevice, requireStick } from '../kit/learn';

/** The stick is a node of its own network. */
const STICK = 'Static PC Controller';
/**
 * Compared with interViewProgress after a conversion to a number, because a gateway may tell the
 * progress as text.
 */
const COMPLETE = 100;
/** A node that isn't complete after these interviews won't be. */
const INTERVIEWS = 3;

/**
 * Lists the nodes on opening and again after an inclusion or exclusion. The list that was last
 * read also serves the exclusion, which compares it with a new one when the answer got lost.
 */
export class MAddZwaveDeviceView extends LearnScreen {
  protected readonly system = 'ZWAVE2';
  private readonly results = el('div', { class: 'learn-view' });
  /** All that were in the network when it was last listed. */
  private listed: ZwaveNode[] = [];

  protected override get helpVendor(): string {
    return 'ZWAVE';
  }
  protected override _getLearnText(): Markup {
    return text('t_learn_zwave', text('inclusion'), text('exclusion'));
  }
  override render(root: HTMLElement): void {
    super.render(root);
    void this.listNetworkDevices();
  }
  /**
   * Places the results below the two buttons. That one element is filled anew by each listing, so
   * an old list doesn't linger beside a new one.
   */
  protected override renderStartButton(): void {
    this._formBuilder
      .beginInline()
      .addButton('inclusion-btn', text('inclusion'), 'blue', () => void this._inclusion())
      .addButton('exclusion-btn', text('exclusion'), '', () => void this._exclusion())
      .endInline()
      .addCustom(this.results);
  }

  /** Covers the app while the stick is at work. What fails is told. */
  private async withStick(content: Child, work: (gateway: GatewayObject) => Promise<void>): Promise<boolean> {
    // Without a reachable gateway the answer is false and nothing is told.
    const gateway = MGateway.getUXA(this.gateway);
    if (!gateway) return false;
    try {
      await busy(content, async () => {
        // Comes before the work, so that a missing stick fails with its own message and no command
        // is sent.
        await requireStick(gateway, 'zwave');
        await work(gateway);
      });
      // False also when the user has left meanwhile, so that callers neither draw nor notify on a
      // screen that has ended.
      return !this.scope.ended;
    } catch (error) {
      // Only a LearnFailure is an expected outcome with a text for the user. Anything else is
      // passed on.
      if (!(error instanceof LearnFailure)) throw error;
      if (!this.scope.ended) this.tellFailure(error);
      return false;
    }
  }

  // The list

  async listNetworkDevices(): Promise<void> {
    // Filled from inside the callback, as withStick itself answers only whether the work went
    // through.
    let nodes: ZwaveNode[] = [];
    const isListed = await this.withStick(text('searching'), async (gateway) => {
      nodes = await this.nodesOf(gateway);
    });
    if (isListed) this.drawNodes(nodes);
  }
  private async nodesOf(gateway: GatewayObject): Promise<ZwaveNode[]> {
    try {
      // Keeps the full list, with the stick and the stored nodes, because hasLeft compares against
      // it. If the request fails, the former list stays.
      this.listed = await nodesOn(gateway);
      return this.listed.filter((node) => node.type !== STICK && !this.isStored(node));
    } catch (error) {
      if (!(error instanceof LearnFailure)) throw error;
      this.tellFailure(error);
      return [];
    }
  }
  private isStored({ id }: ZwaveNode): boolean {
    // The gateway is part of the identity: node 4 of another stick doesn't hide node 4 of this
    // one. The address is text here just as in zwaveInfo, or stored nodes would not be recognised.
    return isTaken({ type: this.system, address: String(id), gateway: this.gateway.index });
  }

  private drawNodes(nodes: ZwaveNode[]): void {
    if (!nodes.length) {
      return fill(this.results, join(text('devices_not_found'), ' ', text('zwave_include_devices')));
    }
    // The callback is wrapped in an arrow function because enable is declared further down.
    // Handing over enable itself would read it before its initialisation and throw.
    const list = new MListView<NewDevice & { text: string }>()
      .setLabel(text('select_devices_to_add'))
      .setMultipleSelection(true)
      .setList(nodes.map((node) => this.entryOf(node)))
      .setCallback(() => enable());
    const form = new MFormBuilder()
      .addView(list)
      .addButton('add-btn', text('add'), 'blue', () => this.addAll(list.getValues()))
      .build();
    const enable = (): void => {
      form.querySelector<HTMLButtonElement>('#add-btn')!.disabled = !list.getValues().length;
    };
    // Nothing is chosen at first, so the button has to start disabled.
    enable();
    fill(this.results, form);
  }
  private entryOf(node: ZwaveNode): NewDevice & { text: string } {
    const info = zwaveInfo(node, this.gateway);
    // A node without a name is listed and stored under its type, which zwaveInfo puts into data.
    const name = node.name || info.data || '';
    return { text: name, name, room: this._roomId, info };
  }
  /**
   * The event is triggered once, after the last device is stored, so listeners find all of them.
   */
  private addAll(chosen: NewDevice[]): void {
    if (!chosen.length) return;
    for (const { name, room, info } of chosen) SystemData.addDevice({ name, room, info });
    MEvents.trigger(MEvents.DEVICE_ADDED);
  }

  // Inclusion and exclusion

  async _inclusion(): Promise<void> {
    // Tells two endings apart. If withStick answers false, the failure was told already or the
    // screen is gone. If it answers true and this is still false, the interviews ran out, which
    // gives the warning. The list is read again in both of the latter's outcomes.
    let isComplete = false;
    const isOver = await this.withStick('0%', async (gateway) => {
      isComplete = await this.include(gateway);
    });
    if (!isOver) return;
    if (isComplete) MNoty.success(text('inclusion_success'));
    else MNoty.warning(text('inclusion_failed'));
    await this.listNetworkDevices();
  }
  /**
   * Each further interview is given the info of the node found before. A node at 60 after the
   * first round and at 100 after the second counts as included. One still below 100 after the
   * third does not, nor does a round that ends without a node.
   */
  private async include(gateway: GatewayObject): Promise<boolean> {
    let info: DeviceInfo | undefined;
    for (let count = 0; count < INTERVIEWS; count++) {
      const node = await this.interview(gateway, info);
      if (!node) return false;
      if (Number(node.interViewProgress) === COMPLETE) return true;
      info = zwaveInfo(node, this.gateway);
    }
    return false;
  }
  /** One interview; what it tells after its end, or after the user has left, counts no more. */
  private interview(gateway: GatewayObject, known?: DeviceInfo): Promise<ZwaveNode | undefined> {
    return new Promise((resolve, reject) => {
      // May be called many times. Only the first resolve or reject counts, since a promise settles
      // once.
      const told = (error: unknown, progress?: InclusionProgress): void => {
        if (error || !progress) return reject(new LearnFailure('inclusion_failed', error));
        if (progress.subprogress !== undefined) MOverlay.updateText(`${progress.subprogress}%`);
        if (progress.finish) resolve(progress.device);
      };
      const stop = ZWAVE2.interview(gateway, known ? { info: known } : null, told);
      // Leaving the screen stops the interview. The rejection is needed as well, or the promise
      // could stay open and withStick with it.
      this.scope.onEnd(() => {
        stop();
        reject(new LearnFailure());
      });
    });
  }

  async _exclusion(): Promise<void> {
    const failure: TextKey = 'exclusion_failed';
    const isOut = await this.withStick(null, async (gateway) => {
      // A lost answer doesn't mean a failed exclusion. If a node has vanished from the list, the
      // result is taken as a success; otherwise the error goes on to withStick.
      const { XC_SUC } = await learned((done) => ZWAVE2.exclusion(gateway, done), failure).catch(async (error) => {
        if (error.isLost && (await this.hasLeft(gateway))) return { XC_SUC: true };
        throw error;
      });
      if (!XC_SUC) throw new LearnFailure(failure);
    });
    if (!isOut) return;
    MNoty.success(text('exclusion_success'));
    await this.listNetworkDevices();
  }
  /** Whether a node of the last list has gone. The stick is in every list, so an empty one tells nothing. */
  private async hasLeft(gateway: GatewayObject): Promise<boolean> {
    // A failed request becomes an empty list, which proves nothing, so the first error stands.
    // With nodes 1, 4 and 5 before and 1 and 5 now, node 4 has left. A node that is new doesn't
    // count.
    const now = await nodesOn(gateway).catch(() => []);
    return now.length > 0 && this.listed.some(({ id }) => !now.some((node) => node.id === id));
  }
}

const nodesOn = async (gateway: GatewayObject): Promise<ZwaveNode[]> =>
  (await learned((done) => ZWAVE2.listDevices(gateway, done), 'request_error')) as ZwaveNode[];

/**
 * Brings a node into the form in which devices are stored: its type becomes data and its number a
 * text. Object() turns a missing instance into an empty object, so dpts and instance are then
 * undefined and nothing throws.
 */
function zwaveInfo(node: ZwaveNode, gateway: GatewayRecord): DeviceInfo {
  const { name, type: data, id, vendor, basicType, genericType, specificType } = node;
  const { interViewProgress, instanceInterViewProgress } = node;
  const instances = Object(node.instance) as Record<string, { commandClasses?: unknown } | undefined>;
  return {
    sys: 'uxa',
    type: 'ZWAVE2',
    name,
    data,
    address: String(id),
    gateway: gateway.index,
    vendor,
    interViewDone: true,
    basicType,
    genericType,
    specificType,
    dpts: instances[0]?.commandClasses,
    instance: Object.keys(instances)[0],
    interViewProgress,
    instanceInterViewProgress,
  };
}
