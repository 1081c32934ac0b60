/** Motion blinds (BL) and their sister system (CL). Positions tell how far a blind is open. */
import type { Done, GatewayObject, GatewaySystem, Params, Speech } from '../../../script/core/gateway';
import { asked } from '../kit/asking';
import { type Kind, type Kinds, upStopDownWords } from '../kit/kinds';
import { type RadioRow, radioSystem } from '../kit/radio';

const MOVE = `${upStopDownWords('position', 100)}, moveTo:0-100%>position`;

/** MHZ has the same motors. */
export const shades = {
  blind: { command: MOVE, status: 'position:0-100%, battery:0-100%, lowbat=true|false' },
  venetian: {
    command: `${MOVE}, lamellaTo:0-100%>lamella, stepUp>lamella+10, stepDown>lamella-10`,
    status: 'position:0-100%, lamella:0-100%',
  },
  /** The cloth hangs between two rails. */
  top_down_bottom_up: {
    command: 'moveUp>top=100&bottom=100, stop, moveDown>top=100&bottom=0, position(top:0-100%, bottom:0-100%)',
    status: 'top:0-100%, bottom:0-100%',
  },
} satisfies Kinds;

/** Their gateways have to know which kind of blind they teach in; the parameter `type` says it. */
export function shadeSystem(type: string, row: RadioRow): GatewaySystem {
  const system = radioSystem(type, row);
  return {
    ...system,
    learn(gateway: GatewayObject, { type: data, ...parameters }: Params, done: Done): void {
      system.learn?.(gateway, { ...parameters, data }, done);
    },
  };
}

/** The K2+ doesn't say what kind of shade it has taught in. */
const shading: Kind = { command: 'moveUp, stop, moveDown' };

const speech: Speech = { takesRecords: true, testsStates: true, tellsStates: true };

export const BL = { ...shadeSystem('BL', { speech, kinds: { ...shades, shading } }), ...asked };
export const CL = { ...shadeSystem('CL', { speech, kinds: shades }), ...asked };
