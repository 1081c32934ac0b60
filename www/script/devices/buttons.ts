/** The picture buttons of device rows and screens. */
import { MImageBtnView } from '../ui/buttons';

const HEIGHT = 2.5;

export const imageButton = (picture: string): MImageBtnView =>
  new MImageBtnView().setImg(picture).setHeight(HEIGHT).setFade(true);
