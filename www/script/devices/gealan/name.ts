/** The fan's own name, which is also its host name: the setup and the settings have one rule for it. */
import type { Fan } from '../../../modules/lan/gealan';
import { type Markup, text } from '../../ui/markup';
import { askFan } from './fans';

const LONGEST = 46;
const RULES = /^[a-z][a-z\d-]*[a-z\d]$/i;

/** Routers put the name of their network behind the fan's, as in "fan.lan". */
export const withoutDomain = (name: string): string => name.replace(/(.)\.[^.]*$/, '$1');
export const readFanName = async (fan: Fan): Promise<string> => withoutDomain(await askFan(fan, 'readName'));

export function nameError(name: string): Markup | null {
  if (!name) return text('warnFanNameEmpty');
  if (name.length > LONGEST) return text('warnFanNameTooLong', name.length - LONGEST);
  return RULES.test(name) ? null : text('warnFanNameRules');
}

export const IDENTIFY = { colour: '0000ff', seconds: 5 };
