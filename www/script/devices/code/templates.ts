/**
 * Remote controls for televisions with their keys in fixed places. They send the keys' codes, and let the user pick the
 * key for which a code is learned.
 */
import { type CodeEntry, codesOf } from '../../../modules/gateway/systems/code';
import { own } from '../../core/own';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { imageButton } from '../buttons';
import { keyIcon } from './keys';

const DIVIDER = '-';
const GAP = '+';
const SPACE = '.';

export abstract class MBaseIrTemplate extends View {
  /**
   * Columns, which stand below each other on a phone. A line holds keys, words in capitals, which send nothing, and "."
   * for a free place; "-" divides the lines above from those below, and "+" keeps them apart.
   */
  protected abstract readonly columns: readonly string[];
  protected readonly width: 'narrow' | 'wide' = 'wide';
  private pressed?: (key: string) => void;
  private entry?: Pick<CodeEntry, 'key'>;
  private isLearning = false;
  private readonly chosen = el('div', { class: 'remote-chosen', 'aria-live': 'polite' });

  constructor(private readonly device?: DeviceRecord) {
    super();
  }

  setKeyCallback(callback: (key: string) => void): this {
    this.pressed = callback;
    return this;
  }
  /** The key whose code is learned. */
  setCode(entry: Pick<CodeEntry, 'key'>): this {
    this.entry = entry;
    return this;
  }
  /** Shows which key was pressed last. */
  enableLearnMode(): this {
    this.isLearning = true;
    return this;
  }

  render(container: HTMLElement): void {
    const columns = this.columns.map((lines) => {
      const column = el('div', { class: `remote-column ${this.width}` });
      for (const line of lines.trim().split('\n')) this._addLine(column, line.trim());
      return column;
    });
    container.append(
      el(
        'div',
        { class: 'remote' },
        this.isLearning && this.chosen,
        el('div', { class: 'remote-columns' }, ...columns),
      ),
    );
    this.showChosen(this.entry?.key);
  }

  private _addLine(column: HTMLElement, line: string): void {
    if (line === DIVIDER) return void column.append(el('div', { class: 'remote-divider' }));
    if (line === GAP) return void column.append(el('div', { class: 'remote-gap' }));
    const row = el('div', { class: 'remote-line' });
    for (const item of line.split(' ')) {
      const isWord = item === SPACE || /^[A-Z]+$/.test(item);
      if (isWord) row.append(el('span', { class: 'remote-word' }, item === SPACE ? '' : item));
      else this.addKey(row, item);
    }
    column.append(row);
  }
  /** A key that has no code yet is drawn faintly. */
  private addKey(row: HTMLElement, key: string): void {
    const button = imageButton(keyIcon(key))
      .countEachTap()
      .setCallback(() => this._onBtnTouch(key))
      .render(row);
    const isLearned = !this.device || codesOf(this.device.info).some((entry) => entry.key === key);
    if (!isLearned) button.addClass('unlearned');
  }

  private _onBtnTouch(key: string): void {
    this.showChosen(key);
    this.pressed?.(key);
  }
  private showChosen(key?: string): void {
    const picture = key && el('img', { src: MUI.icon(keyIcon(key)), alt: key });
    fill(this.chosen, text(key ? 'key_selected' : 'no_key_selected'), picture || el('span'));
  }
}

const DIGITS = `
  1 2 3
  4 5 6
  7 8 9
  info 0 back`;
const COLOURS = 'red green yellow blue';
const TRACKS = 'previous next prev_track next_track';

export class MIrTemplateTv1View extends MBaseIrTemplate {
  protected override readonly width = 'narrow';
  protected readonly columns = [
    `off
    -${DIGITS}`,
    `volume_up . up
    VOL mute CH
    volume_down . down
    -
    previous pause next
    record play stop`,
  ];
}

export class MIrTemplateTv2View extends MBaseIrTemplate {
  protected readonly columns = [
    `off mute
    -
    ${COLOURS}
    play pause stop record
    ${TRACKS}`,
    `. up .
    +
    left ok right
    +
    . down .`,
    DIGITS,
  ];
}

export class MIrTemplateTv3View extends MBaseIrTemplate {
  protected readonly columns = [
    `off mute
    -${DIGITS}`,
    `volume_up . up
    VOL ok CH
    volume_down . down
    -
    ${COLOURS}
    play pause stop record
    ${TRACKS}`,
  ];
}

const templates: Record<string, new (device?: DeviceRecord) => MBaseIrTemplate> = {
  'tv-1': MIrTemplateTv1View,
  'tv-2': MIrTemplateTv2View,
  'tv-3': MIrTemplateTv3View,
};
export const TEMPLATES = Object.keys(templates);

/** Nothing for a device whose keys are its own. */
export function templateOf(name: unknown, device?: DeviceRecord): MBaseIrTemplate | undefined {
  const Template = own(templates, name);
  return Template && new Template(device);
}
