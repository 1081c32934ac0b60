/** Teaches Erfal's eAccu models in by the button on their motor. */
import type { Params } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { LearnScreen } from '../kit/learn';
import { ON_RAILS } from './rails';

/** Models with a system button; the others have a program button. */
const WITH_SYSTEM_BUTTON = / eAccu$|^ESM5 TD$/;
/** Models whose button hides at the side of the motor. */
const SHOWN = [
  'L Trägerprofil Doppelrollo eAccu',
  'L Trägerprofil eAccu',
  'M-Basis eAccu',
  'M Trägerprofil eAccu',
  'L-Basis eAccu',
  'Raffrollo eAccu',
];

export class MAddEfBlindsDeviceView extends LearnScreen {
  protected readonly system = 'ERFAL';
  protected override readonly instruction = WITH_SYSTEM_BUTTON.test(this.item.text) ? 't_learn_erfal_1' : 't_learn_ef';
  protected override readonly startText = 'next';
  protected override readonly failure = ['error', 't_learn_error'] as const;
  protected override readonly radio = { mode433: '03' };

  protected override get kind(): string {
    return this.item.subtype ?? '';
  }
  protected override get defaultName(): string {
    return this.item.text.replace('/', ' ');
  }
  protected override getLearnPictures(): readonly string[] {
    return SHOWN.includes(this.item.text) ? ['./images/vendors/erfal/blind.png'] : [];
  }
  protected override parameters(): Params {
    return { type: this.kind };
  }
  protected override about(): Partial<DeviceInfo> {
    const { target, unidirectional } = this.item;
    return {
      _unidirectional: !!unidirectional,
      ...(target && { _target: target }),
      ...(ON_RAILS.includes(target ?? '') && { _direction: 'ltr' }),
    };
  }
}
