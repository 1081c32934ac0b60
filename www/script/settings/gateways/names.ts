/** The name and the address under which the app knows a gateway. They are saved when the user leaves the screen. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import type { View } from '../../core/view';
import { addressErrors } from '../../devices/kit/lan/address';
import { typedAt } from '../../services/proof';
import { adopt } from '../../services/registration';
import { isStillStored } from '../../services/stored-gateways';
import { MEvents } from '../../ui/events';
import type { MFormBuilder } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

const LONGEST_NAME = 40;

/** Browsers read a part such as "010" as an octal number, and would ask another address. */
export const plainAddress = (typed: string): string => typed.split('.').map(Number).join('.');

export class NameFields {
  private readonly shownIp: string;

  constructor(
    private readonly form: MFormBuilder,
    private readonly record: GatewayRecord,
  ) {
    const { name, info } = record;
    const ip = info.ip ?? '';
    this.shownIp = ip;
    const restore = { text: text('rebuild_ip'), callback: () => void form.setValue('ip', ip) };
    form
      .addInputText({ name: 'name', label: text('name'), value: name })
      .addInputText({ name: 'ip', label: text('ip'), value: ip, footer: restore });
  }

  /** False keeps the user on the screen, and says why. */
  save(screen: View): boolean {
    const name = this.form.getValue('name').trim();
    const typed = this.form.getValue('ip').trim();
    const problems = problemsOf(name, typed);
    if (problems.length) MNoty.within(screen).warnings(problems);
    else this.store(name, plainAddress(typed));
    return !problems.length;
  }

  /** The address only when the user has changed it: the gateway may have been found at a new one meanwhile. */
  private store(name: string, ip: string): void {
    const { record, shownIp } = this;
    if (!isStillStored(record)) return;
    if (ip !== shownIp) void moveTo(record, ip);
    record.name = name;
    SystemData.saveGateway(record);
    MEvents.trigger(MEvents.GATEWAY_EDITED, record.index);
  }
}

/** The user has left the screen by then. */
async function moveTo(record: GatewayRecord, ip: string): Promise<void> {
  const answer = await adopt(record, typedAt(ip));
  if (answer === 'itself') MEvents.trigger(MEvents.GATEWAY_EDITED, record.index);
  else if (answer === 'refused') MNoty.warning(text('gatewayPwProtected2'));
  else MNoty.warning(join(text('t_error_Gateway'), `: ${record.name} (${ip})`));
}

function problemsOf(name: string, ip: string): Markup[] {
  return [
    ...addressErrors(ip),
    ...(name ? [] : [text('validation_error_name_required')]),
    ...(name.length > LONGEST_NAME ? [text('name_too_long')] : []),
  ];
}
