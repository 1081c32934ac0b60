/** The siren: taught in by the button under its cover, which also has to be pressed when it is deleted. */
import type { Params, Reply } from '../../../core/gateway';
import type { DeviceInfo } from '../../../core/records';
import type { MFormBuilder } from '../../../ui/forms';
import { type Markup, text } from '../../../ui/markup';
import { infoRow } from '../../kit/settings';
import { LearnMode } from '../learn-mode';
import { learnENOCEAN } from '../requests';
import { radioLevel } from '../setting-rows';
import { TeachOutSettingsView } from '../settings/teach-out';
import { withPlainFailure } from '../wizards/wizard';
import { modelPictures } from './pictures';
import { EltakoScreen } from './screen';

/**
 * Teaches the siren in with one learn request, and describes the settings view from which it is
 * deleted. The learn mode picked in the form travels with the request, and protocol and hop count
 * come back from the reply into the device's record, where the settings view reads the hop count.
 * Both views share one instruction text, filled in with the name of the button to press: start or
 * delete.
 */
const TIMEOUT = 35_000;

export class MAddEltakoSirenDeviceView extends EltakoScreen {
  protected override readonly stick = undefined;
  protected override readonly waiting = 't_learn_eltako_eo_siren_search';
  protected override readonly cancelling = 'leave';
  private readonly mode = new LearnMode(this.scope, 0);

  protected override get mustAnswer(): boolean {
    return true;
  }
  protected override get target(): string | undefined {
    return this.subtype;
  }
  protected override _getLearnText(): Markup {
    return text('t_learn_eltako_eo_siren', text('start'));
  }
  protected override getLearnPictures(): readonly string[] {
    return modelPictures(this.item);
  }
  protected override extendForm(form: MFormBuilder): void {
    this.mode.addTo(form);
  }

  /**
   * Read when the request is sent, so the mode that counts is the one chosen at that moment.
   */
  protected override parameters(): Params {
    return { ...super.parameters(), saLearnMode: this.mode.chosen };
  }
  protected override request(): Promise<Reply> {
    return withPlainFailure(() => this.wait(() => learnENOCEAN(this.gateway, this.parameters(), TIMEOUT)));
  }
  protected override about(reply: Reply): Partial<DeviceInfo> {
    // The reply spells it hopCount, the record hopcount. The settings row reads the record's
    // spelling, so the two have to stay in step.
    const { deviceProtocol, hopCount: hopcount } = reply;
    return { ...super.about(reply), deviceProtocol, hopcount };
  }
}

export class MEltakoSirenSettingsView extends TeachOutSettingsView {
  protected override readonly removal = { isStrict: true, waiting: 't_learn_eltako_eo_siren_search' } as const;
  protected readonly teachOut = {
    hint: () => text('t_learn_eltako_eo_siren', text('delete')),
    start: 'delete',
  } as const;
  /**
   * Without a stored hop count the row shows "?", while a count of 0 is shown as 0.
   */
  protected override readonly rows = [
    infoRow({ label: 'hopcount', of: ({ info }) => String(info.hopcount ?? '?') }),
    radioLevel(' %'),
  ];
}
