/** The rules for what is kept in the account under a name and encrypted with a password. */
import type { FormRule } from '../pages/rules';
import { text } from '../ui/markup';

const LONGEST_NAME = 20;
const SHORTEST_PASSWORD = 6;
const LONGEST_PASSWORD = 30;

/** Both are used without the blanks around them. `typed` still has those, for a caller to whom they count as length. */
export const nameRules = (name: string, typed = name): FormRule[] => [
  [!name, text('t_error_config_name')],
  [typed.length > LONGEST_NAME, text('t_error_configname_length')],
];
export const passwordRules = (password: string, typed = password): FormRule[] => [
  [!password, text('validation_error_password_required')],
  [
    !!password && (password.length < SHORTEST_PASSWORD || typed.length > LONGEST_PASSWORD),
    text('t_error_password_length'),
  ],
];
