/** The detail screens of Internorm's blinds and fans. */
import { MTextBtnView } from '../../ui/buttons';
import { MSliderView } from '../../ui/controls';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { imageButton } from '../buttons';
import { ControlScreen, MBlindDetailView } from '../kit/details';
import { AT_ONCE } from '../reads';
import { numberIn } from '../state-control';
import { FAN_LEVELS } from './fan';

/** The positions of the slats. */
const SLATS = { least: 1, most: 16 };
/** From each of these positions on, the picture of an angle. */
const SLAT_PICTURES: [from: number, angle: number][] = [
  [15, 90],
  [11, 70],
  [7, 50],
  [3, 30],
  [SLATS.least, 10],
];
/**
 * The list runs from the highest start down, so the first match is the nearest one below: position
 * 8 misses 15 and 11, meets 7 and gives `state_50.png`. A position below 1 meets no entry and
 * falls back to 10.
 */
const slatPicture = (position: number): string =>
  `icons/lamella/state_${SLAT_PICTURES.find(([from]) => position >= from)?.[1] ?? 10}.png`;

export class MInBlindDetailView extends MBlindDetailView {
  protected override readonly position = 'positionState';
  protected override readonly slider = 'segments';
  protected override readonly step = 5;
  protected override readonly moveCommand = 'position';
  protected override readonly ends = { moveUp: 0, moveDown: 100 };
  protected override readonly readsWhenLeft = true;

  /** Where the user has stopped it, only the blind can tell. */
  protected override readsAfter(command: string) {
    return command === 'stop' ? AT_ONCE : undefined;
  }
  protected override renderMore(root: HTMLElement): void {
    this.addSlats(root);
    // The value 1 is the same one that the settings form sends with `saveP`, so the two have to
    // stay equal.
    this.addButtons(root, [['blind_goto_pos_itec', 'gotoP', 1]]);
  }
  private addSlats(root: HTMLElement): void {
    const picture = el('img', { class: 'device-slats', alt: '' });
    const place = el('div', { class: 'device-level-slider' });
    root.append(el('div', { class: 'device-level' }, el('span', null, text('lamella')), picture, place));
    // Only draws and never sends, so it can serve for reported states as well as for the slider's
    // second callback.
    const show = (position: number): void => {
      picture.src = MUI.icon(slatPicture(position));
    };
    const turn = (position: number): void => {
      show(position);
      this.send('lamella', position);
    };
    const slider = new MSliderView().setRange(SLATS.least, SLATS.most).setStep(1).setCallback(turn, show).render(place);
    this.follow('lamellaState', (state) => {
      // A state that comes while the user holds the slider is dropped, or the handle would jump
      // away from the finger.
      if (slider.held) return;
      // Where the state holds no number, the lowest position stands in, which keeps the slider
      // within its range of 1 to 16.
      const position = numberIn(state) ?? SLATS.least;
      slider.setValue(position);
      show(position);
    });
  }
}

/** Of the buttons for the levels, which are larger here than in the row. */
const LEVEL_HEIGHT = 3.5;
const MODES = ['standby', 'turbo', 'auto'] as const;

export class MInFanDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    // Levels and modes are values of one and the same state, `mode`, so choosing one of them
    // replaces the other.
    const choose = (mode: string): void => this.set('mode', mode, mode);
    const levels = el('div', { class: 'device-buttons' });
    const others = el('div', { class: 'device-buttons wide' });
    root.append(
      el('img', { class: 'device-picture', src: MUI.icon('icons/devicetypes/fan.png'), alt: '' }),
      levels,
      others,
    );
    for (const [level, picture, active] of FAN_LEVELS) {
      const button = imageButton(picture)
        .setHeight(LEVEL_HEIGHT)
        .setCallback(() => choose(level))
        .render(levels);
      // Each button compares the reported mode with its own. At `level2` only the second shows its
      // active picture; at `turbo` none matches and all three levels show the plain one.
      this.follow('mode', (mode) => button.updateImg(mode === level ? active : picture));
    }
    for (const name of MODES) {
      const button = new MTextBtnView()
        .setText(text(name))
        .setCallback(() => choose(name))
        .render(others);
      // The class is taken off as well as put on, since the same button lives through all later
      // changes.
      this.follow('mode', (mode) => button[mode === name ? 'addClass' : 'removeClass']('chosen'));
    }
  }
}
