/** The door through which one comes home: the alarm waits for the PIN before it rings, and may sound meanwhile. */
import type { AlarmEntry, AlarmRule, AlarmTrigger, DeviceReference } from '../../../services/alarm';
import { MFormBuilder } from '../../../ui/forms';
import { Guard } from '../../../ui/guard';
import { join, type Markup, text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { openOnce } from '../../../ui/viewpage';
import { deviceText } from '../../editor/devices';
import { deviceOf, isDisconnected, sameDevice } from '../../model/references';
import { numberList, pleaseChoose } from '../lists';
import { referencesIn } from '../stored';
import { MAlarmFrontDoorAudioView } from './door-sound';
import { RuleScreen } from './rule-screen';

/**
 * In seconds. The shortest is the step as well, which makes 48 choices: 5, 10, 15 and so on up to
 * 240.
 */
const [SHORTEST, LONGEST] = [5, 240];

/** As a trigger that is no front door. */
function plain({ delay: _delay, state, ...trigger }: AlarmTrigger): AlarmTrigger {
  // Takes out the sound but keeps whatever else is in `state`. A trigger without a state doesn't
  // get an empty one.
  const { ontrigger: _sound, ...rest } = state ?? {};
  return { ...trigger, ...(state && { state: rest }) };
}

interface Door {
  device: DeviceReference;
  /** Devices of one trigger have it together. */
  signal: { sound: AlarmEntry };
}
/**
 * Makes one door for each device of the trigger. They share a single `signal` object, so a sound
 * set for one of them shows at the others too.
 */
function doorsIn(trigger: AlarmTrigger): Door[] {
  // Just the first entry of `ontrigger` is used; without one the sound is the empty entry.
  const [sound = {}] = (trigger.state?.ontrigger ?? []) as AlarmEntry[];
  const signal = { sound };
  return referencesIn(trigger).map((device) => ({ device, signal }));
}

/**
 * Flattens the triggers into a list of doors, lets one be chosen with its delay and sound, and on
 * saving finds the matching trigger again. A trigger is the front door by having a `delay`, and
 * saving leaves that to one trigger.
 */
export class MAlarmFrontDoorView extends RuleScreen {
  /** All that can be the front door, and which one is: -1 for none. */
  private doors: Door[] = [];
  /**
   * An index into `doors`, not into the triggers: a trigger with two devices followed by one with
   * a single device gives the indexes 0, 1 and 2.
   */
  private chosen = -1;
  private delay = '';
  /**
   * Includes the doors, since a changed sound is kept in them and in no field of its own.
   */
  protected readonly guard = new Guard(() => [this.chosen, this.delay, this.doors]);

  protected drawRule({ trigger: triggers = [] }: AlarmRule): void {
    this.doors = triggers.flatMap(doorsIn);
    if (!this.doors.length) return this.explain('t_info_front_door_no_trigger');
    // The notice doesn't stop anything; the form is drawn all the same.
    if (this.doors.some(({ device }) => isDisconnected(device, this.home.ids))) {
      MNoty.info(text('t_task_extender_connection_needed'));
    }
    // The first trigger with a delay that isn't empty or 0 is taken for the stored front door.
    const current = triggers.find(({ delay }) => delay);
    if (current) {
      const [first] = referencesIn(current);
      // Compares by identity, so `referencesIn` has to hand out the same objects as it did for
      // `doorsIn`. With copies nothing would match, and the index would be -1.
      this.chosen = this.doors.findIndex(({ device }) => device === first);
      // As text, because the choices of the delay have their text as value: a stored 30 has to
      // become '30' to be found.
      this.delay = String(current.delay);
    }
    this.drawForm(!!current);
    this.guard.begin();
  }

  private drawForm(hasDoor: boolean): void {
    const { ids } = this.home;
    // The position in the list is the value of the choice, and so becomes `chosen` directly.
    const doors = this.doors.map(({ device }, value) => ({ value, text: String(deviceText(deviceOf(device, ids))) }));
    const delays = numberList(SHORTEST, LONGEST, SHORTEST).map((entry) => ({ ...entry, value: entry.text }));
    const form = new MFormBuilder()
      .addSelect({
        name: 'device-select',
        label: text('device'),
        list: [{ ...pleaseChoose(), value: -1 }, ...doors],
        value: this.chosen,
        // Only remembers the choice. Unlike the form of a signal, nothing here is drawn again.
        callback: (chosen: number) => {
          this.chosen = chosen;
        },
      })
      .addSelect({
        name: 'delay-select',
        label: join(text('delay'), ' ', text('seconds')),
        list: [pleaseChoose(), ...delays],
        value: this.delay,
        callback: (delay: string) => {
          this.delay = delay;
        },
      })
      .addButton('sound', text('sound'), null, () => this.openSound())
      .addButton('save-btn', text('save'), 'blue', () => void this.save());
    if (hasDoor) form.addButton('delete-btn', text('delete'), 'red', () => void this.remove());
    this.content.replaceChildren(form.build());
  }

  /**
   * Without a choice `chosen` is -1, `doors[-1]` is undefined, and the user is asked for a trigger
   * first.
   */
  private openSound(): void {
    const door = this.doors[this.chosen];
    if (!door) return MNoty.within(this).warning(text('add_trigger_first'));
    // The sound is written into the shared `signal` and isn't stored until this screen is saved.
    const view = new MAlarmFrontDoorAudioView(this.home.ids, door.signal.sound, (sound) => {
      door.signal.sound = sound;
    });
    openOnce({ id: 'alarm-frontdoor-audio', icon: 'alarm/confirmation.png', title: text('sound'), view });
  }

  private async save(): Promise<void> {
    const { delay, home } = this;
    const door = this.doors[this.chosen];
    // Both are required. The device is named first when both are missing, since the text depends
    // on `door`.
    if (!door || !delay) {
      return MNoty.within(this).info(text('validation_error_value_required_for', MUI.text(door ? 'delay' : 'device')));
    }
    const { device, signal } = door;
    const { sound } = signal;
    const hasSound = Object.keys(sound).length > 0;
    // The triggers given here may differ from those drawn, so the door is searched by its device
    // with `sameDevice` and not by an old index.
    await this.put((triggers) => {
      const isDoor = (trigger: AlarmTrigger): boolean =>
        referencesIn(trigger).some((reference) => sameDevice(reference, device, home.ids));
      // If several triggers have the device, the last one becomes the door.
      const place = triggers.findLastIndex(isDoor);
      // Another phone has taken it out of the alarm.
      if (place < 0) throw new Error('no such trigger');
      // Cleared of the old delay and sound first, so that a sound taken away doesn't survive from
      // the stored trigger.
      const { state, ...others } = plain(triggers[place]!);
      const changed = { ...others, delay, state: { ...state, ...(hasSound && { ontrigger: [sound] }) } };
      // The other triggers lose their delay and sound, which is how a former front door gives up
      // its role when another is chosen.
      return triggers.map((trigger, index) => (index === place ? changed : plain(trigger)));
    });
  }
  /**
   * Takes the role from all triggers, but leaves the triggers themselves in the alarm.
   */
  private remove = (): Promise<void> => this.put((triggers) => triggers.map(plain), text('t_warning_delete_device'));

  /**
   * Shared by saving and removing: replaces the triggers of the rule and leaves its other parts
   * alone. A rule without triggers is treated as an empty list.
   */
  private put(change: (triggers: AlarmTrigger[]) => AlarmTrigger[], question?: Markup): Promise<void> {
    return this.store((rule) => ({ ...rule, trigger: change(rule.trigger ?? []) }), question);
  }
}
