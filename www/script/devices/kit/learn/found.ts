/**
 * What was taught in where the gateway's answer got lost, or came after the wait for it had ended: that is what its list
 * has now and hadn't before.
 */
import { Systems } from '../../../../modules/gateway';
import { isSame, unitOf } from '../../../../modules/systemdata/identity';
import { pause } from '../../../core/async';
import { groupBy } from '../../../core/format';
import type { GatewayObject, Reply } from '../../../core/gateway';
import { Patience } from '../../../core/patience';
import { ask } from '../../../services/gateway';
import { devicesIn, type GatewayDevice } from '../../../services/sync/records';
import { MSelectDlg } from '../../../ui/dialogs';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';

/** Gateways may listen for a device a little longer than the app waits for their answer. All else they do at once. */
const LISTENING = 35_000;
const ACTING = 5000;
const PAUSE = 2000;

/** "address 0512AB34 already exists, delete it first" */
const KNOWN = /\baddress\s+(\S+)\s+already exists/i;

const nameOf = ({ type, adr, sid }: GatewayDevice): string => `${type} ${adr} ${sid}`.toLowerCase();
const isChannel = ({ adr }: GatewayDevice): boolean => !!adr?.includes(':');

export class Finder {
  private readonly patience: Patience;

  private constructor(
    private readonly system: string,
    private readonly gateway: GatewayObject,
    private readonly isListening: boolean,
    private readonly known: ReadonlySet<string> | null,
  ) {
    this.patience = new Patience(isListening ? LISTENING : ACTING);
  }

  /** To be called before the teach-in begins. */
  static async before(system: string, gateway: GatewayObject, isListening: boolean): Promise<Finder> {
    const list = typesOf(system).length ? await read(gateway) : null;
    return new Finder(system, gateway, isListening, list && new Set(list.map(nameOf)));
  }

  /** In the form of the answer that got lost; nothing when there is nothing new, or the user takes none of it. */
  async find(): Promise<Reply | null> {
    const devices = await this.newDevices();
    const found = devices.length > 1 ? await chosenOf(devices) : devices[0];
    return found ? answerOf(found, this.isListening) : null;
  }

  /**
   * The device that the gateway won't teach in once more, since it has it: the app may have been closed the first time, or
   * another phone has taught it in.
   */
  async findKnown(refusal: unknown): Promise<Reply | null> {
    const [, address] = KNOWN.exec(String(Object(refusal).message)) ?? [];
    if (!address) return null;
    const [device] = await this.devices(({ type, adr }) => unitOf(type, adr) === unitOf(type, address));
    return device ? answerOf(device, this.isListening) : null;
  }

  private async newDevices(): Promise<GatewayDevice[][]> {
    const { known } = this;
    if (!known) return [];
    for (;;) {
      const devices = await this.devices((entry) => !known.has(nameOf(entry)));
      if (devices.length || this.patience.isOver()) return devices;
      await pause(PAUSE);
    }
  }
  /** Those of the system, each with its channels. */
  private async devices(isMeant: (entry: GatewayDevice) => boolean): Promise<GatewayDevice[][]> {
    const types = typesOf(this.system);
    const entries = (await read(this.gateway)) ?? [];
    const own = entries.filter((entry) => types.some((type) => isSame(type, entry.type)) && isMeant(entry));
    return Object.values(groupBy(own, ({ type, adr }) => `${type} ${unitOf(type, adr)}`));
  }
}

const typesOf = (system: string): readonly string[] => Systems[system]?.listedAs ?? [system];

async function read(gateway: GatewayObject): Promise<GatewayDevice[] | null> {
  const [error, entries] = await ask(gateway, 'getStates', { config: 1 });
  return error || !Array.isArray(entries) ? null : devicesIn(entries);
}

/** Another phone has taught one in at the same time. Which of them the user holds, only he knows. */
function chosenOf(devices: GatewayDevice[][]): Promise<GatewayDevice[] | null> {
  const list = devices.map((device) => ({ text: labelOf(device[0]!), value: device }));
  return new Promise((resolve) => {
    new MSelectDlg(list)
      .setTitle(text('select_device'))
      .setCallback(resolve)
      .setOverlayCallback(() => resolve(null))
      .show();
  });
}
const labelOf = ({ name, data, deviceType, adr }: GatewayDevice): string =>
  name || `${MUI.text(`devicename_${data ?? deviceType}`, MUI.text('device'))} ${adr}`;

/** A device that was heard answers for its channels, where it has some. */
function answerOf(entries: GatewayDevice[], isHeard: boolean): Reply {
  const channels = isHeard ? entries.filter(isChannel) : [];
  const told = (channels.length ? channels : entries).map(({ adr, data, deviceType, state: _state, ...entry }) => ({
    ...entry,
    address: adr,
    data: data ?? deviceType,
  }));
  return told.length > 1 ? told : told[0]!;
}
