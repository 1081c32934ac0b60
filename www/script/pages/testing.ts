/** The page on which the tests of screens begin, and to which the screens lead back. */
import { View } from '../core/view';
import { MViewPage } from '../ui/viewpage';

class Blank extends View {
  render(): void {}
}

export const openBlank = (id = 'start'): void => void new MViewPage({ id, view: new Blank(), asRoot: true });
