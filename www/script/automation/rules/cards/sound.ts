/** The card for a sound that a speaker plays. */
import type { DeviceRecord } from '../../../core/records';
import { text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { askNumber } from '../../editor/numbers';
import { audioDevices } from '../../model/elements';
import { gatewayPart } from '../../model/references';
import { getDeviceFromData } from '../../model/rule-commands';
import { MRulesSkeletons, type RuleAction } from '../../model/rules';
import type { RulesHome } from '../home';
import { changeDevice, chooseDevices } from './choice';
import { listed } from './listed';

interface Sound {
  file?: string | null;
  volume?: number | null;
  time?: number | null;
}
const DURATIONS = [5, 10, 30, 60, 90, 120, 180, 240, 300];
export const secondsText = (time: unknown): string => `${time} ${text('seconds')}`;
export const fileName = (path: string): string => path.split('/').at(-1)!;

export const askDuration = (current?: number): Promise<number | undefined> =>
  askOne(
    DURATIONS.map((value) => ({ value, text: secondsText(value) })),
    { title: text('duration'), current },
  );
export const askVolume = (current: number): Promise<number | undefined> =>
  askNumber(current, { title: text('volume'), range: [0, 100], unit: '%' });

export const newSound = (device: DeviceRecord, { ids }: RulesHome): RuleAction => ({
  ...MRulesSkeletons.actions.audio(device.info.id, 'alert1.mp3', 30, 10).data,
  ...gatewayPart(device, ids),
});

export async function newSounds(home: RulesHome): Promise<RuleAction[]> {
  const chosen = await chooseDevices(audioDevices(home.ids), home.noDevice);
  return chosen.map((device) => newSound(device, home));
}

export const soundCard = (home: RulesHome): CardKind<RuleAction> => ({
  matches: ({ command }) => command === 'alarm',
  icon: 'sound',
  title: 'action_audio',
  lines(entry, card) {
    const sound = (entry.value ?? {}) as Sound;
    const device = getDeviceFromData(entry, home.ids);
    const set = (fields: Sound): void => card.change({ value: { ...sound, ...fields } });
    const changeFile = async (): Promise<void> => {
      const files = await listed(card, home.sounds, 'error_audio_files', 'no_audio_files');
      const list = files?.map((path) => ({ value: `file://file/${path}`, text: fileName(path) }));
      const file = list && (await askOne(list, { title: text('sound'), current: sound.file ?? undefined }));
      if (file) set({ file });
    };
    const changeTime = async (): Promise<void> => {
      const time = await askDuration(sound.time ?? undefined);
      if (time) set({ time });
    };
    const changeVolume = async (): Promise<void> => {
      const volume = await askVolume(Number(sound.volume));
      if (volume !== undefined) set({ volume });
    };
    const change = async (): Promise<void> => {
      const devices = audioDevices(home.ids);
      const chosen = await changeDevice(devices, device, 'rules_select_actiondevice', 't_error_no_action_device');
      if (chosen) card.change({ gateway: undefined, id: chosen.info.id, ...gatewayPart(chosen, home.ids) });
    };
    return [
      [link(sound.file && fileName(sound.file), changeFile, text('choose_audio'))],
      [link(secondsText(sound.time), changeTime), text('in'), text('volume'), link(`${sound.volume}%`, changeVolume)],
      [text('to'), link(device?.name, change, text('unknown_device')), text('run_audio')],
    ];
  },
});
