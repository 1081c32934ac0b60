/** One actuator in a PCT14 device list: what it is, and its table of senders, into which the gateway is written. */
import { actuatorOf, entryCodesOf, firstEntry, GROUPED, HEATERS, LAST_ENTRY, METERS } from './pct14-kinds';

/** An element whose children are looked up by name. */
export class PCT14XMLNode {
  constructor(readonly element: Element) {}

  getChild(name: string): Element | undefined {
    return [...this.element.children].find(({ tagName }) => tagName === name);
  }
  getChildTextContent(name: string): string | undefined {
    return this.getChild(name)?.textContent ?? undefined;
  }
}
const childOf = (element: Element | undefined, name: string): Element | undefined =>
  element && new PCT14XMLNode(element).getChild(name);
const textIn = (element: Element | undefined, name: string): string =>
  childOf(element, name)?.textContent?.trim() ?? '';

/** What the user chooses from, and what an import needs to know. */
export interface PCT14Summary {
  device: PCT14Device;
  /** The number on the bus. */
  address: string;
  data: string;
  deviceText: string;
  defaultName: string;
  /** The channels' names; an empty one for a channel without a name. */
  channels: readonly string[];
}

/** A sender that an actuator is to obey. */
interface GatewaySender {
  /** As eight hexadecimal digits. */
  id: string;
  /** The place among the addresses that are taught in, counted from 1. */
  position: number;
  /** The address stands for the operation mode of a heating channel. */
  isOperationMode: boolean;
  /** Whether every channel has such an address. */
  hasOperationMode: boolean;
}

const numberOf = (entry: Element): number => Number(textIn(entry, 'entry_number'));
/** One bit for each of four channels. */
const bitOf = (slot: number): number => 2 ** (slot - 1);
/** PCT14 reads the id from its last byte on, as one number. */
export const entryIdOf = (id: string): number => Number.parseInt((id.match(/../g) ?? []).reverse().join(''), 16);

export class PCT14Device {
  readonly address: string;
  private readonly type: number;
  private readonly version: number;
  private readonly product: ReturnType<typeof actuatorOf>;
  private readonly channels: readonly string[];

  constructor(private readonly element: Element) {
    const header = childOf(element, 'header');
    this.address = textIn(header, 'address');
    this.type = Number(textIn(header, 'devicetype'));
    this.version = Number(textIn(header, 'versionofsoftware'));
    this.product = actuatorOf(this.type, this.version);
    this.channels = this.readChannels();
  }

  private readChannels(): string[] {
    const list = childOf(this.element, 'channels') ?? childOf(this.element, 'groups');
    const names = [...(list?.children ?? [])].map((channel) => channel.getAttribute('description') ?? '');
    return this.product?.kind === 'eltako_frgbw14' ? names.slice(0, 1) : names;
  }

  /** Nothing for a type that can't be taught in. */
  get summary(): PCT14Summary | undefined {
    const { product, address, channels, element } = this;
    const name = textIn(element, 'description') || textIn(element, 'name');
    return (
      product && {
        device: this,
        address,
        data: product.kind,
        deviceText: product.name,
        defaultName: `${name} ${address}`,
        channels,
      }
    );
  }

  // The table of senders

  private get table(): Element | undefined {
    return childOf(childOf(this.element, 'data'), 'rangeofid');
  }
  private get entries(): Element[] {
    return [...(this.table?.children ?? [])].filter(({ tagName }) => tagName === 'entry');
  }
  private entryAt(number: number): Element | undefined {
    return this.entries.find((entry) => numberOf(entry) === number);
  }
  /** Nothing when all numbers from there on are in use. */
  private freeFrom(first: number): number | undefined {
    let number = first;
    while (number <= LAST_ENTRY && this.entryAt(number)) number++;
    return number <= LAST_ENTRY ? number : undefined;
  }
  private first(isOperationMode?: boolean): number | undefined {
    const { product, type, version, channels } = this;
    return firstEntry(product?.kind ?? '', { type, version, channels: channels.length }, isOperationMode);
  }

  /** False when the table has no room for the sender. */
  write(sender: GatewaySender): boolean {
    const { kind = '' } = this.product ?? {};
    if (!this.table || METERS.includes(kind)) return true;
    return HEATERS.includes(kind) && !sender.isOperationMode ? this.writeHeater(sender) : this.append(sender);
  }

  /** A heating channel obeys one controller, in an entry of its own. */
  private writeHeater({ id, position, hasOperationMode }: GatewaySender): boolean {
    const slot = hasOperationMode ? (position + 1) / 2 : position;
    const isSingle = this.channels.length < 2;
    const number = (this.first() ?? LAST_ENTRY) + slot - 1;
    const values = { entry_id: entryIdOf(id), entry_function: entryCodesOf('eltako_fhk', this.type).function };
    const known = this.entries.find((entry) => (isSingle ? [2, 3] : [number]).includes(numberOf(entry)));
    const channel = isSingle ? 1 : bitOf(slot);
    if (known) {
      for (const [name, value] of Object.entries({ ...values, entry_channel: channel })) {
        const child = childOf(known, name);
        if (child) child.textContent = String(value);
      }
    } else if (!isSingle || !this.count) this.add({ number, ...values, button: 0, channel });
    return true;
  }

  private append({ id, position, isOperationMode }: GatewaySender): boolean {
    const { type, version, product, channels } = this;
    const isFour = channels.length === 4;
    const hasSlots = isOperationMode ? channels.length > 1 : isFour;
    const slot = hasSlots ? (isOperationMode ? position / 2 : position) : 1;
    const first = this.first(isOperationMode);
    const free = this.freeFrom(first ?? LAST_ENTRY);
    // Each channel keeps a distance from the first free number, as PCT14 expects it.
    const number = free && this.freeFrom(isOperationMode ? free : free + slot - 1);
    const entry_id = entryIdOf(id);
    if (!number) return first === undefined && textIn(this.entryAt(LAST_ENTRY), 'entry_id') === String(entry_id);
    const { function: entry_function, button } = entryCodesOf(product?.kind ?? '', type, isOperationMode);
    let channel = hasSlots ? bitOf(slot) : isOperationMode ? 1 : position;
    if (product?.kind === 'eltako_frgbw14') channel = 15;
    if (GROUPED.includes(type)) channel = channels.length === 1 ? (version === 17 ? 7 : 16) : channel - 1;
    this.add({ number, entry_id, entry_function, button, channel });
    return true;
  }

  private get count(): number {
    return Number(this.table?.getAttribute('numberofentries')) || 0;
  }
  private add(values: { number: number; entry_id: number; entry_function: number; button: number; channel: number }) {
    const { table } = this;
    if (!table) return;
    // In the document's own namespace, so that none is written out.
    const make = (name: string): Element => table.ownerDocument.createElementNS(table.namespaceURI, name);
    const entry = make('entry');
    entry.setAttribute('maxnumberofcharacter', '47');
    entry.setAttribute('description', '');
    const children = {
      entry_number: values.number,
      entry_id: values.entry_id,
      entry_function: values.entry_function,
      entry_button: values.button,
      [GROUPED.includes(this.type) ? 'entry_group' : 'entry_channel']: values.channel,
      entry_value: 0,
    };
    for (const [name, value] of Object.entries(children)) {
      const child = make(name);
      child.textContent = String(value);
      entry.append(child);
    }
    table.append(entry);
    table.setAttribute('numberofentries', String(this.count + 1));
  }
}
