/**
 * What only some devices have in their settings. Each family adds its rows from its own folder, and a row says itself
 * which devices have it, so that no screen grows with the families.
 */
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import type { Markup } from '../../ui/markup';
import type { SettingsForm } from './form';

type Maybe<T> = T | Promise<T>;

export interface SettingsRow {
  /** Without it the row is for every device of its screen. */
  when?(info: DeviceInfo, form: SettingsForm): boolean;
  /**
   * Above the whole form, above the choice of the room, directly below it, or below the form's last button; else among what
   * such devices have in common.
   */
  place?: 'top' | 'above room' | 'below room' | 'end';
  /** Puts the fields into the form. */
  fields?(form: SettingsForm): void;

  // When the user saves, in this order

  /** What is wrong with the entries. */
  check?(form: SettingsForm): Markup[];
  /** What the device or its gateway has to accept first. False keeps the screen open, and nothing is stored. */
  send?(form: SettingsForm): Maybe<boolean>;
  /** What the record takes. */
  take?(info: DeviceInfo, form: SettingsForm): void;
  /** What follows once the record is stored. */
  stored?(form: SettingsForm): Maybe<void>;

  // When the user deletes the device, in this order

  /** What has to be done at the device first. The user confirms it before the question. */
  hint?(info: DeviceInfo): Markup;
  /** What the device is told before its gateway forgets it, once the user has agreed. False keeps the device. */
  clear?(form: SettingsForm): Maybe<boolean>;
  /** Rules, links and alarms that name the device, which is gone by now. */
  cleanUp?(device: DeviceRecord): Maybe<void>;
}

const added: SettingsRow[] = [];

/** Rows for the devices that they name, whatever their screen. */
export const addSettings = (...rows: SettingsRow[]): void => void added.push(...rows);

/** Those of all families, and those that a screen names itself. */
export const rowsFor = (form: SettingsForm, ...own: readonly SettingsRow[]): SettingsRow[] =>
  [...added, ...own].filter(({ when }) => !when || when(form.info, form));
