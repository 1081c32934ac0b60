/** Has whomever a record names do something: links, schedules, groups and rules name them alike. */
import { CODES } from '../../www/modules/gateway/wire';
import { own } from '../../www/script/core/own';
import { newDevice, type SimulatedDevice } from './device';
import { carryOut } from './drives';
import type { SimulatedGateway } from './gateway';
import type { Command } from './reactions';
import { fail } from './refusal';
import { play, soundFor } from './sounding';
import { deviceNamed, gatewayNamed, type Reference } from './watching';
import { inOwnWords } from './words';

/** The primary's copy of a learned remote control. */
interface CodeCopy {
  name?: string;
  sys?: string;
  codes?: Record<string, string>;
}

/** The gateway that shall do something, by the number under which this one knows it. */
export function reach(gateway: SimulatedGateway, id: unknown): SimulatedGateway {
  const named = gatewayNamed(gateway, id);
  return named && !named.isAway ? named : fail(CODES.noAnswer, 'its gateway is not connected');
}

export function commandDevice(gateway: SimulatedGateway, device: SimulatedDevice, command: Command): unknown {
  const { file } = Object(command.ext);
  if (file) play(gateway, device, file);
  // A siren's command ends with its choices.
  const value = command.value.startsWith('triggerAlarm') ? 'triggerAlarm' : command.value;
  carryOut(gateway, device, { ...command, value });
  soundFor(gateway, device, command);
  return {};
}

/** Nobody answers a remote control: whether a television stands there, only people see. */
function pressKey(gateway: SimulatedGateway, { name = '', codes }: CodeCopy, key: string): void {
  if (!own(codes ?? {}, key)) fail(CODES.invalid, `“${name}” has no key “${key}”`);
  const remote = newDevice({ type: 'CODE', address: '', sid: '', name });
  remote.seen = { key };
  gateway.home.noted(gateway, remote);
}

async function tellGroup(gateway: SimulatedGateway, id: unknown, command: Command): Promise<void> {
  const group = gateway.records.grp.get(String(id)) ?? fail(CODES.invalid, 'no such group');
  const { devices = [] } = group as { devices?: Reference[] };
  // One that was deleted since isn't missed.
  const tell = (member: Reference) => commandNamed(gateway, member, command, inOwnWords, () => {});
  const told = await Promise.allSettled(devices.map(tell));
  // One that doesn't answer doesn't keep the others from it.
  const failed = told.find((result) => result.status === 'rejected');
  if (failed) throw failed.reason;
}

/** Who names one device speaks its language; what is said to all kinds is put `inOwnWords`. */
export async function commandNamed(
  gateway: SimulatedGateway,
  reference: Reference,
  command: Command,
  wordsOf = (_device: SimulatedDevice, said: Command): Command => said,
  missing = (): void => fail(CODES.noAnswer, 'device does not answer'),
): Promise<void> {
  const { device, group, id, gateway: place = device?.gateway } = reference;
  if (device?.mod === 'cloud') {
    const { value, ext } = command;
    const order = { device: device.data?.device, command: value, value: ext };
    return gateway.home.commandCloud(gateway, device.sys ?? '', order);
  }
  const at = reach(gateway, place);
  if (group !== undefined) return tellGroup(at, group, command);
  const known = deviceNamed(gateway, reference);
  const copy = at.records.dev.get(String(id)) as CodeCopy | undefined;
  if (known) commandDevice(at, known, wordsOf(known, command));
  else if (copy?.sys === 'CODE') pressKey(at, copy, command.value);
  else missing();
}
