/** The rules for what users type into a form. */
import type { Scope } from '../core/scope';
import { type Markup, text } from '../ui/markup';
import { MNoty } from '../ui/noty';

export type FormRule = [isBroken: boolean, message: Markup];

/** Tells everything that is wrong with the screen's form at once, and no more what has been mended. */
export function refused(screen: { scope: Scope }, rules: FormRule[]): boolean {
  MNoty.clear();
  const broken = rules.filter(([isBroken]) => isBroken);
  if (broken.length) MNoty.within(screen).warnings(broken.map(([, message]) => message));
  return broken.length > 0;
}

/** A word with something before an "@" and around a later dot. It is looked for from the word's start: that is quick. */
const MAIL = /(?:^|\s)\S[^\s@]*@\S+\.\S/;

export const mailRules = (mail: string): FormRule[] => [
  [!mail, text('validation_error_mail_required')],
  [!!mail && !MAIL.test(mail), text('t_error_email_valid')],
];
