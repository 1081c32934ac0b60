/** What gateways have sound for a while: sirens, and files on speakers. */
import { newDevice, type SimulatedDevice } from './device';
import type { SimulatedGateway } from './gateway';
import type { Command } from './reactions';

const UNITS: Record<string, number> = { S: 1, M: 60, H: 3600 };
/** Tone, light, duration and its unit, by their numbers. */
const SIREN = /^triggerAlarm(\d+),(\d+),(\d+)(?:,(\d))?$/;
const LONGEST = 2 ** 31 - 1;

/** How long a siren shall sound, in seconds; nothing for other commands. */
function durationIn({ value, ext }: Command): number | undefined {
  const [, , , duration, unit = 0] = SIREN.exec(value) ?? [];
  if (duration) return Number(duration) * Object.values(UNITS)[Number(unit)]!;
  const { alarmDur, alarmDurUnit = 'S' } = Object.fromEntries(
    String(ext)
      .split(',')
      .map((part) => part.split('=')),
  );
  return value === 'triggerAlarm' && alarmDur !== undefined ? Number(alarmDur) * (UNITS[alarmDurUnit] ?? 1) : undefined;
}

const ends = new WeakMap<SimulatedDevice, ReturnType<typeof setTimeout>>();

/** The last command counts: the end of a short tone doesn't silence the alarm that has begun meanwhile. */
export function soundFor(gateway: SimulatedGateway, device: SimulatedDevice, command: Command): void {
  const seconds = durationIn(command);
  if (seconds !== undefined) soundUntil(gateway, device, Date.now() + seconds * 1000);
}
function soundUntil(gateway: SimulatedGateway, device: SimulatedDevice, end: number): void {
  const { address } = device.about;
  clearTimeout(ends.get(device));
  gateway.sounding[address] = end;
  const fallSilent = (): void => {
    delete gateway.sounding[address];
    device.set({ state: 'off' });
    gateway.report(device);
  };
  const left = Math.min(end - Date.now(), LONGEST);
  if (left <= 0) return fallSilent();
  const timer = setTimeout(fallSilent, left);
  timer.unref?.();
  ends.set(device, timer);
}
/** After a new start of the program. */
export function soundOn(gateway: SimulatedGateway): void {
  for (const [address, end] of Object.entries(gateway.sounding)) {
    const device = gateway.devices.find(({ about }) => about.address === address);
    if (device) soundUntil(gateway, device, end);
  }
}

/** A speaker tells nobody what it plays, but everybody hears it. */
export function play(gateway: SimulatedGateway, device: SimulatedDevice, file: unknown): void {
  const { seen } = device;
  device.latest = {};
  device.seen = { plays: String(file).split('/').at(-1)! };
  gateway.home.noted(gateway, device);
  device.seen = seen;
}
export const playAt = (gateway: SimulatedGateway, address: string, sound: unknown): void =>
  play(gateway, newDevice({ type: 'play', mod: 'sonos', sid: '', address }), Object(sound).file);
