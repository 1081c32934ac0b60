/** The signal of one event of an alarm rule. */
import { type AlarmEntry, type AlarmRule, SIGNAL } from '../../../services/alarm';
import { Guard } from '../../../ui/guard';
import { type Markup, text } from '../../../ui/markup';
import type { RulesHome } from '../../rules/home';
import { addPause, SignalForm } from './form';
import { RuleScreen } from './rule-screen';
import { type Sound, type Sounder, soundersFor } from './signal';

export type SignalEvent = 'activation' | 'deactivation' | 'error';

/**
 * The list in the rule that holds the signal of each event. Its first entry carries the pause, the
 * second is the signal itself.
 */
const LISTS = { activation: 'onactivation', deactivation: 'ondeactivation', error: 'oncheckfail' } as const;

const siren = (sound: number): Sound => ({ sound: String(sound), seconds: 3, volume: 0 });
const player = (sound: string): Sound => ({ sound, seconds: 1, volume: 40 });
const horn = (sound: string): Sound => ({ sound, seconds: 0, volume: 0 });
/**
 * The keys also say which kinds of device can be chosen. An error has no entry for the horn, so a
 * horn isn't offered there.
 */
const DEFAULTS: Record<SignalEvent, Partial<Record<Sounder, Sound>>> = {
  activation: { siren: siren(12), player: player('activation1.mp3'), horn: horn('activate') },
  deactivation: { siren: siren(11), player: player('deactivation1.mp3'), horn: horn('deactivate') },
  error: { siren: siren(17), player: player('error1.mp3') },
};

/**
 * Keeps a working copy in `pause` and `entry`: the form changes these two, and only `save` or
 * `remove` hands them on to be stored.
 */
export class MAlarmConfirmationView extends RuleScreen {
  private pause = 0;
  private entry: AlarmEntry = {};
  /**
   * Reads both fields through a function, so it sees their present values although `entry` is
   * replaced at each change.
   */
  protected readonly guard = new Guard(() => [this.pause, this.entry]);

  constructor(
    home: RulesHome,
    rule: number,
    private readonly event: SignalEvent,
  ) {
    super(home, rule);
  }

  protected drawRule(rule: AlarmRule): void {
    // A rule without this list counts as an empty one; pause and entry are then undefined and get
    // their defaults below.
    const [pause, entry, ...others] = rule[LISTS[this.event]] ?? [];
    const sounders = soundersFor(this.home.ids, Object.keys(DEFAULTS[this.event]) as Sounder[]);
    // The explanation comes only if there is neither a device to choose nor anything further
    // stored at this event.
    if (!sounders.length && !others.length) return this.explain('t_info_no_supported_device_alarm');
    // A missing or unreadable delay becomes 0, since NaN is falsy.
    this.pause = Number(pause?.delay) || 0;
    this.entry = entry ?? {};
    // Begun after both fields hold what is stored, so that filling them in isn't taken for a
    // change by the user.
    this.guard.begin();
    this.drawForm();
  }

  private drawForm(): void {
    const form = new SignalForm({
      ids: this.home.ids,
      entry: this.entry,
      defaults: DEFAULTS[this.event],
      changed: (entry) => {
        this.entry = entry;
      },
      // Runs at each drawing of the form, so the buttons follow the device. With a known one there
      // are save and delete; with nothing stored just save, which can store an empty signal; with
      // a device that has gone just delete.
      finish: (fields, kind, isEmpty) => {
        const setPause = (pause: number): void => {
          this.pause = pause;
        };
        // A horn gets no row for the pause.
        if (kind && kind !== 'horn') addPause(fields, this.pause, setPause);
        if (kind || isEmpty) fields.addButton('save-btn', text('save'), 'blue', () => void this.save());
        if (!isEmpty) fields.addButton('delete-btn', text('delete'), 'red', () => void this.remove());
      },
    });
    this.show(form, this.content);
  }

  private save = (): Promise<void> => this.put(this.pause, this.entry);
  /**
   * Writes a pause of 0 and an empty entry and doesn't shorten the list, so that what follows
   * keeps its place.
   */
  private remove = (): Promise<void> => this.put(0, {}, text('del_push_device_confirm'));

  /** Whatever else happens at this event follows the signal, and stays. */
  private put(delay: number, entry: AlarmEntry, question?: Markup): Promise<void> {
    const list = LISTS[this.event];
    // Works on the rule that `store` passes in and not on the one drawn, and returns a new object
    // without changing the old.
    const change = (rule: AlarmRule): AlarmRule => {
      const others = (rule[list] ?? []).slice(SIGNAL + 1);
      return { ...rule, [list]: [{ delay }, entry, ...others] };
    };
    return this.store(change, question);
  }
}
