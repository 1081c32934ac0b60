/** An introduction in pages that are swiped, with a dot for each. */
import { Scope } from '../core/scope';
import { el } from './dom';
import { MPageHandler, type Page } from './pages';
import { onTouch } from './touch';
import { MStepsView, type StepView } from './widgets/steps';

interface TutorialConfig {
  views: StepView[];
  /** A swipe back from the first view leaves the tutorial. */
  closeFirstWithSwipe?: boolean;
  /** A swipe on from the last view leaves the tutorial. */
  closeLastWithSwipe?: boolean;
}

const CLOSE_DELAY = 100;

export class MTutorialPage implements Page {
  _ui?: { $root: HTMLElement };
  readonly scope = new Scope();
  private readonly steps = new MStepsView(this.scope);
  private readonly dots: HTMLElement[];

  constructor(private readonly config: TutorialConfig) {
    this.dots = config.views.map(() => el('i'));
    MPageHandler.add('tutorial', this);
  }

  onStart(): void {
    const container = el('main', { class: 'viewpage-container' });
    this._ui?.$root.append(container, el('footer', { class: 'tutorial-dots' }, ...this.dots));
    this.steps.render(container);
    const [first] = this.config.views;
    if (first) this.steps.add(first);
    onTouch({ el: container, onSwipeL: () => this.next(), onSwipeR: () => this.prev() });
    this.mark();
  }

  private prev(): void {
    if (!this.steps.hasPrev() && this.config.closeFirstWithSwipe) this.close();
    else this.steps.prev();
    this.mark();
  }

  /** A view is drawn when it is first reached, and again after stepping back past it. */
  private next(): void {
    const view = this.config.views[this.steps.getStep() + 1];
    if (view) this.steps.add(view).next();
    else if (this.config.closeLastWithSwipe) this.close();
    this.mark();
  }

  private close(): void {
    this.scope.after(CLOSE_DELAY, () => MPageHandler.back());
  }
  private mark(): void {
    this.dots.forEach((dot, index) => {
      dot.classList.toggle('active', index === this.steps.getStep());
    });
  }
}
