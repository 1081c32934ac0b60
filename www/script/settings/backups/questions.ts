/** The questions of a restore, which follow one another. Each waits until the one before it has faded. */
import type { Scope } from '../../core/scope';
import { confirmed } from '../../devices/confirm';
import type { TextKey } from '../../texts/keys';
import { type ConfirmConfig, MConfirmDlg, MInputDlg, MSelectDlg, type SelectEntry } from '../../ui/dialogs';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';

const FADING = 300;

/** False as well when the screen has gone meanwhile. */
export async function agrees(
  owner: Scope,
  body: Child,
  look: Pick<ConfirmConfig, 'title' | 'deletes'> = {},
): Promise<boolean> {
  await owner.pause(FADING);
  return !owner.ended && confirmed(body, text('yes'), text('no'), look);
}

export async function showReport(owner: Scope, title: TextKey, body: Child): Promise<void> {
  await owner.pause(FADING);
  if (owner.ended) return;
  await new Promise<void>((callback) =>
    new MConfirmDlg({ title: text(title), body, align: 'left', noCancel: true, callback: () => callback() }).show(),
  );
}

/** Nothing when the user chooses none. */
export async function pick<T>(owner: Scope, title: TextKey, entries: SelectEntry<T>[]): Promise<T | undefined> {
  await owner.pause(FADING);
  if (owner.ended) return undefined;
  return new Promise((resolve) =>
    new MSelectDlg(entries)
      .setTitle(text(title))
      .setCallback(resolve)
      .setOverlayCallback(() => resolve(undefined))
      .show(),
  );
}

class PasswordDialog extends MInputDlg {
  typed?: string;

  constructor(private readonly gone: (typed?: string) => void) {
    super();
    this.isPassword().setCallback((typed) => {
      this.typed = typed;
      this.hide();
    });
  }
  protected override onClosed(): void {
    this.gone(this.typed);
  }
}

/** Nothing when the user cancels. */
export async function askNewPassword(owner: Scope): Promise<string | undefined> {
  await owner.pause(FADING);
  if (owner.ended) return undefined;
  return new Promise((resolve) => new PasswordDialog(resolve).setLabel(text('set_pw')).show());
}
