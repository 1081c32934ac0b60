/** What all steps of the fan's setup have: the wizard, and the way in which they ask the fan. */
import type { Fan } from '../../../../modules/lan/gealan';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { type FailureKey, FanView } from '../view';
import type { MGealanFanSetupPage } from './wizard';

export abstract class WizardStep extends FanView {
  constructor(protected readonly wizard: MGealanFanSetupPage) {
    super();
  }
  render(root: HTMLElement): void {
    this.root = root;
    this.draw();
  }
  protected abstract draw(): void;

  /** Speaks to the fan once the phone is in its network. Null after a failure: the step stays for another try. */
  protected async request<T>(waiting: TextKey, failure: FailureKey, work: () => Promise<T>): Promise<T | null> {
    return (await this.wizard._connectWifi()) ? this.attempt(failure, work, text(waiting)) : null;
  }
}

export abstract class FanStep extends WizardStep {
  constructor(
    wizard: MGealanFanSetupPage,
    protected readonly fan: Fan,
  ) {
    super(wizard);
  }
}

export const orLine = (): HTMLElement => el('div', { class: 'fan-or caps' }, '— ', text('or'), ' —');
