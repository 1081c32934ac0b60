/** Updates the K2+: the app brings the file, and then reads in the lines of the gateway's console what becomes of it. */
import { CommandHandler } from '../../../modules/commandhandler';
import { accessHashOf, UXAGatewayAdmin } from '../../../modules/gateway';
import type { GatewayRecord } from '../../core/records';
import { join, Markup, text } from '../../ui/markup';
import { MUpdateHandler } from '../updates';
import type { FirmwareOffer } from './offers';
import type { UpdateRun } from './run';

const MINUTE = 60_000;
const STAGES = 7;
/** The last number that the upload tells. */
const UPLOADED = 100;
/** Gateways install firmware from before this version in another way. */
const NEWER = '1.1.6';

interface Stage {
  words: string[];
  stage: number;
  /** Milliseconds without any line, and without a further stage, after which the gateway counts as gone. */
  udp: number;
  whole: number;
  /** The word before the stage's percentage; without one a stage counts as half done. */
  percentAfter?: string;
}
/** In this order: the first whose words are in the line. */
const LINES: Stage[] = [
  { words: ['Backup', '%'], stage: 2, udp: 2 * MINUTE, whole: 4 * MINUTE, percentAfter: 'Backup' },
  { words: ['Progress', '%'], stage: 3, udp: 2 * MINUTE, whole: 15 * MINUTE, percentAfter: 'Progress' },
  { words: ['Verify Firmware Image'], stage: 4, udp: 3 * MINUTE, whole: 6 * MINUTE },
  { words: ['Firmware Image Is Valid'], stage: 4, udp: 3 * MINUTE, whole: 6 * MINUTE },
  { words: ['Reboot'], stage: 5, udp: 2 * MINUTE, whole: 4 * MINUTE },
  { words: ['flash STM', '%'], stage: 6, udp: 2 * MINUTE, whole: 4 * MINUTE, percentAfter: 'flash STM:' },
  { words: ['do system update'], stage: 7, udp: 2 * MINUTE, whole: 4 * MINUTE },
];
const FINISHED = 'system update finish';

/** The console resets its colour before each text. */
const COLOUR_RESET = '[0m ';

function readLine(line: string): { text: string; found?: Stage; value: number } {
  const start = line.indexOf(COLOUR_RESET);
  const plain = line.slice(start < 0 ? 3 : start + COLOUR_RESET.length);
  const found = LINES.find(({ words }) => words.every((word) => plain.includes(word)));
  if (!found?.percentAfter) return { text: plain, found, value: found ? 50 : 0 };
  const from = plain.indexOf(found.percentAfter) + found.percentAfter.length;
  return { text: plain, found, value: Number.parseFloat(plain.slice(from).replace(/^[^\d%]+/, '')) };
}

const stagePercent = (stage: number, value: number): number =>
  Math.trunc((100 * (stage - 1)) / STAGES + value / STAGES);

export function startUpdateK2Plus(run: UpdateRun, parts: FirmwareOffer[], gateway: GatewayRecord): void {
  const ip = gateway.info.ip ?? '';
  const { link, version } = parts[0]!;
  const { updateFirmware, compareFwVersions } = UXAGatewayAdmin.K2Plus;
  CommandHandler.refreshUpdateStates = consoleReader(run, ip);
  run.watch('stage', 4 * MINUTE);
  let last = 0;
  void updateFirmware({
    data: { link, ip, fwUnder1_1_6: compareFwVersions(version, NEWER), at: accessHashOf(gateway.info) },
    onUpdate(progress) {
      run.watch('udp', 2 * MINUTE);
      if (progress === 1) return run.log('Post file');
      if (progress !== last) run.show(stagePercent(1, progress), progress);
      last = progress;
      if (progress !== UPLOADED) return;
      run.log('Post file: FINISH');
      // The lines can't arrive: the gateway goes on by itself.
      if (!MUpdateHandler.isUpdateSocketOpen()) run.end('error', text('updateFirmwarePortBlocked'), false);
    },
    success() {},
    error(failure) {
      const { msg, msgAddition = '' } = failure as { msg: string; msgAddition?: string };
      run.end('error', msgAddition ? join(text(msg), new Markup('<br>'), msgAddition) : text(msg));
    },
  });
}

function consoleReader(run: UpdateRun, ip: string): (line: string, address: string) => void {
  let durations = { udp: 2 * MINUTE, whole: 4 * MINUTE };
  let stage = 1;
  let highest = 1;
  let shown = 0;
  let previous = '';
  return (line, address) => {
    if (run.ended || address !== ip) return;
    const { text: words, found, value } = readLine(line);
    if (words.includes(FINISHED)) {
      run.log(words);
      return run.end('success', join(text('updateFirmwareSuccess'), ' - ', text('updateFirmwareReboot')));
    }
    if (found) {
      stage = found.stage;
      durations = found;
    }
    if (!words.includes('%') && words !== previous) run.log(words);
    const percent = stagePercent(stage, value);
    if (stage > 1 && percent > shown) {
      shown = percent;
      run.show(percent, UPLOADED);
    }
    if (stage > highest) {
      highest = stage;
      run.watch('stage', durations.whole);
    }
    run.watch('udp', durations.udp);
    previous = words;
  };
}
