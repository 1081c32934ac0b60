/** Teach-ins: a step with a moving picture, a question, a success with a test panel, and QR codes. */
import { SystemData } from '../../modules/systemdata';
import type { Reply } from '../core/gateway';
import { View } from '../core/view';
import { LearnScreen } from '../devices/kit/learn';
import { text } from '../ui/markup';
import { MButtonView } from '../ui/widgets';
import type { Example } from './example';

const PICTURES = ['tl', 'bl'].map((name) => `./images/vendors/eltako/f6t_${name}.png`);

class Panel extends View {
  render(container: HTMLElement): void {
    for (const key of ['on', 'off']) new MButtonView().setText(text(key)).render(container);
  }
}

/**
 * Holds what the samples share, the system and the text for waiting. A subclass adds the step it
 * wants to show; being abstract, this class can't be passed to example() itself.
 */
abstract class Sample extends LearnScreen {
  protected readonly system = 'IT';
  protected override readonly waiting = 't_learn_by_btn_action';
}
class First extends Sample {
  protected override readonly instruction = 't_learn_by_btn';
  protected override readonly choices = [['what', 'type', { light: 'light', switch: 'switch' }]] as const;
  protected override getLearnPictures = () => PICTURES;
  /**
   * The inner promise never settles, so the request gets no reply and the screen can be looked at
   * while it waits.
   */
  protected override request = (): Promise<Reply> => this.wait(() => new Promise(() => {}));
}
class Middle extends Sample {
  override render(root: HTMLElement): void {
    super.render(root);
    // Asks only for the one method of the form it uses. The operator void drops the return value,
    // so the function yields nothing.
    const fields = (form: { addInputText(options: object): unknown }): void =>
      void form.addInputText({ name: 'address', placeholder: text('address').toString() });
    const step = {
      text: text('t_eo_fill_address_hint'),
      pictures: PICTURES,
      fields,
      link: 'eltako_teach_w_adr',
    } as const;
    // The result isn't needed, and the empty catch keeps a rejected step from surfacing as an
    // unhandled rejection.
    void this.step(step).catch(() => {});
  }
}
class Last extends Sample {
  override render(root: HTMLElement): void {
    super.render(root);
    // Goes straight to the test panel after the normal drawing, without a teach-in before it.
    void this.tryOut(new Panel()).catch(() => {});
  }
}
class ByCode extends Sample {
  protected override readonly instruction = 't_learn_by_qr_code';
  /**
   * The reader yields undefined, so the screen is shown with no code read.
   */
  protected override readonly qrCodes = { vendor: 'opus', read: () => undefined };
}

/**
 * Builds an entry whose drawing sets up the demo, adds a gateway and hands it to the screen. The
 * gateway has to exist first, because it is an argument of the constructor.
 */
const example = (name: string, Screen: new (...args: ConstructorParameters<typeof LearnScreen>) => Sample): Example => [
  name,
  (container) => {
    SystemData.enterDemo({});
    const gateway = SystemData.addGateway('Home', { sys: 'uxa', hwv: 'C1', ip: '10.0.0.1' });
    new Screen(1, { text: 'Sample', value: 'it', target: null, subtype: 'switch' }, gateway).render(container);
  },
];

export const learn: Example[] = [
  example('teach-in', First),
  example('teach-in step', Middle),
  example('teach-in success', Last),
  example('teach-in by QR code', ByCode),
];
