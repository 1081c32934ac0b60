/** The card for a sound that a speaker plays. */
import { text } from '../../../ui/markup';
import { askOne } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { askNumber } from '../../editor/numbers';
import { isSound } from '../../model/readable';
import { addGatewayId, getDeviceFromData } from '../../model/rule-commands';
import type { RuleAction } from '../../model/rules';
import type { RulesHome } from '../home';
import { MRulesActionDevicePickerView } from './choice';
import { loadList } from './listed';

interface Sound {
  file?: string | null;
  volume?: number | null;
  time?: number | null;
}
const DURATIONS = [5, 10, 30, 60, 90, 120, 180, 240, 300];
export const secondsText = (time: unknown): string => `${time} ${text('seconds')}`;
export const fileName = (path: string): string => path.split('/').at(-1)!;

/**
 * The answer is one of the listed numbers of seconds, or undefined.
 */
export const askDuration = (current?: number): Promise<number | undefined> =>
  askOne(
    DURATIONS.map((value) => ({ value, text: secondsText(value) })),
    { title: text('duration'), current },
  );
export const askVolume = (current: number): Promise<number | undefined> =>
  askNumber(current, { title: text('volume'), range: [0, 100], unit: '%' });

export const MRulesActionSoundItemView = (home: RulesHome): CardKind<RuleAction> => ({
  matches: isSound,
  icon: 'sound',
  title: 'action_audio',
  renderBody(entry, card) {
    const sound = (entry.value ?? {}) as Sound;
    const device = getDeviceFromData(entry, home.ids);
    // The value is written as a whole, so the fields that aren't being changed are copied from the
    // present sound; otherwise a new volume would drop the file and the time.
    const set = (fields: Sound): void => card.change({ value: { ...sound, ...fields } });
    const changeFile = async (): Promise<void> => {
      const files = await loadList(card, home.sounds, 'error_audio_files', 'no_audio_files');
      // The list offers paths in the form in which they are stored, with the prefix, so that the
      // current file can be found among them. Only the last part is shown.
      const list = files?.map((path) => ({ value: `file://file/${path}`, text: fileName(path) }));
      const file = list && (await askOne(list, { title: text('sound'), current: sound.file ?? undefined }));
      if (file) set({ file });
    };
    const changeTime = async (): Promise<void> => {
      const time = await askDuration(sound.time ?? undefined);
      // A plain truth test is enough here, since the shortest duration is 5.
      if (time) set({ time });
    };
    const changeVolume = async (): Promise<void> => {
      const volume = await askVolume(Number(sound.volume));
      // Zero is a valid volume, so only undefined means that nothing was chosen.
      if (volume !== undefined) set({ volume });
    };
    const change = async (): Promise<void> => {
      const chosen = await MRulesActionDevicePickerView('audio', home, device);
      // The old speaker's gateway is cleared before addGatewayId() deals with the new device. The
      // sound itself isn't part of this change and stays.
      if (chosen) card.change(addGatewayId({ gateway: undefined, id: chosen.info.id }, chosen, home.ids));
    };
    return [
      [link(sound.file && fileName(sound.file), changeFile, text('choose_audio'))],
      [link(secondsText(sound.time), changeTime), text('in'), text('volume'), link(`${sound.volume}%`, changeVolume)],
      [text('to'), link(device?.name, change, text('unknown_device')), text('run_audio')],
    ];
  },
});
