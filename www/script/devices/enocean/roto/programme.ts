/** The ventilation programme of Roto's window drive: how far it opens the window, and for how long. */
import { type DeviceCommand, isKnown, type StateValue } from '../../../core/records';
import { el, fill } from '../../../ui/dom';
import type { Choice, MFormBuilder } from '../../../ui/forms';
import { selectField } from '../../../ui/forms/choice';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { numberIn } from '../../state-control';

const SECONDS = 60;
/** Minutes between two durations, and how many there are. */
const [STEP, DURATIONS] = [5, 24];

const positions = (): Choice[] => Array.from({ length: 100 }, (_, i) => ({ value: i + 1, text: `${i + 1} %` }));
const durations = (): Choice[] =>
  Array.from({ length: DURATIONS }, (_, i) => (i + 1) * STEP).map((minutes) => ({
    value: minutes,
    text: `${minutes} ${text('minutes')}`,
  }));

type Follow = (state: string, draw: (value: StateValue) => void) => void;

/** The two choices, as the drive has them until the user changes one. */
export class Programme {
  private position: number | null = null;
  private minutes: number | null = null;

  constructor(private readonly chosen?: () => void) {}

  render(form: MFormBuilder, follow: Follow): void {
    const add = (
      name: 'position' | 'duration',
      list: Choice[],
      state: string,
      take: (value: StateValue) => unknown,
    ) => {
      const place = el('div');
      let isChosen = false;
      const callback = (value: number): void => {
        // A choice that was sent comes back as a state.
        isChosen = !this.chosen;
        take(value);
        this.chosen?.();
      };
      form.addCustom(place);
      follow(state, (value) => {
        if (isChosen) return;
        const known = take(state === 'functionDuration' && isKnown(value) ? Number(value) / SECONDS : value);
        fill(place, selectField({ name, label: text(name), list, value: known, callback }));
      });
    };
    add('position', positions(), 'functionTilt', (value) => {
      this.position = isKnown(value) ? numberIn(value) : null;
      return this.position;
    });
    add('duration', durations(), 'functionDuration', (value) => {
      this.minutes = isKnown(value) ? numberIn(value) : null;
      return this.minutes;
    });
  }

  /** The drive has none, and the user hasn't chosen one either. */
  get isNone(): boolean {
    return this.position === 0 && this.minutes === 0;
  }
  /** What the drive is sent. Nothing, and a notice, while one of the two is missing. */
  complete(): DeviceCommand['ext'] {
    const { position, minutes } = this;
    if (position && minutes) {
      return [
        { value: 'position', ext: position },
        { value: 'duration', ext: minutes * SECONDS },
      ];
    }
    MNoty.warning(text(position ? 'no_duration_selected' : 'no_value_selected'));
    return undefined;
  }
  get states(): Record<string, StateValue> {
    return { functionTilt: this.position ?? '?', functionDuration: (this.minutes ?? 0) * SECONDS };
  }
}
