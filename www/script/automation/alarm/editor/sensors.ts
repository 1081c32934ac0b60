/** The alarm's sensors: one card for all SmartGuards, which warn before the alarm, and one for each other sensor. */
import { sameContent } from '../../../core/format';
import type { DeviceRecord } from '../../../core/records';
import { triggerOf } from '../../../devices/enocean/rehau/alarm';
import { type AlarmTrigger, type DeviceReference, MKxAlarmHandler2 } from '../../../services/alarm';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import type { MAlarmStore } from '../../editor/alarm-store';
import { type CardKind, link } from '../../editor/card';
import { Container, type ElementKind } from '../../editor/container';
import { askDevices, deviceText } from '../../editor/devices';
import { type Entries, storedEntries } from '../../editor/entries';
import { alarmTemplate, isSmartGuard, MAlarmSensorElements, newAlarmTrigger } from '../../model/alarm-triggers';
import { deviceOf, isDisconnected, isMeant, referenceTo } from '../../model/references';
import { warnOfLost } from '../../rules/cards/choice';
import type { RulesHome } from '../../rules/home';
import { type AlarmKind, referencesIn } from '../stored';
import { shownOf } from './lists';

/**
 * Never stored in the rule: it only marks the place of the one card that stands for all
 * SmartGuards, and lets the cards tell that place from a real trigger.
 */
interface Group {
  smartGuards: true;
}

/** The sensors of the rule that is edited, as far as this phone knows them. */
class Sensors {
  constructor(
    readonly home: RulesHome,
    /** The rule's id: SmartGuards do something else in each. */
    readonly rule: number,
    private readonly edited: MAlarmStore,
  ) {}

  /**
   * Read from the store at each use, so that a card drawn after a choice shows the new triggers.
   * Without a state there are none.
   */
  get triggers(): AlarmTrigger[] {
    return this.edited.getState()?.trigger ?? [];
  }
  /**
   * An arrow function, like those below, because they are taken off the object, by destructuring
   * or as in map(this.deviceOf). As plain methods they would lose their this there.
   */
  getRuleType = (): AlarmKind => MKxAlarmHandler2.types[this.rule]!;
  deviceOf = (reference: DeviceReference): DeviceRecord | undefined => deviceOf(reference, this.home.ids);

  /** Apart from SmartGuards. */
  othersIn = (trigger: AlarmTrigger): DeviceReference[] =>
    referencesIn(trigger).filter((reference) => !isSmartGuard(this.deviceOf(reference)));
  /**
   * Devices that this phone doesn't know are left out. A device that two triggers name comes
   * twice.
   */
  chosen = (): DeviceRecord[] =>
    this.triggers
      .flatMap(referencesIn)
      .map(this.deviceOf)
      .filter((device) => device !== undefined);

  entries(): Entries {
    const stored = storedEntries(this.edited, 'TRIGGER', ({ trigger }) => trigger, this.home.primary);
    // A trigger that names only SmartGuards is hidden, since the group's card stands for it. One
    // that names no device at all stays visible.
    const others = shownOf(stored, (trigger) => !referencesIn(trigger).length || this.othersIn(trigger).length > 0);
    // Either is enough: a SmartGuard that could be chosen, or one that is chosen already.
    const hasSmartGuards = (): boolean =>
      MAlarmSensorElements.getSmartGuardTriggerDevices(this.home.ids).length > 0 || this.chosen().some(isSmartGuard);
    const group = (): Group[] => (hasSmartGuards() ? [{ smartGuards: true }] : []);
    return {
      ...others,
      all: () => [...group(), ...others.all()],
      // While the group's card is shown, it takes place 0 and moves the others up by one. Removing
      // place 2 thus removes place 1 of the others, which shownOf turns into the place in the
      // stored list.
      remove: (index) => others.remove(index - group().length),
    };
  }

  /** A sensor that stays keeps its trigger, which may be that of the front door. False when the user has left. */
  async select(
    devices: DeviceRecord[],
    type: string,
    make: (device: DeviceRecord) => AlarmTrigger | null,
  ): Promise<boolean> {
    const { ids, primary } = this.home;
    // Taken before the question is asked. The devices ticked at the start and the triggers kept at
    // the end are both worked out from these.
    const stored = this.triggers;
    // Gives a copy of the device's trigger that names this device alone, and leaves the stored one
    // untouched. A trigger that names A and B becomes two when both are chosen, and loses B when
    // only A is.
    const kept = (device: DeviceRecord): AlarmTrigger | undefined => {
      const means = (reference: DeviceReference): boolean => isMeant(reference, device, ids);
      const trigger = stored.find((known) => referencesIn(known).some(means));
      return trigger && { ...trigger, state: { ...trigger.state, devices: referencesIn(trigger).filter(means) } };
    };
    const chosen = await askDevices(devices, {
      title: text('rules_select_actiontype'),
      ok: text('apply_to'),
      chosen: devices.filter(kept).map(({ index }) => index),
    });
    // Only leaving the question ends here. An empty choice is a choice: it goes on and sets an
    // empty list.
    if (!chosen) return false;
    // Known sensors keep what they had, and only new ones get a fresh trigger. Devices for which
    // none can be made are dropped.
    const selected = chosen.map((device) => kept(device) ?? make(device)).filter((trigger) => trigger !== null);
    // A sensor that stands in two rooms has two records, and one trigger.
    const isFirst = (trigger: AlarmTrigger, place: number): boolean =>
      selected.findIndex((known) => sameContent(known, trigger)) === place;
    // Keeps a trigger only at the place where its content first occurs: of a, b, a the third is
    // found at 0 instead of 2 and left out. The type tells the store whether sensors or
    // SmartGuards are set.
    this.edited.dispatch({ type, devices: selected.filter(isFirst) }, primary);
    return true;
  }
}

const MRehauGroupTriggerAlarmItemView = (sensors: Sensors): CardKind<Group> => {
  const { home, rule, getRuleType } = sensors;
  // Without a template or a reference there is no trigger, and select leaves the device out. The
  // rule's id goes in because the trigger depends on the rule.
  const make = (device: DeviceRecord): AlarmTrigger | null => {
    const state = alarmTemplate(device, home.primary);
    const reference = referenceTo(device, home.ids);
    return state && reference && triggerOf(String(rule), { state } as object, reference);
  };
  return {
    // Stored triggers are told apart by their state, which the group's marker lacks, so the marker
    // goes to this card and not to the next kind.
    matches: (entry) => 'smartGuards' in entry,
    icon: 'sensor',
    title: 'device_trigger',
    look: () => ({ title: join('SmartGuard ', text('group')) }),
    isFixed: true,
    renderBody(_entry, card) {
      const names = sensors.chosen().filter(isSmartGuard).map(deviceText).join(', ');
      const choose = async (): Promise<void> => {
        const devices = MAlarmSensorElements.getSmartGuardTriggerDevices(home.ids);
        await sensors.select(devices, 'TRIGGER.SET.SMARTGUARD', make);
        // The names are worked out while drawing, so the card has to be drawn again to show the
        // new choice. After leaving, it just shows the old one.
        card.redraw();
      };
      return [
        [link(text(`${getRuleType()}_triggered`), choose)],
        [names || text('t_info_no_rule_element', text('trigger'))],
      ];
    },
  };
};

const MTriggerAlarmItemView = ({ home, othersIn, deviceOf }: Sensors): CardKind<AlarmTrigger> => {
  const isLost = (reference: DeviceReference): boolean => isDisconnected(reference, home.ids);
  return {
    matches: ({ state }) => !!state,
    icon: 'sensor',
    title: 'device_trigger',
    // Looks at all references of the trigger, also at SmartGuards that the body below doesn't
    // list.
    start: ({ entry }) => warnOfLost(referencesIn(entry).some(isLost)),
    renderBody: (trigger) => othersIn(trigger).map((reference) => [deviceText(deviceOf(reference))]),
  };
};

/** The only thing that can be added: all sensors but SmartGuards, which have their own card. */
function selectionOf(sensors: Sensors): ElementKind {
  const { ids } = sensors.home;
  // The triggers are already in the store when select is done, so no new entry is handed back: an
  // empty list after a choice, undefined when nothing was chosen.
  const create = async (): Promise<[] | undefined> => {
    // A drive, say, may guard since an older version. It isn't offered anew, but adding another sensor must not drop it.
    const known = new Set([...MAlarmSensorElements.getTriggerDevices(ids), ...sensors.chosen()]);
    // The chosen devices may include SmartGuards, which must not be set through this list.
    const devices = [...known].filter((device) => !isSmartGuard(device));
    if (!devices.length) return void MNoty.warning(text('t_info_no_supported_device_alarm'));
    // The choice can hold only devices that this phone knows, and its result is set as a whole. A
    // sensor of a disconnected gateway would be missing from it, so nothing is asked until the
    // connection is back.
    const isLost = sensors.triggers.flatMap(referencesIn).some((reference) => isDisconnected(reference, ids));
    if (isLost) return void MNoty.info(text('t_task_extender_connection_needed'));
    const make = (device: DeviceRecord) => newAlarmTrigger(device, ids) as AlarmTrigger | null;
    return (await sensors.select(devices, 'TRIGGER.SET', make)) ? [] : undefined;
  };
  return { value: 'trigger', icon: 'taskmanager/sensor.png', text: text('device_trigger'), create };
}

/**
 * The entries, both cards and the adding share one Sensors, and through it the editor's store.
 */
export function MAlarmSensorContainerView(home: RulesHome, rule: number, edited: MAlarmStore): Container {
  const sensors = new Sensors(home, rule, edited);
  return new Container({
    kind: 'if',
    entries: sensors.entries(),
    cards: [MRehauGroupTriggerAlarmItemView(sensors), MTriggerAlarmItemView(sensors)] as CardKind[],
    // The pre-alarm is set off by SmartGuards, which are chosen on their own card, so there is
    // nothing to add.
    elements: () => (sensors.getRuleType() === 'prealarm' ? [] : [selectionOf(sensors)]),
    question: 'select_devices',
    empty: 'trigger',
    between: () => text('or'),
  });
}
