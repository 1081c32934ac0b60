/** Makes the teach-in screens that differ in their texts and in a few fields of the record: one row of a table each. */
import type { Reply } from '../../../core/gateway';
import type { DeviceInfo } from '../../../core/records';
import type { ViewClass } from '../../../core/registry';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import type { CatalogItem } from '../../catalogs/items';
import { LearnFailure, type Stick } from '../../kit/learn';
import { learnENOCEAN } from '../requests';
import { EnOceanScreen } from '../teachin';

interface Wizard {
  /** What to do before the start button is pressed, and after it. */
  learn: TextKey;
  wait: TextKey;
  start?: TextKey;
  /** What has to be done before all that, on a page of its own. */
  first?: TextKey;
  /** Below "images/vendors". */
  picture?: string;
  /** The new device's name. */
  name: string;
  vendor?: string;
  /** The device's appearance; none for those that have only one. */
  target?: string | null;
  /** Tells every failure alike, and asks no questions about a device that the gateway knows. */
  isPlain?: boolean;
  /** The gateway listens for so many milliseconds. */
  timeout?: number;
  /** Fields that only these devices have. */
  about?(reply: Reply): Partial<DeviceInfo>;
}

/** For screens that tell every failure alike. */
export async function withPlainFailure<T>(teach: () => Promise<T>): Promise<T> {
  try {
    return await teach();
  } catch (error) {
    throw error instanceof LearnFailure ? new LearnFailure(undefined, error.reason) : error;
  }
}

/** `hasStick` is false for what only gateways with a radio of their own teach in. */
export function wizard(describe: (item: CatalogItem) => Wizard, hasStick = true): ViewClass<EnOceanScreen> {
  return class extends EnOceanScreen {
    private readonly row = describe(this.item);
    protected override readonly instruction = this.row.learn;
    protected override readonly waiting = this.row.wait;
    protected override readonly startText = this.row.start ?? 'start';
    protected override readonly stick: Stick | undefined = hasStick ? 'enocean' : undefined;

    protected override get vendor(): string {
      return this.row.vendor ?? super.vendor;
    }
    protected override get helpVendor(): string {
      return this.item.manufacturer ?? this.vendor;
    }
    protected override get defaultName(): string {
      return this.row.name;
    }
    protected override getLearnPictures(): readonly string[] {
      const { picture } = this.row;
      return picture ? [`./images/vendors/${picture}.png`] : [];
    }

    override render(root: HTMLElement): void {
      super.render(root);
      if (this.row.first) void this.prepare(this.row.first);
    }
    private async prepare(instruction: TextKey): Promise<void> {
      try {
        await this.step({ text: text(instruction), buttons: ['next'] });
        this.showSettings();
      } catch (error) {
        if (!(error instanceof LearnFailure)) throw error;
      }
    }

    protected override request(): Promise<Reply> {
      const { isPlain } = this.row;
      return isPlain
        ? withPlainFailure(() => this.wait(() => this.send()))
        : this.unlessKnown(() => this.wait(() => this.send()));
    }
    protected override send(): Promise<Reply> {
      return learnENOCEAN(this.gateway, this.parameters(), this.row.timeout);
    }
    protected override about(reply: Reply): Partial<DeviceInfo> {
      const { target, about } = this.row;
      return { ...super.about(reply), _target: target ?? undefined, ...about?.(reply) };
    }
  };
}
