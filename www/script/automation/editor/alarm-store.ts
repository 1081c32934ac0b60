/** The alarm rule that is being edited. */
import { own } from '../../core/own';
import type { GatewayRecord } from '../../core/records';
import { MStore, type Reducer } from '../../core/store';
import { type AlarmRule, type DeviceReference, MKxAlarmHandler2, withoutDevices } from '../../services/alarm';
import { isReadable } from '../model/readable';
import { changeList, type ListAction } from './entries';

type Trigger = NonNullable<AlarmRule['trigger']>[number];

/**
 * Leads from the name in an action to the field of the rule that holds the list.
 */
const LISTS: Record<string, 'trigger' | 'actions' | 'onactivation' | 'ondeactivation'> = {
  TRIGGER: 'trigger',
  ACTION: 'actions',
  ONACTIVATION: 'onactivation',
  ONDEACTIVATION: 'ondeactivation',
};

/** Two selections share the list of triggers: sensors, and those windows that warn before the alarm. */
const SELECTIONS: Record<string, { warnsBefore: boolean }> = {
  'TRIGGER.SET': { warnsBefore: false },
  'TRIGGER.SET.SMARTGUARD': { warnsBefore: true },
};

/** Expects the rule's gateway with each action. */
export const MAlarmReducer: Reducer<AlarmRule, ListAction> = (action, before, gateway) => {
  if (!before) return before;
  // The lists are changed in place further down, so this is done to a copy and the state before
  // stays as it was.
  const rule = structuredClone(before);
  const selection = own(SELECTIONS, action.type);
  if (selection) {
    // A sensor is replaced when its device is of the sort that this selection covers. Setting the
    // sensors thus keeps the windows that warn before, and the other way round. A reference whose
    // device isn't found is kept.
    const isReplaced = (reference: DeviceReference): boolean => {
      const device = MKxAlarmHandler2.getDeviceFromTrigger(reference, gateway as GatewayRecord);
      return !!device && MKxAlarmHandler2.preAlarmDevices.includes(String(device.info.data)) === selection.warnsBefore;
    };
    // Triggers that can't be read are passed on untouched rather than lost.
    const kept = (rule.trigger ?? []).flatMap((trigger) =>
      isReadable(trigger) ? withoutDevices(trigger, isReplaced) : [trigger],
    );
    return { ...rule, trigger: [...kept, ...((action.devices ?? []) as Trigger[])] };
  }
  const isKnown = changeList(action, (name) => {
    const list = own(LISTS, name);
    // The rule may lack this list, so an empty one is put in its place for the entry to go into.
    if (list) rule[list] ??= [];
    return list && rule[list];
  });
  // An unknown action gives back the very object that came in, not the copy.
  return isKnown ? rule : before;
};

/** Each editor has its own. */
export class MAlarmStore extends MStore<AlarmRule, ListAction> {
  constructor(rule: AlarmRule) {
    super();
    this.createStore(rule, MAlarmReducer);
  }
}
