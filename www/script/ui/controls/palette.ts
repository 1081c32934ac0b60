/** Swatches of which one is chosen. */
import { own } from '../../core/own';
import { el } from '../dom';
import { MUI } from '../mui';
import { tap } from '../touch';
import type { OnColour } from './colour';

/** Names of LED colours that styles don't know. */
const NAMED: Record<string, string> = { torqoise: 'cyan', off: 'black' };
/** More swatches than this take two rows. */
const ROW = 8;

/** Colours in digits have no name to be read out. */
const nameOf = (colour: string, number: number): string =>
  colour.startsWith('#') ? `${MUI.text('color')} ${number}` : MUI.text(colour.toLowerCase(), colour);

/**
 * The list, rows, check marks and classes are read while `render` builds the swatches, so set them
 * first. `setColor` works before and after it.
 */
export class MColorPaletteView {
  private colours: readonly string[] = [];
  private twoRows?: boolean;
  private chosen?: string;
  private hexadecimal = false;
  private checked = true;
  private detail = false;
  private classes = '';
  private callback?: OnColour;
  private swatches: HTMLElement[] = [];

  colorList(colours: readonly string[]): this {
    this.colours = colours;
    // Decides only if nothing has yet: a choice by `hasRow` stays, and so does the result of an
    // earlier list. 8 colours give one row, 9 give two.
    this.twoRows ??= colours.length > ROW;
    return this;
  }
  hasRow(twoRows: boolean): this {
    this.twoRows = twoRows;
    return this;
  }
  /** Colours given to `setColor` then come without their "#". */
  hexFormat(hexadecimal = true): this {
    this.hexadecimal = hexadecimal;
    return this;
  }
  noCheck(noCheck = true): this {
    this.checked = !noCheck;
    return this;
  }
  isDetailView(detail = true): this {
    this.detail = detail;
    return this;
  }
  cssClasses(classes: string): this {
    this.classes = classes;
    return this;
  }
  /** Told the tapped colour as it is listed. */
  onCallback(callback: OnColour): this {
    this.callback = callback;
    return this;
  }
  setColor(colour: string): this {
    // Kept so that `render` can mark a colour that was set before there were swatches. `hexFormat`
    // has to come first, as the "#" is added here.
    this.chosen = this.hexadecimal ? `#${colour}` : colour;
    this.mark(this.chosen);
    return this;
  }

  render(container: HTMLElement): this {
    // An odd number puts the extra swatch in the first row: 9 colours give 5 per row. The lower
    // limit of 1 is for an empty list.
    const perRow = this.twoRows ? Math.max(Math.round(this.colours.length / 2), 1) : this.colours.length;
    const palette = el('div', { class: `color-palette ${this.detail ? 'detail ' : ''}${this.classes}`.trim() });
    palette.style.setProperty('--per-row', String(perRow));
    this.swatches = this.colours.map((colour, index) => this.swatch(colour, index + 1));
    palette.append(...this.swatches);
    container.append(palette);
    this.mark(this.chosen);
    return this;
  }

  private swatch(colour: string, number: number): HTMLElement {
    const dot = el(
      'span',
      { class: 'color' },
      this.checked && el('img', { src: MUI.icon('settings/check.png'), alt: '' }),
    );
    // Only the paint is translated: "off" is shown black, but the callback still gets "off".
    dot.style.backgroundColor = own(NAMED, colour) ?? colour;
    return tap(el('div', { class: 'swatch', 'aria-label': nameOf(colour, number) }, dot), () => {
      // Marks before it tells, so a callback that calls `setColor` has the last word.
      this.mark(colour);
      this.callback?.(colour);
    });
  }

  private mark(colour?: string): void {
    if (!this.checked) return;
    // Case doesn't matter. Of duplicates only the first is marked, and a colour that is missing or
    // not listed gives -1, which clears every mark.
    const index = this.colours.findIndex((listed) => listed.toLowerCase() === colour?.toLowerCase());
    this.swatches.forEach((swatch, at) => {
      swatch.classList.toggle('checked', at === index);
      swatch.setAttribute('aria-pressed', String(at === index));
    });
  }
}
