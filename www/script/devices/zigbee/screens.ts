/** Teaches Zigbee lamps in, and shows what each of them can do. */
import { isTaken } from '../../../modules/systemdata/identity';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { LightScreen } from '../kit/details';
import { LearnScreen } from '../kit/learn';
import { commandsOf } from './commands';

/**
 * Every lamp that has just been switched on answers, also those that the app has. They are left out; when there are no
 * others, one of them is named as known.
 */
export class MAddZigbeeDeviceView extends LearnScreen {
  protected readonly system = 'ZIGBEE';
  protected override readonly stick = 'zigbee';
  protected override readonly instruction = 'learnZigbee';
  protected override get helpVendor(): string {
    return 'zigbee';
  }
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const lamps: Reply[] = [await super.request(gateway)].flat();
    const fresh = lamps.filter((lamp) => !isTaken({ type: this.system, address: lamp?.address }));
    return fresh.length ? fresh : lamps.slice(0, 1);
  }
  protected override about({ endpoints }: Reply): Partial<DeviceInfo> {
    return { data: undefined, endpoints };
  }
}

/** The bar runs from cold to warm, and a lamp's kelvins from warm to cold: both together are always this many. */
const BOTH_ENDS = 7000;
/** The level in percent at which a lamp comes back that was dimmed down to nothing. */
const WOKEN = 25;

export class MZigbeeLightDetailView extends LightScreen {
  private readonly known = commandsOf(this._device.info);
  protected override readonly power = 'onoff';
  protected override readonly goesDark = true;
  protected override readonly brightness = { state: 'level', command: 'dimTo' };
  protected override readonly colour = this.offers('dimTo') ? { state: 'rgb', command: 'setRGB' } : null;
  protected override readonly white = { command: 'setColorTemp', range: [1000, 6000] } as const;
  protected override readonly reads = { waits: [2000] };

  protected override offers(command: string): boolean {
    return this.known.has(command);
  }
  protected override turn(on: boolean): void {
    if (on && this.offers('dimTo') && this._states.get('level') === 0) this._states.set('level', WOKEN);
    this.set('onoff', on ? 'on' : 'off', on ? 'on' : 'off');
  }
  protected override dimTo(level: number): void {
    this._states.set('onoff', level > 0 ? 'on' : 'off');
    this.set('level', level, 'dimTo', level);
  }
  protected override whiteTo(value: number, colour?: string): void {
    this.showColour(colour);
    this.send('setColorTemp', BOTH_ENDS - value);
  }
}
