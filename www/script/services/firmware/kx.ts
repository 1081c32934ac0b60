/** Updates gateways that flash themselves and tell their progress as a number. */
import { accessHashOf, UXAGatewayAdmin } from '../../../modules/gateway';
import type { FlashRequest } from '../../../modules/gateway/firmware';
import { own } from '../../core/own';
import type { GatewayRecord } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import type { FirmwareOffer } from './offers';
import type { UpdateRun } from './run';

const SILENCE = 60_000;
const RETRIES = 3;

const ERRORS: Record<string, TextKey> = {
  '01': 'errorFlashingFile',
  '02': 'errorLoadingFile',
  '03': 'failedRebootGw',
  '04': 'errorFirmwareParseHeader',
  '05': 'errorFailedToCalculateCRC',
  '06': 'errorMismatchCRC',
  '07': 'errorNoFirmware',
};
/** The file did not arrive as it should have: worth another try. */
const DAMAGED = ['04', '05', '06', '07'];

export interface KxUpdate {
  /** What is still to be done; a retry goes on from here. */
  left: FirmwareOffer[];
  /**
   * Must stay at the number of parts from the outset while `left` shrinks: overallPercent counts
   * the difference as done.
   */
  total: number;
  /** The gateway's restart is not waited for. */
  skipsRestart?: boolean;
}

/**
 * Flashes the first part that is left; its success takes it off the list and calls this again with
 * the rest, until an empty list ends the run as a success. `update` itself is changed on the way,
 * so starting again with the same object passes over the finished parts.
 */
export function startUpdateKx(run: UpdateRun, update: KxUpdate, gateway: GatewayRecord): void {
  const [part] = update.left;
  if (!part) return run.end('success', text('updateFirmwareSuccess'));
  const skipsRestart = update.skipsRestart && part.name === 'fw';
  const lineOf = progressLines(part.name);
  // With 0 here, a first progress of 0 would pass for a repetition and go unlogged.
  let last = -1;
  run.watch('stateUpdate', SILENCE);
  const request: FlashRequest = {
    data: {
      link: part.link,
      ip: gateway.info.ip ?? '',
      retries: RETRIES,
      version: part.version,
      at: accessHashOf(gateway.info),
    },
    onUpdate(progress) {
      // Comes before the check for repetitions, as the same number told again is still a sign of
      // life.
      run.watch('stateUpdate', SILENCE);
      if (progress === last || run.ended) return;
      last = progress;
      const line = lineOf(progress);
      if (line) run.log(line);
      if (progress !== 100) run.show(overallPercent(update, progress));
      else if (skipsRestart) run.end('success', text('updateFirmwareSuccess'));
    },
    success() {
      // The run may have ended at 100 already and would then ignore this, so a notification tells
      // it.
      if (skipsRestart) return MNoty.success(text('updateFirmwareSuccess'));
      // A success that comes after a timeout must not start flashing the next part.
      if (run.ended) return;
      update.left = update.left.slice(1);
      startUpdateKx(run, update, gateway);
    },
    error: (failure) => run.end(isDamaged(failure) ? 'crc_error' : 'error', messageOf(failure)),
  };
  if (part.name === 'fwCC') void UXAGatewayAdmin.K2.updateFirmwareCC(request);
  else void UXAGatewayAdmin.K2.updateFirmware(request);
}

/**
 * With two parts, a progress of 50 in the first gives 0 + 25 = 25, and in the second 50 + 25 = 75.
 */
const overallPercent = ({ left, total }: KxUpdate, progress: number): number =>
  Math.trunc((100 / total) * (total - left.length) + progress / total);

/** The firmware has two stages; the second may need several attempts, each of which tells 50 again. */
function progressLines(name: FirmwareOffer['name']): (progress: number) => Child {
  // Counts for one part, as each call of startUpdateKx makes its own function: 50, 60, 50 logs
  // "Flashing ESP" and then "Flashing ESP Attempt: 2".
  let attempt = 0;
  return (progress) => {
    if (name === 'fwCC') return progress === 0 ? 'Flashing CC' : '';
    if (progress === 0) return 'Flashing ST';
    if (progress === 100) return text('restartinggw');
    if (progress !== 50) return '';
    return ++attempt === 1 ? 'Flashing ESP' : `Flashing ESP Attempt: ${attempt}`;
  };
}

type Failure = Parameters<FlashRequest['error']>[0] | string;

/**
 * True makes the outcome crc_error, the only one for which the run shows a retry button.
 */
const isDamaged = (failure: Failure): boolean =>
  typeof failure === 'object' && 'code' in failure && DAMAGED.includes(failure.code);

/**
 * Code 06 gives the text errorMismatchCRC; a code without an entry in ERRORS is shown itself.
 */
function messageOf(failure: Failure): Child {
  const prefix = join(text('updateFirmwareError'), ' - ');
  if (typeof failure === 'string') return join(prefix, failure);
  if (!('code' in failure)) return join(prefix, failure.msg);
  const known = own(ERRORS, failure.code);
  return join(prefix, known ? text(known) : failure.code, failure.text ? ` Error: ${failure.text}` : '');
}
