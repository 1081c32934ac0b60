/** The picker for a plain number, such as a volume. */
import { MSliderView } from '../../ui/controls';
import { el } from '../../ui/dom';
import { including } from '../model/values';
import { askBy, Picker, type Question } from './ask';

/**
 * `range` and `unit` shape the slider; `question` as a whole also goes on to `askBy`.
 */
interface NumberQuestion extends Question {
  range: readonly [min: number, max: number];
  unit: string;
}

class NumberPicker extends Picker<number> {
  constructor(
    private value: number,
    private readonly question: NumberQuestion,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { range, unit } = this.question;
    // The slider's limits are worked out from the offered range together with the current value,
    // not from the range alone.
    const { min, max } = including({ min: range[0], max: range[1] }, this.value);
    // Stores what the slider reports, so `getData` has the latest number. If it reports nothing,
    // the value given at the start is the answer.
    const told = (value: number): void => {
      this.value = value;
    };
    const slider = new MSliderView().setRange(min, max).setValue(this.value).setCallback(told, told).showValue(unit);
    const place = el('div', { class: 'value-slider' });
    slider.render(place);
    container.append(place);
  }
  getData(): number {
    return this.value;
  }
}

export const askNumber = (value: number, question: NumberQuestion): Promise<number | undefined> =>
  askBy(new NumberPicker(value, question), question);
