/** The channels of a gateway's Elero radio, and the step on which one of them is chosen. */
import { ER } from '../../../modules/gateway/systems/elero';
import { isTaken } from '../../../modules/systemdata/identity';
import type { Reply } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { eleroKinds } from './kinds';
import type { MAddErDeviceView } from './teachin';

const CHANNELS = 60;

export interface Channel {
  /** Its address at the gateway: two hexadecimal digits. */
  code: string;
  isUsed: boolean;
}

const twoDigits = (number: number, base: number): string => number.toString(base).toUpperCase().padStart(2, '0');

/** A state that has "00" after its first colon belongs to a channel to which nobody is bound. */
const isEmpty = ({ type, state }: Reply): boolean =>
  type === 'ER' && String(state).split(':')[1]?.startsWith('00') === true;

/** A channel is in use when the gateway says so, or when the app has a device on it. */
export function channelsOf(entries: Reply[], gateway?: GatewayRecord): Channel[] {
  const used = new Set(entries.filter((entry) => !isEmpty(entry)).map(({ adr }) => adr));
  return Array.from({ length: CHANNELS }, (_, index) => {
    const code = twoDigits(index + 1, 16);
    const isKnown = !!gateway && isTaken({ type: 'ER', address: code, gateway: gateway.index });
    return { code, isUsed: used.has(code) || isKnown };
  });
}
/** People count them from 1 to 60. */
export function channelName({ code, isUsed }: Channel): Markup {
  const number = twoDigits(Number.parseInt(code, 16), 10);
  return isUsed ? join(number, ' (', text('inuse'), ')') : join(number);
}

export class MEleroChannelSelectView extends View {
  private root!: HTMLElement;

  constructor(private readonly addScreen: MAddErDeviceView) {
    super();
  }

  /** The channels are read each time, as others may have been bound meanwhile. */
  render(root: HTMLElement): void {
    this.root = root;
    void this.read();
  }
  private async read(): Promise<void> {
    const { uxa } = this.addScreen;
    const entries = await busy(
      null,
      () =>
        new Promise<Reply[] | undefined>((resolve) => {
          if (uxa) ER.getERDevicesFromGateway(uxa, (error, list) => resolve(error ? undefined : list));
          else resolve(undefined);
        }),
    );
    if (this.scope.ended) return;
    if (entries) this.draw(channelsOf(entries, this.addScreen.gateway));
    else this.offerRetry();
  }
  private offerRetry(): void {
    const form = new MFormBuilder().addInfo(text('t_error_channel_infos'), undefined, true);
    form.addButton('retry-btn', text('retry'), 'blue', () => void this.read());
    fill(this.root, form.build());
  }

  private draw(channels: Channel[]): void {
    const { addScreen } = this;
    const free = channels.find(({ isUsed }) => !isUsed);
    let chosen = free ?? channels[0]!;
    const list = channels.map((channel) => ({ value: channel.code, text: channelName(channel) }));
    const form = new MFormBuilder()
      .addInfo(text('t_select_er_channel'), undefined, true)
      .addSelect({
        name: 'channel-select',
        label: text('channel'),
        list,
        value: free?.code,
        callback: (chosenCode: string) => {
          chosen = channels.find(({ code }) => code === chosenCode) ?? chosen;
        },
      })
      .addSelect({
        name: 'type',
        label: text('type'),
        list: eleroKinds(addScreen.category, { sys: 'uxa', vendor: addScreen.item.vendor }),
        value: addScreen.kind,
        callback: (kind: string) => {
          addScreen.kind = kind;
        },
      })
      .addButton('next-btn', text('next'), 'blue', () => addScreen.bind(chosen));
    fill(this.root, form.build());
  }
}
