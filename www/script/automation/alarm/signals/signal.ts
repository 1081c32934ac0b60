/** Sounds that the alarm makes when it is armed, disarmed, or about to ring, and how its rules store them. */
import { devicemanager } from '../../../../modules/gateway/devicemanager';
import type { Treatment } from '../../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceRecord } from '../../../core/records';
import type { AlarmEntry } from '../../../services/alarm';
import type { GatewayIds } from '../../../services/gateway-ids';
import { gatewayPart } from '../../model/references';
import { ActionHelper, commandRecordOf, getDeviceFromData } from '../../model/rule-commands';
import { MAlarmSkeletons, type RuleAction } from '../../model/rules';

export type Sounder = NonNullable<Treatment['sounder']>;

export interface Signal {
  device: DeviceRecord;
  /** The number of a siren's tone, or the file that a speaker plays. A horn knows only "activate" and "deactivate". */
  sound: string;
  seconds: number;
  volume: number;
}
export type Sound = Omit<Signal, 'device'>;
/** What a user has chosen is stored as text. */
type Written = Omit<Signal, 'seconds' | 'volume'> & Record<'seconds' | 'volume', number | string>;

export const sounderOf = ({ info }: DeviceRecord): Sounder | null => devicemanager.kindOf(info).sounder ?? null;

/** Those that the alarm's gateway reaches. */
export const soundersFor = (ids: GatewayIds, kinds: readonly Sounder[]): DeviceRecord[] =>
  SystemData.getDevices((device) => {
    const kind = sounderOf(device);
    return !!kind && kinds.includes(kind) && !!gatewayPart(device, ids);
  });

const TRIGGER = 'triggerAlarm';

const CODERS: Record<Sounder, { write(signal: Written): RuleAction; read(entry: RuleAction): Sound }> = {
  siren: {
    write: ({ device: { info }, sound, seconds }) =>
      ActionHelper.cmdToGetObject({
        XC_FNC: 'sendSC',
        type: 'HM',
        address: info.address,
        data: `${TRIGGER}${sound},0,${seconds},0`,
      }),
    read(entry) {
      const [sound = '', , seconds] = String(commandRecordOf(entry)?.data).slice(TRIGGER.length).split(',');
      return { sound, seconds: Number(seconds), volume: 0 };
    },
  },
  player: {
    write: ({ device: { info }, sound, seconds, volume }) =>
      MAlarmSkeletons.actions.audio(info.id, sound, volume, seconds).data,
    read({ value }) {
      const { file, time, volume } = Object(value) as { file?: string; time?: unknown; volume?: unknown };
      return {
        sound: String(file ?? '')
          .split('/')
          .at(-1)!,
        seconds: Number(time),
        volume: Number(volume),
      };
    },
  },
  horn: {
    write: ({ device: { info }, sound }) =>
      ActionHelper.cmdToPostObject({ XC_FNC: 'SendGenericCmd', data: { cmd: sound }, id: info.sid }),
    read(entry) {
      const { cmd } = Object(commandRecordOf(entry)?.data) as { cmd?: string };
      return { sound: String(cmd), seconds: 0, volume: 0 };
    },
  },
};

export function writeSignal(signal: Written, ids: GatewayIds): AlarmEntry {
  const { write } = CODERS[sounderOf(signal.device)!];
  return { ...write(signal), ...gatewayPart(signal.device, ids) } as AlarmEntry;
}

/** Nothing when the device is gone, or can't sound any more. */
export function readSignal(stored: AlarmEntry, ids: GatewayIds): Signal | null {
  const entry = stored as RuleAction;
  const device = getDeviceFromData(entry, ids);
  const kind = device && sounderOf(device);
  return kind ? { device, ...CODERS[kind].read(entry) } : null;
}
