/** The kinds of motion blinds: what each reports, and its buttons. */
import type { DeviceInfo } from '../../core/records';
import { type ButtonLine, STEP_DOWN, STEP_UP, UP_STOP_DOWN } from '../kit/buttons';

/** "cloth" runs on a battery, "slats" turn, "rails" are two; of "plain" ones nothing is known. */
type Kind = 'cloth' | 'slats' | 'rails' | 'plain';

const CLOTHS = ['honey', 'roller', 'double_roller'];

export function motorKindOf({ _target, data }: DeviceInfo): Kind {
  if (CLOTHS.includes(_target ?? '')) return 'cloth';
  if (data === 'venetian') return 'slats';
  return data === 'top_down_bottom_up' ? 'rails' : 'plain';
}

export const WITH_STEPS: readonly ButtonLine[] = [STEP_UP, ...UP_STOP_DOWN, STEP_DOWN];
