/** Teaches MIP sensors in: they report to the gateway once their batteries are back. */
import type { Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { text } from '../../ui/markup';
import { LearnScreen, nameOfKind } from '../kit/learn';

export class MAddMipDeviceView extends LearnScreen {
  protected readonly system = 'MIP';
  protected override readonly instruction = 't_learn_mip_window_sensor';
  protected override readonly waiting = 't_learn_rehau_smartguard_search';
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  /** One word, as in "Fenstersensor". */
  protected override get defaultName(): string {
    // The sensor word is lowercased before it is appended, because it stands inside the compound:
    // "Fenster" and "Sensor" give "Fenstersensor".
    return `${text('window')}${nameOfKind('sensor').toLowerCase()}`;
  }
  protected override getLearnPictures(): string[] {
    return [0, 1].map((step) => `./images/vendors/gealan/mip_image_${step}.png`);
  }
  /**
   * The sensor's row in rows.ts takes this `data` as the folder of its pictures. An absent or
   * empty value gives an object without the key, not one with an undefined `data`.
   */
  protected override about({ data }: Reply): Partial<DeviceInfo> {
    return data ? { data } : {};
  }
}
