/** EnOcean push-buttons: the picture shows which rocker is held. */
import { type DeviceInfo, isKnown } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { spread } from '../../choice';
import { type Look, plainLook, StateRow } from '../../kit/rows';

const named = (prefix: string, names: string): string[] => names.split(' ').map((name) => `${prefix}${name}`);
const FOUR = 'AI AO BI BO';
const SIX = 'AI AO BI BO CI CO';

/** Of several that are held, the picture shows the first. Without pictures of their own, the states name them. */
function pressedLook(folder: string, states: readonly string[], pictures = states): Look {
  return {
    states,
    picture(info, ...values) {
      const held = pictures[values.indexOf('pressed')] ?? 'released';
      return plainLook(folder, values.some(isKnown) ? held : 'released').picture(info);
    },
  };
}

const looks = spread<Look>({
  eltako_button1: pressedLook('eltako_button1', ['button'], ['pressed']),
  eltako_fzs: pressedLook('eltako_fzs', ['button'], ['pressed']),
  eltako_button2: pressedLook('eltako_button2', named('button', 'I O')),
  'eltako_button4 f6-02-01': pressedLook('eltako_button4', named('button', FOUR)),
  eltako_f6t: pressedLook('eltako_f6t', named('button', SIX)),
  eltako_sec_button6: pressedLook('eltako_f6t', named('button', '1 2 3 4 5 6'), named('button', SIX)),
});
/** The K2+ calls the rockers by their letters alone. */
const olderLook = pressedLook('eltako_button4', named('', FOUR));

function lookOf({ data = '', gateway }: DeviceInfo): Look {
  const record = MGateway.getGatewayByIndex(gateway);
  const isOlder = data === 'eltako_button4' && !!record && !MGateway.isKx(record);
  return isOlder ? olderLook : (looks.get(data) ?? plainLook());
}

export class ButtonRow extends StateRow {
  protected readonly look = lookOf(this._device.info);
}
