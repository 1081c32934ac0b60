/** Rows of command buttons as data: each line is a button's face and the command that it sends. */
import type { DeviceCommand } from '../../core/records';
import { MImageBtnView, MTextBtnView } from '../../ui/buttons';
import { text } from '../../ui/markup';

/** The face is a picture ("btn_up", "icons/code/up.png") or else the key of a text ("on"). */
export type ButtonLine = readonly [face: string, value: string, ext?: DeviceCommand['ext']];

const HEIGHT = 2.5;

export const UP_STOP_DOWN: readonly ButtonLine[] = [
  ['btn_up', 'moveUp'],
  ['btn_stop', 'stop'],
  ['btn_down', 'moveDown'],
];

export const commandOf = (value: string, ext?: DeviceCommand['ext']): DeviceCommand =>
  ext === undefined ? { value } : { value, ext };

export function drawButtons(
  container: HTMLElement,
  lines: readonly ButtonLine[],
  press: (value: string, ext?: DeviceCommand['ext']) => void,
): void {
  for (const [face, value, ext] of lines) {
    buttonOf(face)
      .setCallback(() => press(value, ext))
      .render(container);
  }
}

function buttonOf(face: string): MImageBtnView | MTextBtnView {
  if (face.includes('/')) return new MImageBtnView().setImg(face).setHeight(HEIGHT).setFade(true);
  if (face.startsWith('btn_')) return buttonOf(`buttons/${face}.png`);
  return new MTextBtnView().setText(text(face));
}
