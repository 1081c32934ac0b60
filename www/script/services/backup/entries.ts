/** Devices and tasks as a gateway takes them back, one request for each. */

import { ALARM_TASK } from '../../../modules/taskmanager';
import { CFG } from '../../core/config';
import type { Params, Reply } from '../../core/gateway';
import { own } from '../../core/own';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../gateway';
import { isDevice } from './form';
import type { RestoreSession, RestoreTarget } from './session';

/** Older firmware can't take these devices back. */
const MINIMUM = {
  ENOCEAN: { k3Plus: '1.0.4', others: '1.14.2' },
  'HomeMatic IP': { k3Plus: '1.0.4', others: '1.15.0' },
};

function missingFirmware(
  system: keyof typeof MINIMUM,
  target: RestoreTarget,
): { requireFw: string; fw: string } | null {
  const record = target as GatewayRecord;
  const fw = MINIMUM[system][MGateway.isK3Plus(record) ? 'k3Plus' : 'others'];
  return MGateway.checkMinFwVersion(fw, record) ? null : { requireFw: system, fw };
}

export async function restoreDevices(session: RestoreSession, entries: Reply[]): Promise<void> {
  const tooOld = missingFirmware('ENOCEAN', session.target);
  for (const entry of entries) {
    const { type, state } = entry;
    const adr = String(entry.adr ?? '');
    // Homematic IP devices come back with their key, in a step of their own.
    if (!isDevice(entry) || adr.includes('HmIP')) continue;
    if (type === 'ENOCEAN' && tooOld) {
      session.noteResult(false, tooOld);
      continue;
    }
    const request = sensorOf({ ...entry, adr });
    const isDone = await session.add('addSensor', request);
    session.noteResult(isDone, { addSensor: request }, { addsensors: request });
    if (!isDone || type !== 'ENOCEAN' || !state?.rt) continue;
    // How long a shutter runs. The gateway may refuse it: the device is there all the same.
    await session.send('SendGenericCmd', { id: request.sid, data: { cmd: `setRunTime${state.rt}` } }, 'POST');
  }
}

/** Homematic addresses of older gateways: six digits, two of the channel, the rest. */
const IN_PARTS = /^\w{16}$/;

/** What a gateway lists and what it takes are not written alike. */
export function sensorOf({ type, adr, state, data, senderID, config, sid }: Reply): Params {
  const system = type === 'HMFHT' ? 'HM' : type;
  return {
    type: system,
    // They are taken as the rest, the six digits, the first channel.
    adr: system === 'HM' && IN_PARTS.test(adr) ? `${adr.slice(8)}${adr.slice(0, 6)}01` : adr,
    ...(system === 'ER' && { state }),
    ...(system === 'ENOCEAN' && { ...(data && { data }), ...(senderID && { senderID }) }),
    ...(config && { config }),
    ...(sid && { sid }),
  };
}

export async function restoreHomematicIp(
  session: RestoreSession,
  { devices, key }: { devices: Reply[]; key?: Reply },
): Promise<void> {
  const tooOld = missingFirmware('HomeMatic IP', session.target);
  if (tooOld) return session.noteResult(false, tooOld);
  if (devices.length && key && Object.keys(key).length) {
    const isDone = await session.send('setConfig', { sys: 'HmIP', ...key }, 'POST');
    session.noteResult(isDone, { setConfig: 'hmipkey' }, { hmipkey: key });
  }
  for (const device of devices) {
    const request = { type: 'HmIP', sid: device.device, ...device };
    session.noteResult(await session.add('addSensor', request, 'POST'), { addSensor: request }, { hmipdev: request });
  }
}

/** Systems whose request is not simply "Add" and the name. */
const TASK_REQUESTS: Record<string, string> = { SEVENT: 'AddSensorEvent', DEVICEACTION: 'AddDeviceAction' };

export async function restoreTasks(session: RestoreSession, entries: Reply[]): Promise<void> {
  for (const entry of entries) {
    const sys = String(entry.sys ?? '');
    if (entry.id === ALARM_TASK && sys.toUpperCase() === 'GROUP') {
      await restoreAlarmTask(session, entry);
      continue;
    }
    const special = own(TASK_REQUESTS, sys.toUpperCase());
    const request = special ?? `Add${sys.charAt(0).toUpperCase()}${sys.slice(1).toLowerCase()}`;
    session.noteResult(await session.add(request, { ...entry }, special ? 'POST' : undefined), {
      [request.toLowerCase()]: entry,
    });
  }
}

/**
 * The older alarm. Backups hold no PIN, and nobody could disarm it without one: it comes back disarmed, with the factory PIN,
 * which the user is told.
 */
async function restoreAlarmTask(session: RestoreSession, entry: Reply): Promise<void> {
  const { defaultPin: pin, unsetPin } = CFG.alarm;
  const task = { ...entry, active: '0' };
  const isDone =
    (await session.add('AddGroup', { ...task, pin })) &&
    (await session.add('SetSV', { id: 'PIN', data: `${unsetPin}${pin}` }));
  session.noteResult(isDone, { addgroup: task });
}
