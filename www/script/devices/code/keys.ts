/** The keys of a learned remote control: their pictures and names, and how many find room. */
import { type CodeEntry, isTextKey } from '../../../modules/gateway/systems/code';
import { pathPart } from '../../core/format';
import { type MImageBtnView, MTextBtnView } from '../../ui/buttons';
import { imageButton } from '../buttons';

export const keyIcon = (key = ''): string => `icons/code/${pathPart(key)}.png`;

/** A key with a text of its own is wider than one with a picture. */
export function keyButton(entry: CodeEntry): MImageBtnView | MTextBtnView {
  const button = isTextKey(entry)
    ? new MTextBtnView().setText(entry._name ?? entry.key).setFade(true)
    : imageButton(keyIcon(entry._target ?? entry.key));
  return button.countEachTap();
}

/** The first keys for which there is room. No later key takes the place of one that was too wide. */
export function keysThatFit(codes: CodeEntry[], room: number): CodeEntry[] {
  let used = 0;
  const end = codes.findIndex((entry) => {
    used += isTextKey(entry) ? 2 : 1;
    return used > room;
  });
  return end < 0 ? codes : codes.slice(0, end);
}

const COLUMNS = 3;

/** How many of three columns each key takes. A text at the start of a line has the whole line. */
export function widthsOf(codes: CodeEntry[]): number[] {
  let used = 0;
  return codes.map((entry) => {
    const wanted = isTextKey(entry) ? 2 : 1;
    if (used + wanted > COLUMNS) used = 0;
    const width = wanted === 2 && !used ? COLUMNS : wanted;
    used = (used + width) % COLUMNS;
    return width;
  });
}
