/** One road through the add-device screen: lists that lead to a learn screen, and the settings of what it taught in. */
import type { Scope } from '../../core/scope';
import type { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MListView, MStepsView, type StepView } from '../../ui/widgets';
import type { CatalogItem } from '../catalogs/items';

/** Opens what an item leads to; false when there is nothing, and the list stays. */
type Choose<T> = (item: T) => Promise<boolean> | boolean;

export class Road {
  readonly steps: MStepsView;
  private readonly captions: string[] = [''];

  constructor(owner: Scope, changed: () => void) {
    this.steps = new MStepsView(owner).setCallback(changed);
  }

  /** The caption says what led to the step. */
  push(caption: string, step: StepView | View): void {
    this.captions.splice(this.steps.getStep() + 1, Number.POSITIVE_INFINITY, caption);
    this.steps.add(step).next();
  }
  /** Steps that a learn screen adds itself go on under its caption. */
  get caption(): string {
    return this.captions[this.steps.getStep()] ?? this.captions.at(-1)!;
  }
  /** The steps that led to a new device go: nobody comes back to them. */
  finish(settings: View): void {
    this.steps.add(settings).next(null, true);
  }
}

/** A list answers one tap, until the user comes back to it. */
export class ListStep<T extends { text: string } = CatalogItem> implements StepView {
  private readonly list = new MListView<T>();

  /** `shown` runs whenever the list comes into sight. */
  constructor(
    label: TextKey,
    items: T[],
    choose: Choose<T>,
    private readonly shown?: () => void,
  ) {
    this.list
      .setLabel(text(label))
      .setList(items)
      .setPlaceholder(text('t_no_search_results'))
      .setCallback(async (item) => {
        if (!(await choose(item))) this.onResume();
      });
  }
  render(container: HTMLElement): void {
    this.onResume();
    this.list.render(container);
  }
  onResume(): void {
    this.list.fireCallbackOnce();
    this.shown?.();
  }
  showOnly(items: T[]): void {
    this.list.setList(items).rerender();
  }
}
