/** Eltako's series 64: switches on the Wi-Fi. */
import { asName, asWord, optional } from '../../../script/core/readers';
import { discovery } from '../../lan/discovery';
import { onOff } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

export const Eltako = {
  ...lanSystem('eltako', { switch: { command: onOff(), status: 'state=on|off' } }),
  /** Finds the switches in the phone's own network; each is added as it was found. */
  search: discovery('eltako', { mac: asWord, type: asWord, address: asWord, name: optional(asName) }),
};
