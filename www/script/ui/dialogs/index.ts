/** The modal dialogs. */
export { MBackupInfoDlg } from './backup';
export { type ConfirmConfig, MConfirmDlg } from './confirm';
export { Dialog } from './dialog';
export { MInputDlg } from './input';
export { MProgressbarDlg } from './progress';
export { MSelectDlg, type SelectEntry } from './select';
export { MViewDlg } from './view';
