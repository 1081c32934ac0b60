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
import { alarmTemplate, guards, newAlarmTrigger } from '../../model/alarm-triggers';
import { deviceOf, isDisconnected, isMeant, referenceTo } from '../../model/references';
import { warnOfLost } from '../../rules/cards/choice';
import type { RulesHome } from '../../rules/home';
import { referencesIn } from '../stored';
import { shownOf } from './lists';

const isSmartGuard = (device?: DeviceRecord): boolean =>
  !!device && MKxAlarmHandler2.preAlarmDevices.includes(String(device.info.data));

interface Group {
  smartGuards: true;
}

export class Sensors {
  constructor(
    private readonly home: RulesHome,
    /** The rule's id: SmartGuards do something else in each. */
    private readonly rule: number,
    private readonly edited: MAlarmStore,
  ) {}

  container(): Container {
    return new Container({
      kind: 'if',
      entries: this.entries(),
      cards: [this.groupCard(), this.sensorCard()] as CardKind[],
      elements: () => (this.warns ? [] : [this.selection()]),
      question: 'select_devices',
      empty: 'trigger',
      between: () => text('or'),
    });
  }

  private get triggers(): AlarmTrigger[] {
    return this.edited.getState()?.trigger ?? [];
  }
  private get warns(): boolean {
    return MKxAlarmHandler2.types[this.rule] === 'prealarm';
  }
  private deviceOf = (reference: DeviceReference): DeviceRecord | undefined => deviceOf(reference, this.home.ids);

  /** Apart from SmartGuards. */
  private othersIn = (trigger: AlarmTrigger): DeviceReference[] =>
    referencesIn(trigger).filter((reference) => !isSmartGuard(this.deviceOf(reference)));
  private smartGuards = (): DeviceRecord[] => guards(this.home.ids).filter(isSmartGuard);
  /** The devices that are in the rule now, as far as this phone knows them. */
  private chosen = (): DeviceRecord[] =>
    this.triggers
      .flatMap(referencesIn)
      .map(this.deviceOf)
      .filter((device) => device !== undefined);
  private chosenSmartGuards = (): DeviceRecord[] => this.chosen().filter(isSmartGuard);

  private entries(): Entries {
    const stored = storedEntries(this.edited, 'TRIGGER', ({ trigger }) => trigger, this.home.primary);
    const others = shownOf(stored, (trigger) => !referencesIn(trigger).length || this.othersIn(trigger).length > 0);
    const group = (): Group[] =>
      this.smartGuards().length || this.chosenSmartGuards().length ? [{ smartGuards: true }] : [];
    return {
      ...others,
      all: () => [...group(), ...others.all()],
      remove: (index) => others.remove(index - group().length),
    };
  }

  // Cards

  private groupCard(): CardKind<Group> {
    const choose = async (): Promise<void> => {
      const make = (device: DeviceRecord): AlarmTrigger | null => {
        const state = alarmTemplate(device, this.home.primary);
        const reference = referenceTo(device, this.home.ids) as DeviceReference | null;
        return state && reference && triggerOf(String(this.rule), { state } as object, reference);
      };
      await this.select(this.smartGuards(), 'TRIGGER.SET.SMARTGUARD', make);
    };
    return {
      matches: (entry) => 'smartGuards' in entry,
      icon: 'sensor',
      title: 'device_trigger',
      look: () => ({ title: join('SmartGuard ', text('group')) }),
      isFixed: true,
      lines: (_entry, card) => {
        const names = this.chosenSmartGuards().map(deviceText).join(', ');
        const open = (): Promise<void> => choose().then(() => card.redraw());
        return [
          [link(text(this.warns ? 'prealarm_triggered' : 'alarm_triggered'), open)],
          [names || text('t_info_no_rule_element', text('trigger'))],
        ];
      },
    };
  }

  private sensorCard(): CardKind<AlarmTrigger> {
    const isLost = (reference: DeviceReference): boolean => isDisconnected(reference, this.home.ids);
    return {
      matches: ({ state }) => !!state,
      icon: 'sensor',
      title: 'device_trigger',
      start: ({ entry }) => warnOfLost(referencesIn(entry).some(isLost)),
      lines: (trigger) => this.othersIn(trigger).map((reference) => [deviceText(this.deviceOf(reference))]),
    };
  }

  // Choosing

  private selection(): ElementKind {
    const create = async (): Promise<[] | undefined> => {
      const { ids } = this.home;
      // A drive, say, may guard since an older version. It isn't offered anew, but adding another sensor must not drop it.
      const sensors = [...new Set([...guards(ids), ...this.chosen()])].filter((device) => !isSmartGuard(device));
      if (!sensors.length) return void MNoty.warning(text('t_info_no_supported_device_alarm'));
      const isLost = this.triggers.flatMap(referencesIn).some((reference) => isDisconnected(reference, ids));
      if (isLost) return void MNoty.info(text('t_task_extender_connection_needed'));
      const make = (device: DeviceRecord) => newAlarmTrigger(device, ids) as AlarmTrigger | null;
      return (await this.select(sensors, 'TRIGGER.SET', make)) ? [] : undefined;
    };
    return { value: 'trigger', icon: 'taskmanager/sensor.png', text: text('device_trigger'), create };
  }

  /** A sensor that stays keeps its trigger, which may be that of the front door. False when the user has left. */
  private async select(
    devices: DeviceRecord[],
    type: string,
    make: (device: DeviceRecord) => AlarmTrigger | null,
  ): Promise<boolean> {
    const { ids, primary } = this.home;
    const stored = this.triggers;
    const kept = (device: DeviceRecord): AlarmTrigger | undefined => {
      const means = (reference: DeviceReference): boolean => isMeant(reference, device, ids);
      const trigger = stored.find((known) => referencesIn(known).some(means));
      return trigger && { ...trigger, state: { ...trigger.state, devices: referencesIn(trigger).filter(means) } };
    };
    const chosen = await askDevices(devices, {
      ok: text('apply_to'),
      chosen: devices.filter(kept).map(({ index }) => index),
    });
    if (!chosen) return false;
    const selected = chosen.map((device) => kept(device) ?? make(device)).filter((trigger) => trigger !== null);
    // A sensor that stands in two rooms has two records, and one trigger.
    const isFirst = (trigger: AlarmTrigger, place: number): boolean =>
      selected.findIndex((known) => sameContent(known, trigger)) === place;
    this.edited.dispatch({ type, devices: selected.filter(isFirst) }, primary);
    return true;
  }
}
