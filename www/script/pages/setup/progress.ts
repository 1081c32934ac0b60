/** Shows how far the setup has come: a numbered circle for each step, joined by a line. */
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';

/**
 * Draws the setup's progress as a row of cells, each with a line, a circle and its number.
 * setStepsCount builds the cells and has to come before setProgress, which only accepts positions
 * up to their count and then swaps the pictures. The same values go into the ARIA attributes.
 */
interface Cell {
  view: HTMLElement;
  counter: HTMLImageElement;
  line: HTMLImageElement;
}

export class MSetupProgressView {
  private readonly view = el('div', {
    class: 'setup-progress',
    role: 'progressbar',
    'aria-label': MUI.text('currentProgress'),
    'aria-valuemin': 1,
  });
  private cells: Cell[] = [];

  setStepsCount(count: number): this {
    // An unchanged count keeps the cells and the position, so the page can call this at each step.
    if (count === this.cells.length) return this;
    this.cells = Array.from({ length: count }, (_, index) => drawCell(index + 1));
    this.view.replaceChildren(...this.cells.map(({ view }) => view));
    this.view.setAttribute('aria-valuemax', String(count));
    // New images have no picture yet; this gives them the inactive one.
    this.setProgress(0);
    return this;
  }

  /** Nothing changes, and nothing is returned, for a position that there isn't. */
  setProgress(position: number): this | undefined {
    const count = this.cells.length;
    if (position < 0 || position > count) return undefined;
    this.view.setAttribute('aria-valuenow', String(position));
    for (const [index, { view, counter, line }] of this.cells.entries()) {
      const number = index + 1;
      // With three steps at position 2, the first line is passed, the second current and the third
      // inactive. At position 3 the last line counts as passed, since no step follows it.
      const isCurrent = number === position && number < count;
      view.classList.toggle('inactive', number > position);
      counter.src = icon(number > position ? 'step_counter' : 'step_counter_active');
      line.src = icon(number > position ? 'step_progress' : `step_progress_${isCurrent ? 'current' : 'passed'}`);
    }
    return this;
  }

  show(): this {
    this.view.hidden = false;
    return this;
  }
  hide(): this {
    this.view.hidden = true;
    return this;
  }
  render(container: HTMLElement): this {
    container.append(this.view);
    return this;
  }
}

const icon = (name: string): string => MUI.icon(`gateway_einrichten/${name}.png`);

function drawCell(number: number): Cell {
  // The order of the names must match the order of the variables; the cast hides a mix-up from the
  // compiler.
  const [line, counter] = ['line', 'counter'].map((name) => el('img', { class: name, alt: '' })) as [
    HTMLImageElement,
    HTMLImageElement,
  ];
  return { line, counter, view: el('div', { class: 'setup-position' }, line, counter, el('span', null, number)) };
}
