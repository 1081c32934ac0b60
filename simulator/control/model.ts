/** What the control page shows, as its server tells it. Pictures are paths such as "icons/light/on.png". */
import type { StateValue } from '../../www/script/core/records';

/** One thing that a hand can change on a device, or that the device can be made to tell. */
export interface Control {
  state: string;
  /** None where the device's own name says enough. */
  label: string;
  /** A "key" is pressed and let go; a "moment" only happens. */
  kind: 'switch' | 'choice' | 'range' | 'number' | 'text' | 'colour' | 'key' | 'moment';
  value: StateValue;
  /** Of a switch the first one is "on", of a key "pressed". */
  options?: { value: string; label: string }[];
  from?: number;
  to?: number;
  step?: number;
  unit?: string;
}

export interface DeviceCard {
  id: string;
  name: string;
  /** How it is reached, after the home's own name for it where the app has another: "Front door · Home · HM". */
  about: string;
  picture: string;
  /** It lights, runs, or stands open; there is danger. */
  mood?: 'on' | 'alarm';
  controls: Control[];
  /** Troubles and fine points, which wait behind a button. */
  more: Control[];
}

export interface RoomCard {
  name: string;
  picture: string;
  devices: DeviceCard[];
}

/** What is so or not. */
export interface Check {
  name: string;
  label: string;
  hint?: string;
  isOn: boolean;
}

export interface GatewayCard {
  key: string;
  name: string;
  model: string;
  /** Address and PIN, which setting it up asks for. */
  facts: string[];
  led: { colour: string; isFlashing: boolean; says: string };
  /** Of one that is switched off, nothing else works. */
  isOn: boolean;
  password: string;
  switches: Check[];
  sticks: Check[];
  /** Its rules and alarms, by their ids. */
  rules: Check[];
  troubles: string[];
  trouble: string;
  updateTroubles: string[];
  updateTrouble: string;
}

export interface Note {
  title: string;
  /** What to type, paste or know; the label says what for. */
  lines: { label: string; text: string }[];
}

export interface Happening {
  time: string;
  what: string;
  where: string;
}

export interface ControlModel {
  theme: string;
  rooms: RoomCard[];
  gateways: GatewayCard[];
  networks: string[];
  /** The one that each phone is in. */
  phones: string[];
  notes: Note[];
  happenings: Happening[];
}
