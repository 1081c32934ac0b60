/**
 * Dialogs as questions. Each resolves with the answer, or with nothing when the user leaves it in any other way: by
 * cancel, the back key or a tap beside it. Pickers work on values of their own, so that nothing has changed then.
 */
import { pause } from '../../core/async';
import { View } from '../../core/view';
import { MInputDlg, MSelectDlg, MViewDlg, type SelectEntry } from '../../ui/dialogs';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

/** A view that is shown in a dialog; its data are the answer. */
export abstract class Picker<T> extends View {
  abstract override getData(): T;
  /** There is no answer yet: the button does nothing. */
  get cantClose(): boolean {
    return false;
  }
}

export interface Question {
  title: Child;
  /** What the button says that takes the answer. */
  ok?: Child;
}

/** A dialog that follows another opens once that one has gone. */
const GAP = 300;
let answeredAt = Number.NEGATIVE_INFINITY;

async function afterTheLast(): Promise<void> {
  const left = GAP - Math.abs(performance.now() - answeredAt);
  if (left > 0) await pause(left);
}

/** `open` shows a dialog, which calls back with an answer, and without one when it is gone. */
async function answerOf<T>(open: (answer: (value?: T) => void) => void): Promise<T | undefined> {
  await afterTheLast();
  const answer = await new Promise<T | undefined>(open);
  answeredAt = performance.now();
  return answer;
}

export const askBy = <T>(picker: Picker<T>, { title, ok = text('apply') }: Question): Promise<T | undefined> =>
  answerOf((answer) => {
    const dialog = new MViewDlg(picker).setTitle(title).setOkText(ok).showCancel(true);
    dialog.setCallback((data: T) => picker.cantClose || answer(data)).show();
    picker.scope.onEnd(() => answer());
  });

class OneOf<V> extends MSelectDlg<V> {
  gone?: () => void;
  protected override onClosed(): void {
    this.gone?.();
  }
}

/** Lists that don't fit a screen can be searched. */
export const SEARCHED_FROM = 12;

/** One tap chooses and closes. `current` is marked. */
export const askOne = <V>(
  list: SelectEntry<V>[],
  { title, current, search = list.length >= SEARCHED_FROM }: { title: Child; current?: V; search?: boolean },
): Promise<V | undefined> =>
  answerOf((answer) => {
    const dialog = new OneOf(list, current).setTitle(title).setActiveItem(true).setSearch(search).showCancel(true);
    dialog.gone = () => answer();
    dialog.setCallback(answer).show();
  });

class OneText extends MInputDlg {
  gone?: () => void;
  protected override onClosed(): void {
    this.gone?.();
  }
}

interface TextQuestion {
  label: Child;
  /** What is wrong with a text, which then isn't taken. */
  refuse?: (value: string) => Child;
}

const askText = (dialog: OneText, { label, refuse }: TextQuestion): Promise<string | undefined> =>
  answerOf((answer) => {
    dialog.setLabel(label);
    dialog.gone = () => answer();
    dialog.setCallback((typed) => {
      // What was wrong with the text before.
      MNoty.clear();
      const problem = refuse?.(typed);
      if (problem) return MNoty.warning(problem);
      answer(typed);
      dialog.hide();
    });
    dialog.show();
  });

export const inputDlg = (value: string, question: TextQuestion) => askText(new OneText(value), question);
/** Several lines. */
export const inputAreaDlg = (value: string, question: TextQuestion) =>
  askText(new OneText(value).isTextArea(), question);
