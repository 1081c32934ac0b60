/** Adds the devices and groups of a Homematic IP access point, and brings those up to date that have changed there. */
import type { CloudDevice } from '../../../modules/cloudservice';
import { SystemData } from '../../../modules/systemdata';
import { pathPart, sameContent } from '../../core/format';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import type { ImportEntry } from '../kit/import-list';
import { MCloudserviceAddDeviceView } from './adding';

/**
 * Asks whether a name occurs, not what its value is. Missing states or commands become an empty
 * object and give false.
 */
const has = (names: unknown, name: string): boolean => Object.hasOwn(Object(names), name);

/** What the app calls the cloud's types. The others keep their names. */
const KINDS: Record<string, string | ((device: CloudDevice) => string)> = {
  home: 'hmip_group_home',
  room: 'hmip_group_room',
  security: 'hmip_group_security',
  enviroment: 'hmip_group_environment',
  contact: 'ip_contact',
  // A switch that tells its power is taken for one that measures: states { power: 0 } already give
  // 'ip_powerswitch'.
  switch: ({ states }) => (has(states, 'power') ? 'ip_powerswitch' : 'ip_switch'),
  water: 'ip_water',
  dimmer: 'ip_dimmer',
  smoke: 'ip_smoke',
  siren: 'ip_siren',
  // A command to rotate is what sets a jalousie apart from a plain blind.
  blind: ({ commands }) => (has(commands, 'rotation') ? 'ip_jalousie' : 'ip_blind'),
  heater: 'ip_heater',
  brightness: 'ip_lux',
  temperature: 'ip_weather3',
  motion: 'ip_motion',
  presence: 'ip_presence',
  weather: 'ip_weather',
  door: ({ model }) => (model === 'HmIP-WGC' ? 'ip_garagedoor' : 'ip_tormatic'),
};

/**
 * A function in KINDS looks at the device itself: type 'blind' with the command 'rotation' gives
 * 'ip_jalousie'. A type without an entry, such as 'window', is returned unchanged, and a missing
 * one as an empty string.
 */
function homematicKind(device: CloudDevice): string {
  const { type = '' } = device;
  const kind = own(KINDS, type) ?? type;
  return typeof kind === 'function' ? kind(device) : kind;
}

/**
 * Paths are used as they stand, with folder and ending. A type that isn't here gets a path built
 * from its name or from DRAWN_AS.
 */
const PICTURES: Record<string, string> = {
  home: 'dashboard/home.png',
  room: 'dashboard/rooms.png',
  security: 'dashboard/alarm_active.png',
  enviroment: 'icons/uhoo/online.png',
};
/** Types that are drawn as another kind of device. */
const DRAWN_AS: Record<string, string> = {
  dimmer: 'light',
  contact: 'window',
  presence: 'motion',
  temperature: 'temp',
  blind: 'shading',
  weather: 'weatherstation',
};

/** The types of a category, where they aren't called as the category is. */
const TYPES: Record<string, readonly string[]> = {
  window: ['contact', 'window'],
  door: ['contact', 'window'],
  shading: ['blind', 'shutter'],
  light: ['dimmer', 'switch'],
  weatherstation: ['weather'],
  garage: ['door'],
};

/**
 * Goes by the first letter of the id, large or small. A missing id is no group.
 */
const isGroup = ({ id = '' }: CloudDevice): boolean => /^g/i.test(id);

export class MCloudserviceHmAddDeviceView extends MCloudserviceAddDeviceView {
  protected override readonly longestName = 70;
  protected override readonly label = 'select_devices_to_add_or_overwrite';
  /**
   * Without a subtype this is 'other', for which fits lets every type through.
   */
  private readonly category = this.item?.subtype ?? 'other';

  /**
   * Wider than in the base class: a stored device is offered again once its name, states or
   * commands differ from what the cloud tells. Choosing it then leads to store, which updates the
   * record.
   */
  protected override isNew(device: CloudDevice): boolean {
    const info = this.stored(device)?.info;
    return !info || ['name', 'states', 'commands'].some((field) => !sameContent(info[field], device[field]));
  }
  /**
   * The category 'garage' accepts the type 'door'. One without an entry, such as 'heater', accepts
   * just the type of its own name.
   */
  protected override fits(type: string): boolean {
    return this.category === 'other' || (own(TYPES, this.category) ?? [this.category]).includes(type);
  }
  /**
   * With hasOthers there are new or changed devices, but none of this category. Otherwise the
   * inherited text tells that all are attached.
   */
  protected override whyNone(hasOthers: boolean): Markup {
    return hasOthers ? text('t_no_device_of_type_found', MUI.text(this.category)) : super.whyNone(hasOthers);
  }
  protected override entryFor(device: CloudDevice): ImportEntry<CloudDevice> {
    const { type = '', room } = device;
    // nameOf shortens the name before room and group are added, so these are never cut off:
    // 'Bathroom heating' in the room 'Bathroom' reads 'Bathroom heating - Bathroom'. The list
    // alone shows this longer text.
    const name = `${this.nameOf(device)}${room ? ` - ${room}` : ''}${isGroup(device) ? ` [${MUI.text('group')}]` : ''}`;
    return {
      text: name,
      icon: own(PICTURES, type) ?? `icons/devicetypes/${pathPart(own(DRAWN_AS, type) ?? type)}.png`,
      device,
    };
  }

  protected override extras(device: CloudDevice): Partial<DeviceInfo> {
    const data = homematicKind(device);
    // Spreading false adds nothing, so other kinds get no _target from here.
    return { data, ...(['ip_contact', 'window'].includes(data) && { _target: 'window' }) };
  }
  /** A device that is known stays the one that it is: favourites, rules and groups name it by its number. */
  protected override store(name: string, info: DeviceInfo): void {
    // The lookup goes by id within this module, so a device of another cloud with the same id is
    // not taken for this one.
    const known = this.stored(info);
    if (!known) return super.store(name, info);
    // Fields with a leading underscore are kept from the old record, while other old fields last
    // only if the cloud still tells them. The local own hides the imported function of that name
    // within this method.
    const own = Object.entries(known.info).filter(([field]) => field.startsWith('_'));
    // Spreading known first keeps the index, by which the device is named elsewhere.
    SystemData.saveDevice({ ...known, name, room: this.room, info: { ...Object.fromEntries(own), ...info } });
  }
}
