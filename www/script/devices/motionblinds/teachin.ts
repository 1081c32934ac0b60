/** Teaches motion blinds in. Coulisse's blinds with two rails have a motor for each, and they are taught in together. */
import { Systems } from '../../../modules/gateway';
import type { GatewayObject, Params, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { join, text } from '../../ui/markup';
import { LearnFailure, LearnScreen, learnWith, noteDevices, ToldFailure } from '../kit/learn';

/** The modes in which the gateway's 433 MHz radio hears them. */
const MODES: Record<string, string> = { BL: '05', CL: '02' };

/**
 * Looked up by the item's target; a target without an entry gets the roller's picture.
 */
const PICTURES: Record<string, string> = {
  blind: './images/vendors/coulisse/blind.gif',
  honey: './images/vendors/coulisse/honey.gif',
  tdbu: './images/vendors/coulisse/tdbu.png',
};
const ROLLER = './images/vendors/coulisse/roller.gif';

export class MAddMotionBlindsDeviceView extends LearnScreen {
  /**
   * Fields are set from top to bottom, and `radio`, `hasTwoMotors`, `howTo` and `instruction`
   * build on this one. It has to stay above them.
   */
  protected readonly system = this.item.value.toUpperCase();
  protected override readonly startText = 'next';
  protected override readonly failure = ['error', 't_learn_error'] as const;
  protected override readonly radio = { mode433: MODES[this.system] ?? '' };

  private readonly hasRails = this.kind === 'top_down_bottom_up';
  /**
   * Only CL blinds with rails are taught in motor by motor. BL blinds with rails go through the
   * ordinary single request.
   */
  private readonly hasTwoMotors = this.hasRails && this.system === 'CL';
  /**
   * BL without rails gets `t_learn_bl`, and BL with rails `t_learn_cl`. For two motors this text
   * isn't the screen's instruction but is shown in the step of each motor.
   */
  private readonly howTo = this.system === 'BL' && !this.hasRails ? 't_learn_bl' : 't_learn_cl';
  protected override readonly instruction = this.hasTwoMotors ? 't_learn_cl_tdbu' : this.howTo;

  protected override get kind(): string {
    return this.item.subtype ?? '';
  }
  protected override get defaultName(): string {
    return this.item.text.replace('/', ' ');
  }
  protected override getLearnPictures(): readonly string[] {
    // Rails that are taught in with one request show no picture at all, not even the roller's.
    return this.hasRails && !this.hasTwoMotors ? [] : [PICTURES[this.item.target ?? ''] ?? ROLLER];
  }

  protected override parameters(): Params {
    return { type: this.kind, vendor: this.system };
  }
  /**
   * Teaches both motors one after the other and answers with the reply of the second, to which the
   * first one's address is added for `about`. The first motor is taught before the `try`: if it
   * fails, there is nothing to delete. A flag is used instead of a `catch`, so that whatever ended
   * the second step still reaches the caller after the first motor has been deleted.
   */
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    if (!this.hasTwoMotors) return super.request(gateway);
    const { address } = await this.teachMotor(gateway, 1);
    let isComplete = false;
    try {
      const blind = await this.teachMotor(gateway, 2, address);
      isComplete = true;
      return { ...blind, firstMotor: address };
    } finally {
      // One motor alone is no blind, and nobody could drive it.
      if (!isComplete) Systems[this.system]?.delSensor?.(gateway, address, () => {});
    }
  }
  /**
   * Shows the step of one motor and waits for "next" before the gateway starts to learn. The
   * address is given for motor 2 only, and is that of motor 1; without it the key is left out of
   * the parameters.
   */
  private teachMotor(gateway: GatewayObject, number: 1 | 2, address?: string): Promise<Reply> {
    const parameters = { ...this.parameters(), ...(address && { address }) };
    noteDevices(gateway);
    const told = join(text('motor'), ` ${number}. `, text(this.howTo));
    return this.step({ text: told, buttons: ['next'] }, async () => {
      const motor = await this.wait(() => learnWith(this.system, gateway, parameters));
      // A reply that is no device fails before it is compared with the stored ones. A motor that
      // the app has already is warned of here and then fails with `ToldFailure`. If that happens
      // to motor 2, `request` deletes motor 1 as well.
      if (!this.isDevice(motor)) throw new LearnFailure();
      const known = this.records(motor, 0).find((device) => this._deviceExists(device));
      if (!known) return motor;
      this._warnExisting(known);
      throw new ToldFailure();
    });
  }

  /** The gateway may know each motor by an address of its own. */
  protected override about({ address, firstMotor }: Reply): Partial<DeviceInfo> {
    // Spreading an empty or false value adds no key. If the motors answered with "A1" and "A2",
    // the device gets `_firstMotor` "A1"; if both gave the same address, it gets none.
    const { target } = this.item;
    const isOther = !!firstMotor && firstMotor !== address;
    return { ...(target && { _target: target }), ...(isOther && { _firstMotor: firstMotor }) };
  }
}
