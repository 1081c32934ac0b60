/** Chromoflex: controllers of light strips. Their kind is the number of channels that are in use. */
import type { Done, GatewayObject, GatewaySystem, Params } from '../../../script/core/gateway';
import type { DeviceInfo } from '../../../script/core/records';
import type { Kinds } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { decodeStates } from '../wire';

const STRIP = 'on>state, off>state, offSave>state=off, bri:0-100%>bri&state, PrgUp~, PrgDown~, colorUp~, colorDown~';
const COLOURS = 'red:0-100%, green:0-100%, blue:0-100%, rgb>color';
const status = 'state=on|off, bri:0-100%';

const kinds: Kinds = {
  1: { command: STRIP, status },
  2: { command: `${STRIP}, colorTemp:0-100%`, status },
  3: { command: `${STRIP}, ${COLOURS}`, status: `${status}, color` },
  4: { command: `${STRIP}, ${COLOURS}, white:0-100%`, status: `${status}, color` },
};

/** From here on a colour counts as white, which has a channel of its own. */
const NEARLY_WHITE = 235;
const isWhite = (digits: string): boolean =>
  (digits.match(/../g) ?? []).every((byte) => Number.parseInt(byte, 16) >= NEARLY_WHITE);

/** What "rgb" takes for a colour of six digits. */
export function coloured({ type, data }: Pick<DeviceInfo, 'type' | 'data'>, digits: string): string {
  if (type !== 'CF4') return digits;
  return `${digits}${Number(data) === 4 && isWhite(digits) ? 'FF' : '00'}`;
}

/** Group addresses are as short as the user types them. */
const ADDRESS = /^.*?(?=(?:state|bri|color)=)/;

const controller = (type: string): GatewaySystem => ({
  ...radioSystem(type, {
    kinds,
    addresses: { areCounted: true },
    telegrams: {
      write: (value, { address }) => `${address}state=${value}`,
      read: (telegram) => decodeStates(telegram.replace(ADDRESS, '')),
    },
  }),
  _resolveAddress: (data: unknown): string => ADDRESS.exec(String(data))?.[0] ?? '',
  /** Takes the group that the user has set at the controller. */
  regist(gateway: GatewayObject, { address }: Params, done: Done): void {
    gateway._executeRequest('AddSensor', { type, adr: address }, null, done);
  },
});

export const CF3 = controller('CF3');
export const CF4 = controller('CF4');
