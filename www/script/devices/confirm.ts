/** A question with yes and no, for a chain of steps that goes on with the answer. */
import { type ConfirmConfig, MConfirmDlg } from '../ui/dialogs/confirm';
import type { Child } from '../ui/dom';
import { text } from '../ui/markup';

export function confirmed(
  body: Child,
  okText: Child = text('yes'),
  cancelText: Child = text('no'),
  look: Pick<ConfirmConfig, 'title' | 'deletes'> = {},
): Promise<boolean> {
  return new Promise((resolve) => {
    new MConfirmDlg({
      ...look,
      body,
      okText,
      cancelText,
      callback: () => resolve(true),
      cancelCallback: () => resolve(false),
    }).show();
  });
}

/** The same before something goes for good: it is named, and the button that lets it go is red. */
export const deletionConfirmed = (question: Child, name: string): Promise<boolean> =>
  confirmed(question, text('yes'), text('no'), { title: name, deletes: true });
