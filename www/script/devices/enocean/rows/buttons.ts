/** EnOcean push-buttons: the picture shows which rocker is held. */
import { Systems } from '../../../../modules/gateway';
import type { CommandStatusMap } from '../../../../modules/gateway/kit/kinds';
import { own } from '../../../core/own';
import type { DeviceInfo } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { type Look, plainLook, StateRow } from '../../kit/rows';

/** Where the pictures have other names than the kind and its states. */
const PICTURES: Record<string, readonly [folder: string, ...names: string[]]> = {
  eltako_button1: ['eltako_button1', 'pressed'],
  eltako_fzs: ['eltako_fzs', 'pressed'],
  'f6-02-01': ['eltako_button4'],
  eltako_sec_button6: ['eltako_f6t', 'buttonAI', 'buttonAO', 'buttonBI', 'buttonBO', 'buttonCI', 'buttonCO'],
};

/** Of several that are held, the picture shows the first. */
function lookOf(info: DeviceInfo): Look {
  const gateway = MGateway.getGatewayByIndex(info.gateway)?.info;
  const { status = [] }: CommandStatusMap = Systems.ENOCEAN?.DM.getCommandStatusMap(info, gateway) ?? {};
  const states = status.map(({ ref }) => ref.value);
  const [folder = 'button', ...names] = own(PICTURES, info.data) ?? [info.data];
  return {
    states,
    picture(_info, ...values) {
      const held = values.indexOf('pressed');
      return plainLook(folder, (names.length ? names : states)[held] ?? 'released').picture(info);
    },
  };
}

export class PushButtonRow extends StateRow {
  protected readonly look = lookOf(this._device.info);
}
