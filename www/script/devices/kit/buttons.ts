/** Rows of command buttons as data: each line is a button's face and the command that it sends. */
import { own } from '../../core/own';
import type { DeviceCommand, StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { type MImageBtnView, MTextBtnView } from '../../ui/buttons';
import { text } from '../../ui/markup';
import { imageButton } from '../buttons';

/** The face is a picture ("btn_up", "icons/code/up.png") or else the key of a text ("on"). */
export type ButtonLine = readonly [
  face: TextKey | `btn_${string}` | `${string}/${string}`,
  value: string,
  ext?: DeviceCommand['ext'],
  taps?: 'each',
];
/** Moves something on by one, and is tapped until it is where it should be: each tap counts. */
export const stepButton = (face: ButtonLine[0], value: string, ext?: ButtonLine[2]): ButtonLine => [
  face,
  value,
  ext,
  'each',
];
/** A short way, or the slats by one turn. */
export const STEP_UP = stepButton('btn_stepup', 'stepUp');
export const STEP_DOWN = stepButton('btn_stepdown', 'stepDown');
/** One of several modes: what the state reads, and the button's picture without and with that mode. */
export type ModeLine<Mode extends StateValue = string> = readonly [value: Mode, picture: string, active: string];

/** Modes whose pictures lie in one folder, with "_active" or another ending for the chosen one. */
export const modeLines = <Mode extends StateValue = string>(
  folder: string,
  modes: readonly Mode[],
  { pictures = {}, ending = '_active' }: { pictures?: Record<string, string>; ending?: string } = {},
): ModeLine<Mode>[] =>
  modes.map((mode) => {
    const picture = `${folder}/${own(pictures, mode) ?? mode}`;
    return [mode, `${picture}.png`, `${picture}${ending}.png`];
  });

/** For a device with words of its own for up and down. */
export const upStopDown = (up: string, down: string): readonly ButtonLine[] => [
  ['btn_up', up],
  ['btn_stop', 'stop'],
  ['btn_down', down],
];
export const UP_STOP_DOWN = upStopDown('moveUp', 'moveDown');
export const ON_OFF: readonly ButtonLine[] = [
  ['on', 'on'],
  ['off', 'off'],
];
export const ON_OFF_PICTURES: readonly ButtonLine[] = [
  ['btn_on', 'on'],
  ['btn_off', 'off'],
];

export function drawButtons(
  container: HTMLElement,
  lines: readonly ButtonLine[],
  press: (value: string, ext?: DeviceCommand['ext']) => void,
): void {
  for (const [face, value, ext, taps] of lines) {
    const button = buttonOf(face).setCallback(() => press(value, ext));
    if (taps) button.countEachTap();
    button.render(container);
  }
}

function buttonOf(face: string): MImageBtnView | MTextBtnView {
  if (face.includes('/')) return imageButton(face);
  return face.startsWith('btn_') ? imageButton(`buttons/${face}.png`) : new MTextBtnView().setText(text(face));
}

/** Buttons of which one is active, at once with the tap. What comes back shows the device's own mode. */
export function drawModes<Mode extends StateValue = string>(
  container: HTMLElement,
  lines: readonly ModeLine<Mode>[],
  choose: (value: Mode) => void,
): (mode: StateValue) => void {
  const buttons = lines.map(([value, picture]) =>
    imageButton(picture)
      .setCallback(() => {
        show(value);
        choose(value);
      })
      .render(container),
  );
  const show = (mode: StateValue): void => {
    for (const [index, [value, picture, active]] of lines.entries()) {
      buttons[index]?.updateImg(value === mode ? active : picture).setPressed(value === mode);
    }
  };
  return show;
}
