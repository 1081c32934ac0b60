/** The picture buttons of device rows and screens. */
import { MImageBtnView } from '../ui/buttons';

const HEIGHT = 2.5;
/** Their pictures show two signs side by side. */
const WIDE = /btn_silent/;

export const imageButton = (picture: string): MImageBtnView =>
  new MImageBtnView()
    .setImg(picture)
    .setHeight(HEIGHT)
    .setWidth(WIDE.test(picture) ? 2 * HEIGHT : HEIGHT)
    .setFade(true);
