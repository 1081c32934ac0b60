/** Teaches WR actuators in, moves a winder to its position, and lets go of an actuator with its last channel. */
import { devicesOn } from '../../../modules/systemdata/identity';
import type { Params, Reply } from '../../core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MBlindDetailView } from '../kit/details';
import { announceTogether, LearnScreen, type NewDevice, nameOfKind } from '../kit/learn';
import { MSimpleSettingsView } from '../settings/simple';

export class MWrBlindDetailView extends MBlindDetailView {
  protected override readonly position = 'state';
  protected override readonly ends = { moveUp: 0, moveDown: 100 };
}

/** The last two digits of an address are the channel's. */
const actuatorIn = (address = ''): string => address.slice(0, 6);

const channels: Record<string, number> = { 'eAKTOR-S': 2, switch4: 4, shutter2: 2 };
/** The one actuator of its series with a single channel. */
const SINGLE = 'eA310';

export class MAddWrDeviceView extends LearnScreen {
  protected readonly system = 'WR';
  protected override readonly radio = { mode868: '80' };
  protected override readonly instruction = 't_learn_eo_eltako_learnbtn';
  protected override readonly waiting = 't_learn_eo_eltako_press_learnbtn';
  protected override readonly refusesKnown = false;

  protected override get helpVendor(): string {
    return 'wir';
  }
  protected override get kindName(): string {
    const { category } = this.item;
    return nameOfKind(category === 'shading' ? 'shutter' : category);
  }
  protected override parameters(): Params {
    return { data: this.item.subtype };
  }
  protected override about({ data }: Reply): Partial<DeviceInfo> {
    return { data, subtype: this.item.subtype };
  }

  /** The gateway answers with the actuator's first channel; its list, where the answer got lost, has them all. */
  protected override records(result: Reply, index: number): NewDevice[] {
    if (index > 0) return [];
    const [first] = super.records(result, index) as [NewDevice];
    const { subtype = '', text: name } = this.item;
    const count = name === SINGLE ? 1 : (channels[subtype] ?? 1);
    const others = Array.from({ length: count - 1 }, (_, place) => place + 2);
    return [first, ...others.map((channel) => channelOf(first, channel))];
  }
  /** The settings of the first channel follow. */
  protected override announce([first]: DeviceRecord[]): void {
    if (first) announceTogether([first]);
  }
}

/** The gateway tells the id of the first channel alone. */
const channelOf = ({ name, room, info: { sid: _sid, ...info } }: NewDevice, channel: number): NewDevice => ({
  name: `${name} ${text('channel')} ${channel}`,
  room,
  info: { ...info, address: `${actuatorIn(info.address)}0${channel}` },
});

export class MWrDeviceSettingsView extends MSimpleSettingsView {
  /** The gateway drives an actuator as long as the app has one of its channels. */
  protected override _sharesRadioDevice(): boolean {
    return devicesOn(this._device.info).some(({ index }) => index !== this._device.index);
  }
}
