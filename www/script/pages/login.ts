/** The login to the maker's account, and the way into the demo for those who have nothing set up yet. */
import { SystemData } from '../../modules/systemdata';
import { XC } from '../core/host';
import { MDemoHandler } from '../core/modes';
import { View } from '../core/view';
import { type LoginCallbacks, MAccountHandler } from '../services/account';
import { MFormBuilder } from '../ui/forms';
import { join, type Markup, text } from '../ui/markup';
import { MUI } from '../ui/mui';
import { openScreen } from '../ui/routes';
import { openOnce } from '../ui/viewpage';
import { type FormRule, mailRules, refused } from './rules';

export interface LoginOptions extends LoginCallbacks {
  /** Opened before the app is set up: the demo is offered. */
  isSetup?: boolean;
  /** The user leaves the screen only by signing in or with the demo. */
  asRoot?: boolean;
}

/**
 * What differs between the two screens: the buttons' style, their ids and whether they share a
 * row.
 */
interface Layout {
  type: string;
  id: Record<'login' | 'register' | 'demo', string>;
  inRow: boolean;
}

abstract class LoginView extends View {
  /**
   * Set by the subclasses as a field, so it doesn't exist yet while this class's constructor runs.
   * It is first read in render().
   */
  protected abstract readonly layout: Layout;
  private readonly account = new MAccountHandler();
  private readonly form = new MFormBuilder();
  private callbacks: LoginCallbacks = {};

  constructor(private readonly _isSetup = false) {
    super();
  }
  setCallback(callbacks: LoginCallbacks): this {
    this.callbacks = callbacks;
    return this;
  }

  render(container: HTMLElement): void {
    const { form } = this;
    const footer = { text: join(text('forgotten_pass'), '?'), callback: () => openScreen('forgot-page') };
    form.addInputText({ name: 'mail', type: 'email', label: text('email') });
    form.addPasswordInput({
      name: 'pswd',
      label: text('password'),
      // Enter in the password field takes the same way as the button, checks included.
      enterCb: () => this.login(),
      footer,
    });
    form.addSwitch({ name: 'stay', label: text('stay_logged_in') });
    // Has to come before the buttons, which are to stand in one row.
    if (this.layout.inRow) form.beginInline();
    this.addButton('login', text('login'), () => this.login(), 'blue');
    this.addButton('register', text('register'), () => openScreen('register-page'));
    // The button is left out altogether when the demo isn't offered, rather than being disabled.
    if (this.offersDemo()) this.addButton('demo', text('start_demo'), () => void MDemoHandler.startDemo());
    form.appendTo(container);
    if (XC.type === 'iOS') this.keepInView(container);
  }

  private addButton(name: keyof Layout['id'], label: Markup, run: () => void, type = ''): void {
    // The layout's style and the button's own are joined: the phone's login button gets "wide
    // blue", its register button "wide " alone.
    this.form.addButton(this.layout.id[name], label, `${this.layout.type} ${type}`, run);
  }

  /**
   * One stored room or device is enough to take the demo away, even during the setup.
   */
  private offersDemo(): boolean {
    return this._isSetup && !SystemData.getRooms().length && !SystemData.getDevices().length;
  }

  /** The on-screen keyboard would push the whole form out of sight. */
  private keepInView(container: HTMLElement): void {
    const field = container.querySelector<HTMLElement>('input[name=pswd]');
    // The listener is bound to the view's scope rather than to the field alone.
    if (field) this.scope.listen(field, 'focus', () => window.scrollTo(0, 0));
  }

  /**
   * The one place where typed mail and password are read for the login. The phone's screen
   * overrides it to trim them, so the check and the request see the same text.
   */
  protected entered(name: string): string {
    return this.form.getValue(name);
  }
  private login(): void {
    const [mail, password] = [this.entered('mail'), this.entered('pswd')];
    // refused() shows the messages itself, so nothing is left to do here but to stop before a
    // request is made.
    if (refused(this, check(mail, password))) return;
    // The form gives the switch's value as text, and "false" would count as true if it were used
    // as it is.
    const staysLoggedIn = this.form.getValue('stay') === 'true';
    // The callbacks are looked up when the answer arrives, not now. Either may be missing, and its
    // answer is then dropped.
    this.account.loginWithCredentials(mail, password, staysLoggedIn, {
      success: this.scope.guard((record) => this.callbacks.success?.(record)),
      failure: this.scope.guard((failure) => this.callbacks.failure?.(failure)),
    });
  }
}

export class MPhoneLoginView extends LoginView {
  protected readonly layout = {
    type: 'wide',
    id: { login: 'login-btn', register: 'register', demo: 'demo-btn' },
    inRow: false,
  };
  /** Phones add a blank after a word that they complete. */
  protected override entered(name: string): string {
    return super.entered(name).trim();
  }
}

export class MTabletLoginView extends LoginView {
  protected readonly layout = {
    type: '',
    id: {
      login: 'vantrelId-loginPage-login',
      register: 'vantrelId-loginPage-register',
      demo: 'vantrelId-loginPage-demo',
    },
    inRow: true,
  };
}

const check = (mail: string, password: string): FormRule[] => [
  ...mailRules(mail),
  [!password, text('validation_error_password_required')],
];

/**
 * Takes the two options out and passes the rest on as callbacks. Without any argument it opens an
 * ordinary page with a back button.
 */
export function openLogin({ isSetup = false, asRoot = false, ...callbacks }: LoginOptions = {}): void {
  const Login = MUI.device === 'phone' ? MPhoneLoginView : MTabletLoginView;
  // With asRoot the back button goes too, so the page offers no way back by itself.
  openOnce({
    id: 'login',
    view: new Login(isSetup).setCallback(callbacks),
    icon: 'settings/account.png',
    title: text('account'),
    asRoot,
    noBackButton: asRoot,
  });
}
