/** The card for a sound file of the gateway that a network player plays. */
import type { TaskElement } from '../../../../modules/taskmanager';
import type { DeviceInfo, DeviceRecord } from '../../../core/records';
import { text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { MTaskSkeletons } from '../../model/tasks';
import { loadList } from '../../rules/cards/listed';
import { askDuration, askVolume, fileName, secondsText } from '../../rules/cards/sound';
import type { TaskHome } from '../home';
import { changeDevice, deviceInfo } from './choice';

interface Sound {
  file?: string | null;
  /** Seconds. */
  repeat: number;
  volume: number;
}
/** The form that a Kx gateway runs. */
interface Alarm {
  value: 'alarm';
  ext: { file: string; time: number; volume: number };
}
/**
 * The plain fields of `command` are there for each gateway; `ref` comes on top of them in the Kx
 * form. Read them through `soundIn` and write them through `playing`, so that the two don't drift
 * apart.
 */
type Playing = TaskElement & { device?: Partial<DeviceInfo> | null; command: Sound & { ref?: Alarm } };

const FOLDER = 'file://file/';

/**
 * What `ref` holds wins over the plain fields, with its `time` read as `repeat`. An `ext` with
 * time 10 and volume 50 gives repeat 10 and volume 50, whatever stands beside it. The file keeps
 * its folder prefix, and `ref` itself is not part of the result.
 */
const soundIn = ({ command: { ref, ...sound } }: Playing): Sound =>
  ref?.ext ? { ...sound, file: ref.ext.file, repeat: ref.ext.time, volume: ref.ext.volume } : sound;

/**
 * Makes the fields to change for a complete sound. The Kx form needs both a file and a device;
 * until both are there, only the plain fields are written. Without a fourth argument the entry's
 * own device stays.
 */
function playing(entry: Playing, sound: Sound, { isKx }: TaskHome, device = entry.device): Partial<Playing> {
  const { file, repeat: time, volume } = sound;
  if (!isKx || !file || !device) return { device, command: { ...entry.command, ...sound } };
  const ext = { file: FOLDER + file.replace(FOLDER, ''), time, volume };
  const command = { ...entry.command, ...sound, ref: { value: 'alarm', ext } as const };
  return { device: { ...device, ipDevice: true }, command };
}

/**
 * With no player in the home the device is null, which `validateData` reports until one is chosen.
 */
export const newSound = ({ players: [first] }: TaskHome): TaskElement => ({
  ...MTaskSkeletons.soundAction(),
  device: first ? deviceInfo(first) : null,
});

/**
 * A stored id alone decides, even if it matches no player; the ip counts only where there is no
 * id. The test for an ip keeps a device without either from matching a player that has no ip.
 */
const playerOf = ({ device }: Playing, { players }: TaskHome): DeviceRecord | undefined =>
  players.find(({ info }) => (device?.id ? info.id === device.id : !!device?.ip && info.ip === device.ip));

export const MSoundTaskItemView = (home: TaskHome): CardKind<Playing> => ({
  matches: ({ subtype }) => subtype === 'audio',
  icon: 'sound',
  title: 'action_audio',
  validateData(entry) {
    // A missing file hides a missing player, so the user gets one message at a time.
    if (!soundIn(entry).file) return [text('audio_file_required')];
    return entry.device ? [] : [text('audio_device_required')];
  },
  renderBody(entry, card) {
    const sound = soundIn(entry);
    const { file, repeat, volume } = sound;
    const player = playerOf(entry, home);
    // The change is laid over the whole sound as read, because `playing` needs file, time and
    // volume together to build the Kx form.
    const set = (fields: Partial<Sound>): void => card.change(playing(entry, { ...sound, ...fields }, home));
    const changeFile = async (): Promise<void> => {
      const files = await loadList(card, () => home.readSounds(), 'error_audio_files', 'no_audio_files');
      const list = files?.map((path) => ({ value: path, text: fileName(path) }));
      // The prefix is cut off so that a file read from `ref` can equal a listed path and be marked
      // as the current one.
      const chosen = list && (await askOne(list, { title: text('sound'), current: file?.replace(FOLDER, '') }));
      if (chosen) set({ file: chosen });
    };
    const changeTime = async (): Promise<void> => {
      const chosen = await askDuration(repeat);
      if (chosen) set({ repeat: chosen });
    };
    const changeVolume = async (): Promise<void> => {
      const chosen = await askVolume(volume);
      // Volume 0 is a valid choice, so only undefined counts as none. A duration of 0, in
      // contrast, is dropped above.
      if (chosen !== undefined) set({ volume: chosen });
    };
    const changePlayer = async (): Promise<void> => {
      const texts = { title: 'rules_select_actiondevice', missing: 't_error_no_action_device' } as const;
      const chosen = await changeDevice(home.players, player, texts);
      if (chosen) card.change(playing(entry, sound, home, deviceInfo(chosen)));
    };
    return [
      [link(file && fileName(file), changeFile, text('choose_audio'))],
      [link(secondsText(repeat), changeTime), text('in'), text('volume'), link(`${volume}%`, changeVolume)],
      [text('to'), link(player?.name, changePlayer, text('no_audio_device')), text('run_audio')],
    ];
  },
});
