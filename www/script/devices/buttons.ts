/** The picture buttons of device rows and screens. */
import { MImageBtnView } from '../ui/buttons';

const HEIGHT = 2.5;
/** Their pictures show two signs side by side. */
const WIDE = /btn_silent/;
/** They move something on by one, and are tapped until it is where it should be. */
const STEP = /step|lamella(up|down)|nest\/(up|down)|player\/(next|previous|plus|minus)/;

export function imageButton(picture: string): MImageBtnView {
  const button = new MImageBtnView()
    .setImg(picture)
    .setHeight(HEIGHT)
    .setWidth(WIDE.test(picture) ? 2 * HEIGHT : HEIGHT)
    .setFade(true);
  return STEP.test(picture) ? button.countEachTap() : button;
}
