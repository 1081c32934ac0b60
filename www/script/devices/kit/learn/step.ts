/** One step of a teach-in: what to do now, what may be entered, and the ways on. */
import type { Scope } from '../../../core/scope';
import type { View } from '../../../core/view';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
import { MPageHandler } from '../../../ui/pages';
import { MLinkView } from '../../../ui/widgets';
import { Instructions, type LearnStage, placeOf } from './stage';

export interface Step {
  text: Child;
  /** Addresses of pictures; several take turns. */
  pictures?: readonly string[];
  /** Adds fields and other rows below the text. */
  fields?(form: MFormBuilder): void;
  /** A view that ends with the step, such as the test panel of a new device. */
  view?: View | null;
  /**
   * Keys of the buttons' texts, the main one first, with "or" before another way; or the buttons' names with their texts.
   */
  buttons?: readonly TextKey[] | Readonly<Record<string, Child>>;
  /** A way that few take, below the buttons. */
  link?: TextKey;
  /** Hides the arrows that lead back. The device's back key still leaves. */
  mustAnswer?: boolean;
}

/** The button or link that the user tapped, and what stood in the fields. */
export interface StepAnswer {
  name: string;
  value(field: string): string;
}

/** Buttons that take something away. */
const RED = ['cancel', 'delete'];

const namesOf = (buttons: NonNullable<Step['buttons']>): [name: string, text: Child][] =>
  isKeys(buttons) ? buttons.map((key) => [key, text(key)]) : Object.entries(buttons);
const isKeys = (buttons: NonNullable<Step['buttons']>): buttons is readonly TextKey[] => Array.isArray(buttons);

export class StepScreen {
  private readonly form = new MFormBuilder();
  private readonly instructions = new Instructions();
  private isBuilt = false;

  constructor(
    private readonly step: Step,
    private readonly answered: (answer: StepAnswer) => void,
  ) {}

  /** Shown again, it is as the user left it. */
  show(stage: LearnStage, onEnd: () => void): void {
    stage.show((scope) => {
      scope.onEnd(onEnd);
      if (!this.isBuilt) this.build(scope);
      this.isBuilt = true;
      return this.form.build();
    });
    if (this.step.mustAnswer) hideWayBack(stage.scope);
    stage.pictures = this.step.pictures ?? [];
    this.instructions.draw(stage.scope, this.step.text, stage.pictures);
  }

  private build(scope: Scope): void {
    const { form, step } = this;
    form.addInfo(this.instructions.element, undefined, true);
    step.fields?.(form);
    if (step.view) form.addCustom(placeOf(step.view, scope));
    const value = (field: string): string => form.getValue(field);
    for (const [index, [name, label]] of namesOf(step.buttons ?? ['continue']).entries()) {
      const look = RED.includes(name) ? 'red' : index ? '' : 'blue';
      if (name === 'or') form.addText({ text: join('- ', text('or'), ' -'), cssClasses: 'caps text-center' });
      else form.addButton(`${name}-btn`, label, look, () => this.answered({ name, value }));
    }
    const { link } = step;
    if (link) form.addView(new MLinkView().setText(text(link)).setCallback(() => this.answered({ name: link, value })));
  }
}

function hideWayBack(scope: Scope): void {
  MPageHandler.hideBackBtnHeader();
  MPageHandler.hideBackBtnMain();
  scope.onEnd(() => {
    MPageHandler.showBackBtnHeader();
    MPageHandler.showBackBtnMain();
  });
}
