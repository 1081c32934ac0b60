/** The modal dialogs. */
export { MBackupInfoDlg } from './backup';
export { type ConfirmConfig, MConfirmDlg } from './confirm';
export { Dialog, titleRow } from './dialog';
export { MInputDlg } from './input';
export { MProgressbarDlg, type ProgressConfig } from './progress';
export { MSelectDlg, type SelectEntry } from './select';
export { type DialogView, MViewDlg } from './view';
