/** What all teach-ins of Eltako's devices share: the record, and after a success a panel on which the device is tried out. */
import type { Reply } from '../../../core/gateway';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import type { View } from '../../../core/view';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { nameOfKind } from '../../kit/learn';
import { EnOceanScreen } from '../teachin';
import { panels } from './panels';

/**
 * Takes category and series from the device's label where it has one, else from the catalog's
 * item, and feeds them into the record, the default name and the target. After a success,
 * succeed() keeps the new devices before it hands over to the base class, since tryOut() reads
 * that list to show one panel after another.
 */
export abstract class EltakoScreen extends EnOceanScreen {
  protected override readonly refusesKnown: boolean = true;
  private added: DeviceRecord[] = [];

  protected override get helpVendor(): string {
    return 'eltako';
  }
  protected override get helpModel(): string | undefined {
    return this.item.model;
  }
  protected get category(): string | undefined {
    return this.label?.category ?? this.item.category;
  }
  protected override get defaultName(): string {
    return `Eltako ${nameOfKind(this.category)}`;
  }
  /**
   * Only "shading" is renamed; any other category, even an undefined one, passes unchanged.
   */
  protected override get target(): string | undefined {
    return this.category === 'shading' ? 'shutter' : this.category;
  }
  protected get series(): string | number | undefined {
    return this.label?.br ?? this.item.br;
  }
  protected override about(reply: Reply): Partial<DeviceInfo> {
    const { series: br, item } = this;
    // A missing or zero series adds no br key at all.
    return { ...super.about(reply), deviceText: item.text, ...(br && { br }) };
  }

  protected override testPanel(device: DeviceRecord): View | null | undefined {
    const Panel = panels.get(device.info.data ?? '');
    return Panel ? new Panel(device, this.item) : null;
  }
  protected override succeed(devices: DeviceRecord[]): Promise<void> {
    this.added = devices;
    return super.succeed(devices);
  }
  /** Each of several channels has a panel of its own. */
  protected override async tryOut(panel: View | null, caption?: Child): Promise<boolean> {
    if (this.added.length < 2) return super.tryOut(panel, caption);
    for (const [index, device] of this.added.entries()) {
      // The first device uses the panel that was handed in; the later ones get theirs built here,
      // as their turn comes.
      const shown = index ? this.testPanel(device) : panel;
      const told = join(text('channel'), ` ${index + 1} - `, text('learn_success'));
      // One false answer ends the round, so the channels after it aren't shown.
      if (!(await super.tryOut(shown ?? null, told))) return false;
    }
    return true;
  }
}
