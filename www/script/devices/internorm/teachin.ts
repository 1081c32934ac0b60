/** Teaches Internorm's devices in: handles report by themselves, blinds and fans are found by a search. */
import { IN } from '../../../modules/gateway/systems/internorm';
import { type GatewayError, type GatewayObject, NO_ANSWER, type Params, type Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { own } from '../../core/own';
import { asNumber, asWord, listed, recordOf } from '../../core/readers';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MListView } from '../../ui/widgets';
import type { CatalogItem } from '../catalogs/items';
import { LearnFailure, LearnScreen, learned, nameOfKind, takenAt } from '../kit/learn';

/** The screen for both kinds of devices. */
export class MAddInDeviceView extends View {
  constructor(
    private readonly room: number,
    private readonly item: CatalogItem,
    private readonly gateway: GatewayRecord,
  ) {
    super();
  }
  render(root: HTMLElement): void {
    // Upper and lower case count the same here. Any value other than `iw` leads to the search.
    const Screen = this.item.value.toLowerCase() === 'iw' ? HandleScreen : SearchScreen;
    this.show(new Screen(this.room, this.item, this.gateway), root);
  }
}

/** Tells the gateway's own words for what went wrong, where it has answered. */
abstract class InternormScreen extends LearnScreen {
  protected override readonly refusesKnown = false;
  protected override get helpVendor(): string {
    return 'IN';
  }
  protected override tellFailure(failure: LearnFailure): void {
    // `Object` turns a missing reason into an empty object, so taking it apart cannot throw on
    // null or undefined.
    const { code, message } = Object(failure.reason) as Partial<GatewayError>;
    // A text key of the app comes first, then the gateway's message. When no answer came, or the
    // message is empty, the base class has to tell the failure.
    const told = failure.textKey ? text(failure.textKey) : code !== NO_ANSWER && message;
    if (told) MNoty.about(this).error(told);
    else super.tellFailure(failure);
  }
}

class HandleScreen extends InternormScreen {
  protected readonly system = 'IW';
  protected override readonly instruction = 'internorm_window_add';
  protected override readonly startText = 'internorm_window_learn';
  protected override readonly waiting = 'internorm_login';

  protected override extendForm(form: MFormBuilder): void {
    const list = (['DKR', 'DKL'] as const).map((value) => ({ value, text: text(`internorm_${value}`) }));
    form.addSelect({ name: 'iw_side', list, value: 'DKR' });
  }
  protected override get kindName(): string {
    return nameOfKind('window');
  }
  protected override parameters(): Params {
    return { type: 'IW', subtype: this.chosen('iw_side') };
  }
  protected override about({ address }: Reply): Partial<DeviceInfo> {
    // The id is the seventh and eighth character of the address: `0123456789` would give `67`. The
    // chosen side is stored as `data`, and goes to the gateway as `subtype`.
    return { data: this.chosen('iw_side'), id: String(address).slice(6, 8) };
  }
}

/** The devices that answered the search. */
const foundIn = listed(recordOf({ id: asWord, data: asWord }));
type Found = ReturnType<typeof foundIn>[0];
/**
 * Tests the beginning only, so `fan` and `fanV2` both count as fans, while a blind has to match in
 * full.
 */
const isFan = ({ data }: Found): boolean => data.startsWith('fan');
const isBlind = ({ data }: Found): boolean => data === 'blind';

const icons: Record<string, string> = { blind: 'icons/devicetypes/shading.png', fan: 'icons/devicetypes/fan.png' };

/** The radio system has two groups: one for fans, and one for all others. */
const groupOf = ({ data }: Found): number => (data === 'fan' ? 0x66 : 0x65);
/** The device types of fans of the second generation. */
const SECOND_FANS = ['06', '07'];
const LOGIN_TIMEOUT = 20_000;

const inHex = (number: number): string => XC.getHexVal(number, 2).toLowerCase();

class SearchScreen extends InternormScreen {
  protected readonly system = 'IN';
  protected override readonly instruction = 'internorm_search';
  protected override readonly startText = 'search';
  protected override readonly failure = ['warning', 'devices_not_found'] as const;

  /**
   * Searches once, then repeats choosing and registering until one device is in. The reply of
   * `register` is what `records` and `about` work on afterwards.
   */
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const reply = await this.wait(() => learned((done) => IN.search(gateway, null, done)));
    const found = foundIn(reply).filter((device) => this.isWanted(device));
    if (!found.length) throw new LearnFailure();
    // The list stays for another try.
    for (;;) {
      // Stands outside the `try` on purpose: when the list ends without a choice, the rejection
      // leaves the loop instead of being told and followed by a new list.
      const device = await this.chosenOf(found);
      try {
        return await this.wait(() => register(gateway, device), text('internorm_login'));
      } catch (error) {
        // Only a `LearnFailure` on a screen that still exists leads to another round. Without the
        // check of the scope, the loop would go on for a screen that the user has left.
        if (!(error instanceof LearnFailure) || this.scope.ended) throw error;
        this.tellFailure(error);
      }
    }
  }
  /** A blind or a fan is listed only for who looks for one; what is neither always is. */
  private isWanted(device: Found): boolean {
    return (this.kind === 'shutter' || !isBlind(device)) && (this.kind === 'fan' || !isFan(device));
  }

  private chosenOf(found: Found[]): Promise<Found> {
    return new Promise((resolve, reject) => {
      const list = found.map((device) => ({
        device,
        icon: own(icons, device.data) ?? 'icons/other/stateless.png',
        text: `${this.nameFor(device.data)} ${device.id}`,
      }));
      this.stage.show((scope) => {
        // Leaving the list settles the promise, or `request` would wait for ever. If a device was
        // chosen before, this rejection has no effect, as a promise settles only once.
        scope.onEnd(() => reject(new LearnFailure()));
        const place = el('div');
        new MListView<(typeof list)[0]>()
          .setList(list)
          .hideArrowIcon()
          .setCallback(({ device }) => resolve(device))
          .render(place);
        return place;
      });
    });
  }
  private nameFor(data: string): string {
    return `${this.item.text} ${nameOfKind(data)}`;
  }

  protected override records(result: Reply, index: number) {
    // The name is made from the kind as the search told it, not from the `fanV2` that `about` may
    // put into the record.
    return super.records(result, index).map((device) => ({ ...device, name: this.nameFor(result.data) }));
  }
  protected override about({ data, id, native, deviceGroup, deviceType }: Reply): Partial<DeviceInfo> {
    // The device type from the login decides over the kind that was found: with `06` or `07` the
    // device is stored as `fanV2`.
    const kind = SECOND_FANS.includes(deviceType) ? 'fanV2' : data;
    // Without a device type from the login the field is left out altogether, rather than stored as
    // undefined.
    return { data: kind, id, native, deviceGroup, ...(deviceType && { deviceType }) };
  }
}

/**
 * By the device's own id, the address that it was given when no answer came. The gateway may have stored it there all the
 * same, so the next try takes this address again.
 */
const tried = new Map<string, string>();

async function register(gateway: GatewayObject, device: Found): Promise<Reply> {
  // The gateway is part of the key, so one device that is tried at two gateways has an entry for
  // each.
  const name = `${gateway._mac} ${device.id}`;
  const address = tried.get(name) ?? inHex(await freeAddress(gateway));
  // Noted before the login is sent, because `freeAddress` counts these entries as taken. From here
  // on no other device is offered the address while the outcome is open.
  tried.set(name, address);
  const deviceGroup = groupOf(device);
  // Id, address and group in a row: `11C0A4` at address 5 in group 0x65 logs in as `11C0A40565`.
  const id = `${device.id}${address}${inHex(deviceGroup)}`;
  const { deviceType } = await learned(
    (done) => gateway._executeRequest('inLogin', { adr: id }, { timeout: LOGIN_TIMEOUT }, done),
    't_learn_error',
  ).catch((error: LearnFailure) => {
    // An answer, even a refusal, settles that the address was not given, so the next try may ask
    // for a new one. Only silence keeps the entry.
    if (Object(error.reason).code !== NO_ANSWER) tried.delete(name);
    throw error;
  });
  // An entry left behind after success would go on reserving the address as one in doubt, and
  // would be used again if the device were taught in once more.
  tried.delete(name);
  return { address, data: device.data, id, native: device.id, deviceGroup, deviceType };
}

async function freeAddress(gateway: GatewayObject): Promise<number> {
  // Addresses in doubt count as taken whichever gateway they belong to, so one may be passed over
  // needlessly but is not given twice.
  const taken = [...(await takenAt('IN', gateway)), ...tried.values()];
  // Stored addresses are hexadecimal words, while the gateway's list holds numbers: `0a` has to
  // become 10 before the two can be compared.
  const devices = taken.map((address) => Number.parseInt(address, 16));
  const free = await learned((done) => IN.getFreeAddresses(gateway, { devices }, done));
  // Not every gateway heeds the list that it was given.
  const first = listed(asNumber)(free.devices).find((address) => !devices.includes(address));
  // Compared with undefined, since address 0 is falsy too and would otherwise be taken for no
  // address.
  if (first === undefined) throw new LearnFailure('internorm_no_free_address');
  return first;
}
