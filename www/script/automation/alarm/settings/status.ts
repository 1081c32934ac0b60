/** Which of the alarm's rules are armed, as its gateway tells it. */
import type { GatewayRecord } from '../../../core/records';
import { type AlarmStatus, type DetailedAlarmState, MAlarmWatch, MKxAlarmHandler2 } from '../../../services/alarm';
import { FramedScreen } from '../../../settings/gateways/screen';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MStateListView } from '../../../ui/widgets';

/**
 * The order of both lists is the order of the rows: presence before absence, and within a mode the
 * warning before the alarm.
 */
const MODES = ['presence', 'absence'] as const;
const KINDS = ['prealarm', 'alarm'] as const;

export class MAlarmStatusView extends FramedScreen {
  constructor(private readonly record: GatewayRecord) {
    super();
  }

  protected draw(): void {
    // The watch starts before the question, so that the answer finds a listener. It is bound to
    // the scope of the screen, and each status that comes in draws the list anew.
    MAlarmWatch.watch(this.scope, (status) => this.drawStatus(status));
    void this.wait(() => MAlarmWatch.ask(this.record));
  }

  private drawStatus({ rules }: AlarmStatus): void {
    // Emptied first, as a later status would otherwise add a second list below the first.
    this.content.replaceChildren();
    if (rules) this.drawStates(rules);
    else this.content.append(el('p', { class: 'gateway-hint' }, text('erroralarmstate')));
  }

  private drawStates(state: DetailedAlarmState): void {
    const { name, info } = this.record;
    // Without devices that warn, the rows for the warning rules are left out: two rows in place of
    // four.
    const kinds = MKxAlarmHandler2.hasPreAlarmDevices() ? KINDS : (['alarm'] as const);
    // The `type`, such as 'presence alarm', is unique to a row and ties its value to it in
    // `updateStates`.
    const rows = MODES.flatMap((mode) =>
      kinds.map((kind) => ({
        type: `${mode} ${kind}`,
        text: text(kind === 'alarm' ? `${mode}_mode` : kind),
        icon: `alarm/${mode}.png`,
        value: text(state[mode][kind] ? 'active' : 'inactive'),
      })),
    );
    this.content.append(el('h2', { class: 'column-title' }, `${name} (${info.ip ?? ''})`));
    new MStateListView()
      .setList(rows)
      .render(this.content)
      .updateStates(rows.map(({ type, value }) => ({ type, value })));
  }
}
