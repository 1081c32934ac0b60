/** Settings screens and rows that device families describe by a few fields. */

export type { SettingsForm } from '../settings/form';
export { buttonRow, infoRow, numberRow, selectRow, switchRow, testRow } from '../settings/kinds';
export { addSettings, type SettingsRow } from '../settings/rows';
