/** Teaches an Elero motor in that is driven by an EnOcean radio module. */
import type { Params, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { MUI } from '../../ui/mui';
import { LearnScreen } from '../kit/learn';

const MODULE = 'frm60';
/** What only some replies have. */
const OPTIONAL = ['virtual', 'senderID', 'sid'];

/**
 * Supplies what is particular to this module: `parameters` says what is asked of the gateway, and
 * `about` turns its reply into the info of the new device.
 */
export class MAddErEnOceanDeviceView extends LearnScreen {
  protected readonly system = 'ENOCEAN';
  protected override readonly stick = 'enocean';
  protected override readonly instruction = 't_learn_eo_eltako_device_learnmode2';
  protected override readonly waiting = 'search';
  protected override readonly failure = ['warning', 't_learn_error'] as const;

  protected override get kindName(): string {
    return MUI.text(`devicename_${this.item.target}`, MUI.text('device'));
  }
  protected override getLearnPictures(): readonly string[] {
    const name = this.item.text.toLowerCase();
    // A name that starts with the module's, in any case of letters, picks its own picture; any
    // other gets 'frm60_image.png'.
    return [`./images/vendors/eltako/${name.startsWith(MODULE) ? name : MODULE}_image.png`];
  }
  protected override parameters(): Params {
    return { data: this.item.subtype, vendor: this.item.vendor };
  }
  protected override about(reply: Reply): Partial<DeviceInfo> {
    // Fields that are undefined are left out altogether, so the info has no empty keys for them;
    // null would be kept.
    const told = OPTIONAL.filter((field) => reply[field] !== undefined).map((field) => [field, reply[field]]);
    const vendor = reply.vendor ?? this.item.vendor;
    // `data` comes from the reply, not from the subtype that was asked for, and the target is
    // 'shutter' whatever the item says.
    return { data: reply.data, vendor, _target: 'shutter', ...Object.fromEntries(told) };
  }
}
