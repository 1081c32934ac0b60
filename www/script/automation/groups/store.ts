/** The group that is being edited, as its gateway keeps it. The group's name and room are the app's own. */
import { MStore, type Reducer } from '../../core/store';
import type { GatewayGroup, GroupMember } from '../../services/small';

type GroupAction =
  | { type: 'GROUP.SET'; groupJSON?: GatewayGroup }
  | { type: 'TYPE.SET'; groupType?: string }
  | { type: 'DEVICES.SET'; devicesJSON?: GroupMember[] };

export const MGroupReducer: Reducer<GatewayGroup, GroupAction> = (action, group) => {
  switch (action.type) {
    case 'GROUP.SET':
      return action.groupJSON ?? group;
    case 'TYPE.SET':
      return action.groupType ? { ...group, type: action.groupType } : group;
    case 'DEVICES.SET': {
      if (!action.devicesJSON) return group;
      const { devices: _before, ...others } = group ?? {};
      return action.devicesJSON.length ? { ...others, devices: action.devicesJSON } : others;
    }
    default:
      return group;
  }
};

/** Each settings screen has its own. */
export class MGroupStore extends MStore<GatewayGroup, GroupAction> {
  constructor(group: GatewayGroup) {
    super();
    this.createStore(group, MGroupReducer);
  }
}
