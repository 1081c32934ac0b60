/** Fans without a gateway: the phone itself reads their states and sends their commands. */
import { CommandHandler, type DeviceDriver } from '../../../modules/commandhandler';
import type { FanOperation } from '../../../modules/lan/gealan';
import { calledBack } from '../../core/async';
import type { GatewayError } from '../../core/gateway';
import type { DeviceCommand, DeviceRecord, StateMap, StateValue } from '../../core/records';
import { askFan, MGealanFanFactory } from './fans';

/**
 * Records with the same MAC address get the same object; one without a MAC address gets a new
 * object at each call.
 */
const fanOf = ({ info }: DeviceRecord) => MGealanFanFactory.getFan(info);

/**
 * The two questions go out one after the other, and if either fails the whole reading fails: no
 * half-filled map comes back.
 */
async function read(device: DeviceRecord): Promise<StateMap> {
  const fan = fanOf(device);
  const status = await askFan(fan, 'readStatus');
  const air = await askFan(fan, 'readAmbientsA');
  // 2150 becomes 21.5, and a measured 0 stays 0; only a missing value turns into the question
  // mark.
  const measured = (hundredths?: number): StateValue => (hundredths === undefined ? '?' : hundredths / 100);
  return {
    level: status.StateNr ?? '?',
    mode: status.State ?? '?',
    errorNr: status.ErrorNr ?? '?',
    filterReplace: status.ReplaceFilter === 'yes',
    tempOut: measured(air.Temp3),
    humIn: measured(air.Humidity2),
    Temp2: String(measured(air.Temp2)),
    humOut: measured(air.Humidity1),
  };
}

/** Each level is an operation of its own. */
const operationFor = ({ value, ext }: DeviceCommand): FanOperation =>
  (value !== 'setLevel' ? value : Number(ext) ? `setLevel${ext}` : 'setStandBy') as FanOperation;

const OPERATION = /^set(Level[1-5]|StandBy|Automatic|NextLevel|PreviousLevel)$/;

async function execute(device: DeviceRecord, command: DeviceCommand): Promise<undefined> {
  // Level 3 gives `setLevel3`, and level 0 gives `setStandBy`.
  const operation = operationFor(command);
  // Has to come before the check, which would refuse `refresh` as unknown. The fan is asked
  // nothing.
  if (command.value === 'refresh') return undefined;
  // `askFan` calls the method of this name, and the cast in `operationFor` checks nothing at run
  // time. A level of 7 would make `setLevel7` and ends here.
  if (!OPERATION.test(operation)) throw new Error(`unknown command ${command.value}`);
  await askFan(fanOf(device), operation);
  return undefined;
}

const driver: DeviceDriver = {
  execute: (device, command, done) => calledBack<undefined, GatewayError>(execute(device, command), done),
  getStates: (device, done) => calledBack<StateMap, GatewayError>(read(device), done),
};
CommandHandler.drivers.set('gealan', driver);
