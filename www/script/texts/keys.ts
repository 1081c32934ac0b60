/** The keys of the language tables as a type: a text that no table holds doesn't compile. */
import type adminAccount from './tables/admin-account.json';
import type adminBackup from './tables/admin-backup.json';
import type adminGateway from './tables/admin-gateway.json';
import type automationAlarm from './tables/automation-alarm.json';
import type automationDevices from './tables/automation-devices.json';
import type automationEditor from './tables/automation-editor.json';
import type automationLists from './tables/automation-lists.json';
import type devices from './tables/devices.json';
import type enoceanActuators from './tables/enocean-actuators.json';
import type enoceanCatalog from './tables/enocean-catalog.json';
import type enoceanSensors from './tables/enocean-sensors.json';
import type enoceanSettings from './tables/enocean-settings.json';
import type fan from './tables/fan.json';
import type generalButtons from './tables/general-buttons.json';
import type generalCommands from './tables/general-commands.json';
import type generalDevices from './tables/general-devices.json';
import type generalExtra from './tables/general-extra.json';
import type generalLabels from './tables/general-labels.json';
import type generalStates from './tables/general-states.json';
import type generalWords from './tables/general-words.json';
import type homematicDevices from './tables/homematic-devices.json';
import type lanCloud from './tables/lan-cloud.json';
import type messagesChecks from './tables/messages-checks.json';
import type messagesErrors from './tables/messages-errors.json';
import type messagesNotices from './tables/messages-notices.json';
import type radioDevices from './tables/radio-devices.json';
import type radioTeachin from './tables/radio-teachin.json';
import type setup from './tables/setup.json';
import type start from './tables/start.json';
import type statesChannels from './tables/states-channels.json';
import type statesValues from './tables/states-values.json';

type AllTables = typeof adminAccount &
  typeof adminBackup &
  typeof adminGateway &
  typeof automationAlarm &
  typeof automationDevices &
  typeof automationEditor &
  typeof automationLists &
  typeof devices &
  typeof enoceanActuators &
  typeof enoceanCatalog &
  typeof enoceanSensors &
  typeof enoceanSettings &
  typeof fan &
  typeof generalButtons &
  typeof generalCommands &
  typeof generalDevices &
  typeof generalExtra &
  typeof generalLabels &
  typeof generalStates &
  typeof generalWords &
  typeof homematicDevices &
  typeof lanCloud &
  typeof messagesChecks &
  typeof messagesErrors &
  typeof messagesNotices &
  typeof radioDevices &
  typeof radioTeachin &
  typeof setup &
  typeof start &
  typeof statesChannels &
  typeof statesValues;

/** An interface, as the compiler then tells a missing key by this name and doesn't list all the others. */
interface TextTables extends AllTables {}
export type TextKey = keyof TextTables;

/**
 * What a lookup takes: a key, or a string that is formed or comes in at run time. Only a string that the compiler can
 * read is checked.
 */
export type KeyOf<K extends string> =
  Record<never, 1> extends Record<K, 1> ? K : K extends TextKey ? K : `${K} stands in no table of texts/keys.ts`;
