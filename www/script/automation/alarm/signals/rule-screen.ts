/** A screen that changes one rule of the alarm. It opens with the rule as it is now, and closes once that is saved. */
import type { AlarmRule } from '../../../services/alarm';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import type { Guard } from '../../../ui/guard';
import { type Markup, text } from '../../../ui/markup';
import { carryOut } from '../../editor/carry-out';
import type { RulesHome } from '../../rules/home';
import { changeRule, readRule } from '../stored';

/**
 * Drawing starts the load, and the loaded rule goes to drawRule, where a subclass builds its form.
 * The form later hands its change to store, which saves it and closes the screen. Subclasses also
 * supply the guard that decides whether the screen may be left.
 */
export abstract class RuleScreen extends FramedScreen {
  protected abstract readonly guard: Guard;

  constructor(
    protected readonly home: RulesHome,
    private readonly rule: number,
  ) {
    super();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    // A failed read becomes null, so that it ends in an explanation in place of the form.
    const rule = await this.wait(() => readRule(this.home.gateway, this.rule).catch(() => null));
    // The screen may have been closed while the gateway was answering; then nothing is drawn.
    if (this.scope.ended) return;
    if (rule) this.drawRule(rule);
    else this.explain('t_error_getting_alarmrules');
  }
  protected abstract drawRule(rule: AlarmRule): void;

  /** In place of a form. */
  protected explain(reason: TextKey): void {
    this.content.append(el('p', { class: 'gateway-hint' }, text(reason)));
  }

  protected async store(change: (rule: AlarmRule) => AlarmRule, question?: Markup): Promise<void> {
    const { home, guard } = this;
    const saved = await carryOut({
      question,
      gateway: home.primary,
      // The change is applied to a rule read anew at this moment, not to the one the form was
      // drawn from.
      request: () => changeRule(home.gateway, this.rule, change),
      done: 'success_general',
    });
    // Without a save the screen stays open and the guard stays in force.
    if (!saved) return;
    guard.release();
    this.leave();
  }
}
