/** Marks a screen whose command is under way. Meanwhile its controls show what was asked for, not what is. */
import type { Scope } from '../core/scope';

/** Most answers come faster, and nobody needs to see that. */
const UNNOTICED = 1000;

export function waitingMark(scope: Scope, place: () => HTMLElement | undefined): (isWaiting: boolean) => void {
  let end: (() => void) | undefined;
  const mark = (isOn: boolean): void => {
    const element = place();
    if (!element) return;
    element.classList.toggle('waiting', isOn);
    element.ariaBusy = String(isOn);
  };
  return (isWaiting) => {
    end?.();
    end = undefined;
    if (isWaiting) end = scope.after(UNNOTICED, () => mark(true));
    else mark(false);
  };
}
