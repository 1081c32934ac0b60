/** Which of the alarm's rules are armed, as its gateway tells it. */
import type { GatewayRecord } from '../../../core/records';
import { type DetailedAlarmState, MKxAlarmHandler2 } from '../../../services/alarm';
import { FramedScreen } from '../../../settings/gateways/screen';
import { el } from '../../../ui/dom';
import { MEvents } from '../../../ui/events';
import { text } from '../../../ui/markup';
import { MStateListView } from '../../../ui/widgets';
import { ARMED } from '../arming/pad';

const MODES = ['presence', 'absence'] as const;
const KINDS = ['prealarm', 'alarm'] as const;

export class MAlarmStatusView extends FramedScreen {
  constructor(private readonly record: GatewayRecord) {
    super();
  }

  protected draw(): void {
    void this.wait(() => this.load());
    // Another phone, or a key, arms too.
    this.scope.add(MEvents.on(MEvents.ALARM_UPDATE, () => void this.load()));
  }

  private async load(): Promise<void> {
    const [errors, state] = await new Promise<[object, DetailedAlarmState]>((resolve) =>
      MKxAlarmHandler2.getAlarmState(this.record, (...answer) => resolve(answer as never), true),
    );
    if (this.scope.ended) return;
    this.content.replaceChildren();
    if (Object.keys(errors).length) {
      this.content.append(el('p', { class: 'gateway-hint' }, text('erroralarmstate')));
    } else this.drawStates(state);
  }

  private drawStates(state: DetailedAlarmState): void {
    const { name, info } = this.record;
    const kinds = MKxAlarmHandler2.hasPreAlarmDevices() ? KINDS : (['alarm'] as const);
    const rows = MODES.flatMap((mode) =>
      kinds.map((kind) => ({
        type: `${mode} ${kind}`,
        text: text(kind === 'alarm' ? `${mode}_mode` : kind),
        icon: state[mode][kind] ? ARMED[mode] : `alarm/${mode}.png`,
        value: text(state[mode][kind] ? 'active' : 'inactive'),
      })),
    );
    this.content.append(el('h2', { class: 'alarm-caption' }, `${name} (${info.ip ?? ''})`));
    new MStateListView()
      .setList(rows)
      .render(this.content)
      .updateStates(rows.map(({ type, value }) => ({ type, value })));
  }
}
