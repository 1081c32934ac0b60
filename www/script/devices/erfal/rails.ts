/** What Erfal's curtains and slats have in common: they are drawn from the left or the right. */
import type { DeviceInfo } from '../../core/records';
import type { ButtonLine } from '../kit/buttons';
import { type Look, shadingLook, shownAs } from '../kit/looks';
import type { ReadPlan } from '../reads';
import { isTrue } from '../state-control';

export const LEFT_STOP_RIGHT: readonly ButtonLine[] = [
  ['btn_left', 'moveDown'],
  ['btn_stop', 'stop'],
  ['btn_right', 'moveUp'],
];

/** They answer a command before they have carried it out. */
export const AFTER_A_WHILE: ReadPlan = { waits: [1500] };

/** What such a rail carries. */
export const ON_RAILS = ['lamella', 'curtain'];
export const isFromRight = ({ _direction }: DeviceInfo): boolean => _direction === 'rtl';
/** Some models only listen. */
export const isOneWay = ({ _unidirectional }: DeviceInfo): boolean => isTrue(_unidirectional);

export const railFolder = (info: DeviceInfo): string =>
  shownAs(info) === 'lamella' ? 'lamella_rail' : (info._target ?? 'curtain');

/** `drawn` is the picture of a rail that is drawn to the end. */
export const railLook = (state: string, info: DeviceInfo, drawn?: string): Look =>
  shadingLook(
    state,
    railFolder,
    isFromRight(info)
      ? [drawn ?? 'closed_rtl', 'middle_rtl', 'open_rtl']
      : ['open_ltr', 'middle_ltr', drawn ?? 'closed_ltr'],
  );
