/** What a device keeps of itself: read when its settings open, and written by them. */
import { Systems } from '../../../modules/gateway';
import type { GatewayError, Reply } from '../../core/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import type { SettingsForm } from '../settings/form';
import type { SettingsRow } from '../settings/rows';
import { MSimpleSettingsView } from '../settings/simple';

type Operation = 'getHMConfig' | 'setHMConfig' | 'getHMConfigK3' | 'setHMConfigK3' | 'executeCommandCravlon';
type Outcome = [error: GatewayError | null, reply?: Reply];

const asked = ({ uxa, info }: SettingsForm, operation: Operation, ...values: unknown[]): Promise<Outcome> =>
  new Promise((resolve) => {
    Systems.HM_X?.[operation](uxa, info, ...values, (error: GatewayError | null, reply?: Reply) =>
      resolve([error, reply]),
    );
  });

/** Covers the app until the device has answered. */
export const askHomematicDevice = (...question: Parameters<typeof asked>): Promise<Outcome> =>
  busy(text('pleasewait'), () => asked(...question));
export const tellDevice = (form: SettingsForm, value: string): Promise<Outcome> =>
  askHomematicDevice(form, 'executeCommandCravlon', { value });
/** Covers nothing: while the device drives, "stop" must be in reach. */
export const driveDevice = (form: SettingsForm, value: string): Promise<Outcome> =>
  asked(form, 'executeCommandCravlon', { value });

/** A screen that was opened by a teach-in comes while the last overlay still fades. */
const FADING = 350;

/** A settings screen that reads the device first. Without an answer it has what every device has. */
export abstract class ConfiguredSettings extends MSimpleSettingsView {
  protected override rows: readonly SettingsRow[] = [];
  /** For what the device keeps; nothing when it keeps none, or didn't tell. */
  protected abstract rowsFor(configuration?: Reply): readonly SettingsRow[];

  /** How this device is asked; nothing for one that keeps nothing. */
  protected abstract readonly question: 'getHMConfig' | 'getHMConfigK3' | null;
  /** Such a device always keeps something: an empty answer means that its settings couldn't be read. */
  protected readonly keepsSome: boolean = false;

  override render(root: HTMLElement): void {
    this.root = root;
    if (this.isNewDevice) this.scope.after(FADING, () => void this.open(root));
    else void this.open(root);
  }
  private async open(root: HTMLElement): Promise<void> {
    const { question } = this;
    let configuration: Reply | undefined;
    if (question && this._uxa) {
      const [error, reply] = await askHomematicDevice(this.form, question);
      if (this.scope.ended) return;
      const found = Array.isArray(reply) ? reply[0] : reply;
      if (!error && Object.values(found ?? {})[0]) configuration = found;
      else if (error || this.keepsSome) MNoty.warning(text('t_error_getting_device_settings'));
    }
    this.rows = this.rowsFor(configuration);
    super.render(root);
  }
}
