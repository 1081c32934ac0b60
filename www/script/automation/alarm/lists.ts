/** Choices of the alarm's forms. */
import { MUI } from '../../ui/mui';

export interface AlarmChoice<V = number> {
  value: V;
  text: string;
}

/**
 * Both ends are included: 0 to 10 by 5 gives 0, 5 and 10. If the step doesn't fit, the list ends
 * below `to`: by 4 it gives 0, 4 and 8.
 */
export const numberList = (from: number, to: number, step = 1): AlarmChoice[] =>
  Array.from({ length: (to - from) / step + 1 }, (_, index) => from + index * step).map((value) => ({
    value,
    text: String(value),
  }));

export const secondsList = (from: number, to: number, step = 1): AlarmChoice[] =>
  numberList(from, to, step).map(({ value }) => ({ value, text: `${value} ${MUI.text('seconds')}` }));

/**
 * The empty value counts as missing where a choice is required.
 */
export const pleaseChoose = (): AlarmChoice<string> => ({ value: '', text: MUI.text('please_choose') });
