/** The strip of six lamps on the fan, as rows and screens show it. */
import { own } from '../../core/own';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';

type Lamp = 'off' | 'yellow' | 'green' | 'blue' | 'cyan' | 'red';

const COUNT = 6;
const all = (lamp: Lamp): Lamp[] => Array<Lamp>(COUNT).fill(lamp);
/**
 * Shared by all strips and handed out by `lampsOf` as it is, so nobody may write into it.
 */
const OFF = all('off');

const AUTOMATIC: Lamp[] = ['off', 'off', 'off', 'off', 'off', 'green'];

/**
 * The keys are in small letters because `setState` lowers the word before it looks here.
 * `lampsFor` has to let the same modes through.
 */
const MODES: Record<string, Lamp[]> = {
  automatic: AUTOMATIC,
  auto: AUTOMATIC,
  frost_protection: all('blue'),
  night_in: all('cyan'),
  night_out: all('cyan'),
  flap_closed: ['off', 'red', 'red', 'red', 'red', 'off'],
  error: all('red'),
};

function lampsOf(kind: string, value: string): Lamp[] {
  if (kind === 'mode') return own(MODES, value) ?? OFF;
  // Anything but a single digit from 0 to 5 leaves the strip dark, an unknown level included.
  if ((kind !== 'level' && kind !== 'state') || !/^[0-5]$/.test(value)) return OFF;
  if (value === '0') return ['yellow', 'off', 'off', 'off', 'off', 'off'];
  // Level 3 turns the lamps at 0, 1 and 2 green.
  return OFF.map((lamp, index) => (index < Number(value) ? 'green' : lamp));
}

const placeOf = (index: number): string => (index === 0 ? 'start' : index === COUNT - 1 ? 'end' : 'mid');

export class MGealanLEDStateView {
  /**
   * Has to stand before `view`, which puts these same pictures into the strip.
   */
  private readonly lamps = OFF.map(() => el('img', { alt: '' }));
  private readonly view = el(
    'div',
    { class: 'fan-lamps', role: 'img' },
    el('img', { class: 'fan-lamps-ground', src: MUI.icon('icons/fan/background/bg.png'), alt: '' }),
    ...this.lamps,
  );

  render(container: HTMLElement): this {
    // Gives each lamp its picture, but also wipes an earlier state: `setState` belongs after
    // `render`.
    this.setState();
    container.append(this.view);
    return this;
  }
  setWidth(percent: number): this {
    this.view.style.width = `${percent}%`;
    return this;
  }
  center(): this {
    this.view.style.marginInline = 'auto';
    return this;
  }
  setState(kind = '', value: unknown = ''): this {
    const word = String(value).toLowerCase();
    this.view.ariaLabel = word && MUI.text(word, word);
    for (const [index, colour] of lampsOf(kind, word).entries()) {
      const lamp = this.lamps[index]!;
      const picture = MUI.icon(`icons/fan/${placeOf(index)}/${colour}.png`);
      // Compares the attribute as written, since the property `src` would give the resolved
      // address. An unchanged picture isn't set again.
      if (lamp.getAttribute('src') !== picture) lamp.src = picture;
    }
    return this;
  }
}
