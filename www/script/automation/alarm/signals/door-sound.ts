/** What is heard from the opened front door until the alarm rings. It is stored with the door. */
import type { AlarmEntry } from '../../../services/alarm';
import type { GatewayIds } from '../../../services/gateway-ids';
import { FramedScreen } from '../../../settings/gateways/screen';
import { text } from '../../../ui/markup';
import { SignalForm } from './form';

/**
 * No horn among the keys, so the form offers sirens and players only.
 */
const DEFAULTS = {
  siren: { sound: '1', seconds: 3, volume: 0 },
  player: { sound: 'alert1.mp3', seconds: 1, volume: 30 },
};

/**
 * Stores nothing itself. Each change goes through `changed` to the opener at once, and the opener
 * saves it together with the door.
 */
export class MAlarmFrontDoorAudioView extends FramedScreen {
  constructor(
    private readonly ids: GatewayIds,
    private readonly entry: AlarmEntry,
    private readonly changed: (entry: AlarmEntry) => void,
  ) {
    super();
  }

  protected draw(): void {
    const { ids, entry, changed } = this;
    const leave = (): void => this.leave();
    // An empty entry means no sound. It is reported before the page closes.
    const remove = (): void => {
      changed({});
      leave();
    };
    const form = new SignalForm({
      ids,
      entry,
      defaults: DEFAULTS,
      changed,
      // Apply merely closes the page, as the choice has been reported already. For something
      // stored whose device is unknown, `kind` is null: apply is missing, and the other button
      // reads 'delete' and not 'remove'.
      finish(fields, kind, isEmpty) {
        if (kind) fields.addButton('apply-btn', text('apply'), 'blue', leave);
        if (!isEmpty) fields.addButton('remove-btn', text(kind ? 'remove' : 'delete'), 'red', remove);
      },
    });
    this.show(form, this.content);
  }
}
