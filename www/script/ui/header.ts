/** The header of a page: back on the left, icon and title, actions on the right. */
import { type Child, el, fill } from './dom';
import { MUI } from './mui';
import { MPageHandler } from './pages';
import { settle } from './settle';
import { onTapOutside, tap } from './touch';

/**
 * From a menu, `entry` is the id of the chosen entry.
 */
interface HeaderAction {
  icon: string;
  callback: (entry?: string) => void;
  label?: string;
}
interface HeaderMenuEntry {
  id: string;
  icon?: string;
  text: Child;
}
export interface HeaderConfig {
  icon?: string;
  title?: Child;
  noBackButton?: boolean;
  /**
   * Takes the place of going back: the header then leaves the page to this function.
   */
  onBack?: () => void;
  iconRight?: HeaderAction & { subMenu?: HeaderMenuEntry[] };
  iconsRight?: HeaderAction[];
}

export class MHeaderView {
  private readonly view = el('header', { class: 'page-header' });
  private readonly centre = el('div', { class: 'header-title' });

  constructor(private readonly config: HeaderConfig) {}

  render(container: HTMLElement): this {
    const { config } = this;
    const left = el('div', { class: 'nav left' });
    if (!config.noBackButton) left.append(iconButton('icons/back.png', MUI.text('back'), () => this.back()));
    const right = el('div', { class: 'nav right' });
    // `iconRight` goes in first, so where it is given, it is the button that `showStar` finds.
    for (const action of [config.iconRight, ...(config.iconsRight ?? [])]) {
      if (action) right.append(this.action(action));
    }
    this.update(config);
    this.view.append(left, this.centre, right);
    container.append(this.view);
    return this;
  }

  /**
   * Both parts are drawn from the argument and not from `config`: a later call that names only a
   * title builds no icon.
   */
  update({ title, icon }: Pick<HeaderConfig, 'title' | 'icon'>): void {
    fill(
      this.centre,
      icon && el('img', { class: 'header-icon', src: MUI.icon(icon), alt: '' }),
      el('h1', null, title ?? ''),
    );
  }

  /** For a page whose action on the right is the star of the favourites. */
  showStar(isOn: boolean): void {
    // Just the first button on the right is meant. Before `render` has put one into the view
    // nothing is found, and the call does nothing.
    const star = this.view.querySelector('.nav.right .icon-btn');
    star?.querySelector('img')?.setAttribute('src', MUI.icon(`favorites/${isOn ? 'active' : 'inactive'}.png`));
    star?.setAttribute('aria-pressed', String(isOn));
  }

  getView(): HTMLElement {
    return this.view;
  }

  private back(): void {
    if (this.config.onBack) this.config.onBack();
    else MPageHandler.back();
  }

  private action(action: NonNullable<HeaderConfig['iconRight']>): HTMLElement {
    // Without a label the file name serves: "icons/help.png" loses its folder and its ending and
    // becomes "help".
    const label = action.label ?? action.icon.replace(/^.*\/|\.png$/g, '');
    return action.subMenu ? menuButton(action, action.subMenu, label) : iconButton(action.icon, label, action.callback);
  }
}

/** The header's arrow leaves the page. Above another arrow, which goes back one step, it is a cross. */
export function drawWayOut(within: Element, isCross: boolean): void {
  // `within` may be any element of the page, as the search climbs to the page first. A page
  // without a back button, or an element outside of any page, is left as it is.
  const button = within.closest('.page')?.querySelector('header .nav.left .icon-btn');
  button?.querySelector('img')?.setAttribute('src', MUI.icon(isCross ? 'icons/delete.png' : 'icons/back.png'));
  button?.setAttribute('aria-label', MUI.text(isCross ? 'close' : 'back'));
}

function menuButton({ icon, callback }: HeaderAction, entries: HeaderMenuEntry[], label: string): HTMLElement {
  const list = el('ul', { class: 'header-menu', hidden: true });
  const holder = el('div', { class: 'header-menu-holder' });
  // Replaced on each opening by the function that ends the listening for taps outside. Until then
  // it does nothing, so `hide` can call it at any time.
  let ignoreTaps = (): void => {};
  const hide = (): void => {
    settle();
    list.hidden = true;
    ignoreTaps();
  };
  const open = (): void => {
    list.hidden = false;
    // The inside is the holder and not just the list, because the holder also contains the button.
    // Otherwise a tap on the button of an open menu would count as outside and close it, and the
    // button's own tap would open it again.
    ignoreTaps = onTapOutside(holder, hide);
  };
  for (const { id, icon, text } of entries) {
    const item = el('li', null, icon && el('img', { src: MUI.icon(icon), alt: '' }), text);
    tap(item, () => {
      // Closed first, so that neither the open list nor its listener for taps outside is left over
      // when the callback leads elsewhere.
      hide();
      callback(id);
    });
    list.append(item);
  }
  // The list's `hidden` flag is the whole state of the menu. The button reads it at each tap, so
  // it also opens correctly after a tap outside has closed the list.
  holder.append(
    iconButton(icon, label, () => (list.hidden ? open() : hide())),
    list,
  );
  return holder;
}

/** A picture that can be tapped, at least as large as a finger. */
export function iconButton(icon: string, label: string, run: () => void): HTMLElement {
  const button = el('div', { class: 'icon-btn', 'aria-label': label }, el('img', { src: MUI.icon(icon), alt: '' }));
  return tap(button, run, { noDoubleTap: false });
}
