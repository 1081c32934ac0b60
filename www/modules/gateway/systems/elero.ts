/** Elero: shades, switches, dimmers and heaters, each on one of the gateway's numbered channels. */
import type { Done, GatewayError, GatewayObject, Params, Reply } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import { asked } from '../kit/asking';
import { alike, type Kind, type Kinds } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { decodeCommand } from '../wire';

const MODE = 'mode=auto|mixed|manu';
const TOGGLE = 'toggle>mode=manu|auto';

/** A shade that goes as long as a key is held would have to be stopped again. */
const HELD = ['3sUp', '3sDown'];
const PULSES = ['pulseUp', 'pulseDown', 'closeAS', 'moveAS'];

const shade: Kind = {
  command:
    'up>pos=0, stop, down>pos=100, silentUp>pos=0, silentDown>pos=100, stepUp>pos-10, stepDown>pos+10, ' +
    `doubleUp>pos=90, doubleDown>pos=50, ${TOGGLE}, 3sUp>pos-20, 3sDown>pos+20, pulseUp~, pulseDown~, ` +
    'setInterPos, delInterPos, setTiltPos, delTiltPos, closeAS, moveAS',
  status: `pos:0-100%, ${MODE}`,
  onlyForAlarm: HELD,
};
const withoutPulses: Kind = { ...shade, onlyForAlarm: [...HELD, ...PULSES] };

/** These are switched off with "stop", and "toggle" changes whether they work by themselves. */
const words = { stop: 'off', toggle: ['auto', 'ir_on_off'] } as const;

const kinds: Kinds = {
  ...alike('roller flyscreen silentShutter pleated double_roller honey roman curtain lamella_rail', shade),
  blind: { ...shade, words: { doubleUp: 'elero_pos_tilt_blind' } },
  shutter: withoutPulses,
  awning: { ...withoutPulses, words: { doubleUp: 'elero_pos_tilt_awning' } },
  switch: { command: `on>pos, stop>pos=off, ${TOGGLE}`, status: `pos=on|off, ${MODE}`, words },
  dimmer: {
    command: `up>pos=on, doubleDown>pos=on, stop>pos=off, stepUp~, stepDown~, ${TOGGLE}`,
    status: `pos=on|off, ${MODE}`,
    words,
  },
  heater: { command: `up>pos=on, doubleDown>pos=50, stop>pos=off, ${TOGGLE}`, status: `pos=on|50|off, ${MODE}`, words },
};

/** What gateways answer when nobody is bound to a channel that is to be emptied. */
const EMPTY = ['000000', '010000'];
export const isEmptyChannel = (error: GatewayError | null): boolean => EMPTY.includes(error?.code ?? '');

/** Programming moves the drives, so answers take a while. */
const TIMEOUT = 30_000;
const programming =
  (name: string) =>
  (gateway: GatewayObject, channel: Params | null, done: Done): void =>
    gateway._executeRequest(name, channel, { timeout: TIMEOUT }, done);

const delERsensor = (gateway: GatewayObject, address: string, done: Done): void =>
  gateway._executeRequest('delERsensor', { address }, { timeout: TIMEOUT }, done);

export const ER = {
  ...radioSystem('ER', {
    kinds,
    addresses: { areCounted: true },
    speech: {
      tellsStates: 'coded',
      knowsPriority: true,
      isAskedByRadio: true,
      storedAddress: (address, { isKx }) => address.slice(0, isKx ? 2 : 8),
    },
  }),
  ...asked,
  /** Nobody chooses to hold a key for three seconds: what older tasks hold of it is shown as the whole move. */
  parseActionCode(code: string) {
    const { value, ext } = decodeCommand(code);
    return { value: own({ '3sUp': 'up', '3sDown': 'down' }, value) ?? value, ext };
  },
  /** Unbinds everybody from the channel. */
  delERsensor,
  delSensor: (gateway: GatewayObject, address: string, done: Done): void =>
    delERsensor(gateway, address, (error, reply) => done(isEmptyChannel(error) ? null : error, reply)),
  forceDelSensor: undefined,

  getERDevicesFromGateway(gateway: GatewayObject, done: Done<Reply[]>): void {
    gateway._executeRequest('getStates', null, null, (error, entries) =>
      done(error, Array.isArray(entries) ? entries.filter((entry) => entry?.type === 'ER') : undefined),
    );
  },
  startLearnER: programming('startLearnER'),
  learnERUp: programming('learnERUp'),
  learnERStop: programming('learnERStop'),
  learnERDown: programming('learnERDown'),
  stopLearnER: (gateway: GatewayObject, done: Done): void => programming('stopLearnER')(gateway, null, done),
};
