/** Fans without a gateway: the phone itself reads their states and sends their commands. */
import { CommandHandler, type DeviceDriver } from '../../../modules/commandhandler';
import type { FanOperation } from '../../../modules/lan/gealan';
import { calledBack } from '../../core/async';
import type { GatewayError } from '../../core/gateway';
import type { DeviceCommand, DeviceRecord, StateMap } from '../../core/records';
import { ask, MGealanFanFactory } from './fans';

/** In hundredths of a degree or of a percent. */
export interface Ambients {
  Temp1: number;
  Temp2: number;
  Temp3: number;
  Temp4: number;
  Humidity1: number;
  Humidity2: number;
}
interface Status {
  State: string;
  StateNr: number;
  ErrorNr: number;
  ReplaceFilter: string;
}

const fanOf = ({ info }: DeviceRecord) => MGealanFanFactory.getFan(info);

async function read(device: DeviceRecord): Promise<StateMap> {
  const fan = fanOf(device);
  const status = await ask<Status>(fan, 'readStatus');
  const air = await ask<Ambients>(fan, 'readAmbientsA');
  return {
    level: status.StateNr,
    mode: status.State,
    errorNr: status.ErrorNr,
    filterReplace: status.ReplaceFilter === 'yes',
    tempOut: air.Temp3 / 100,
    humIn: air.Humidity2 / 100,
    Temp2: String(air.Temp2 / 100),
    humOut: air.Humidity1 / 100,
  };
}

/** Each level is an operation of its own. */
const operationFor = ({ value, ext }: DeviceCommand): FanOperation =>
  (value !== 'setLevel' ? value : Number(ext) ? `setLevel${ext}` : 'setStandBy') as FanOperation;

const OPERATION = /^set(Level[1-5]|StandBy|Automatic|NextLevel|PreviousLevel)$/;

async function execute(device: DeviceRecord, command: DeviceCommand): Promise<undefined> {
  const operation = operationFor(command);
  if (command.value === 'refresh') return undefined;
  if (!OPERATION.test(operation)) throw new Error(`unknown command ${command.value}`);
  await ask(fanOf(device), operation);
  return undefined;
}

const driver: DeviceDriver = {
  execute: (device, command, done) => calledBack<undefined, GatewayError>(execute(device, command), done),
  getStates: (device, done) => calledBack<StateMap, GatewayError>(read(device), done),
};
CommandHandler.drivers.set('gealan', driver);
