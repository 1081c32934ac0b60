/** A question with yes and no, for a chain of steps that goes on with the answer. */
import { MConfirmDlg } from '../ui/dialogs';
import type { Child } from '../ui/dom';
import { text } from '../ui/markup';

export function confirmed(body: Child, okText: Child = text('yes'), cancelText: Child = text('no')): Promise<boolean> {
  return new Promise((resolve) => {
    new MConfirmDlg({
      body,
      okText,
      cancelText,
      callback: () => resolve(true),
      cancelCallback: () => resolve(false),
    }).show();
  });
}
