/** The screen as the app sees it: its size and kind, texts by key, pictures by theme. */
import { CFG } from '../core/config';
import { XC } from '../core/host';
import { storage } from '../core/storage';
import { hostLanguage, lookup } from '../texts';
import type { KeyOf } from '../texts/keys';

/**
 * Stands in where the computed font size gives no number or 0, so that `init` never divides by
 * zero.
 */
const REM = 16;
/** Space of the status bar on iOS, in pixels: with and without a notch. */
const STATUS_BAR = { notch: 60, plain: 20 };

/**
 * The sizes are 0 until `init` has measured the window, and they are not measured again when it
 * changes.
 */
class Metrics {
  screenWidth = 0;
  screenHeight = 0;
  maxDialogHeight = 0;
  device: 'phone' | 'tablet' = 'phone';
  hasSmallScreen = false;
  topSpace = 0;
  readonly pageHeaderHeight = 5.5;
  fullHeaderHeight = 5.5;
  deviceWidth = 0;
  private theme = 'ovu';

  init(): void {
    const stored = storage.getItem('theme');
    // A stored theme that is no longer among the configured ones is ignored, and the default
    // stays.
    if (stored && this.getThemes().includes(stored)) this.theme = stored;
    this.screenWidth = window.innerWidth;
    this.screenHeight = window.innerHeight;
    this.maxDialogHeight = 0.8 * this.screenHeight;
    // A square window counts as a tablet.
    this.device = this.screenWidth < this.screenHeight ? 'phone' : 'tablet';
    this.hasSmallScreen = this.screenWidth <= 360;
    // Pixels become rem here: at a font size of 16px a notch takes 60 / 16 = 3.75, which makes the
    // full header 5.5 + 3.75 = 9.25 high. A host that cannot tell counts as one without a notch.
    if (XC.type === 'iOS')
      this.topSpace = (XC.host?.isIOSX?.() ? STATUS_BAR.notch : STATUS_BAR.plain) / MMetricsHandler.getRem();
    this.fullHeaderHeight = this.pageHeaderHeight + this.topSpace;
    this.deviceWidth = XC.host?.getWidth?.() ?? 0;
    const root = document.documentElement;
    // A width of 0 means that the host gave none, and must not pass for a small device.
    if (this.deviceWidth && this.deviceWidth < 800) root.style.fontSize = '14px';
    root.style.setProperty('--top-space', `${this.topSpace}rem`);
    // A repeated `init` starts with an empty screen: the old element goes with all its content
    // before another takes its id.
    document.getElementById('main')?.remove();
    const main = document.createElement('div');
    main.id = 'main';
    main.className = this.device;
    document.body.append(main);
  }

  get main(): HTMLElement {
    return document.getElementById('main') ?? document.body;
  }

  text<K extends string>(key: KeyOf<K>, fallback?: string): string {
    return lookup(key, fallback);
  }
  icon(path: string): string {
    return `./images/${this.theme}/${path}`;
  }
  getLang(): string {
    return hostLanguage() ?? CFG.defaults.lang;
  }
  getTheme(): string {
    return this.theme;
  }
  getThemes(): string[] {
    return CFG.ui.themes;
  }

  /** Pictures that are on the screen move to the new theme's folder, so nothing needs to be drawn again. */
  setTheme(id: string): void {
    if (!this.getThemes().includes(id)) return;
    // Taken before `theme` changes, because the pictures on the screen still point to the old
    // folder.
    const folder = `./images/${this.theme}/`;
    document.documentElement.dataset.theme = id;
    this.theme = id;
    storage.setItem('theme', id);
    for (const image of document.querySelectorAll<HTMLImageElement>(`img[src^="${folder}"]`)) {
      // The attribute holds the address as written, whereas `src` would give it resolved, and
      // cutting off the folder by its length would fail. "./images/ovu/icons/ovu.png" leaves
      // "icons/ovu.png", which `icon` puts into the new folder.
      image.src = this.icon((image.getAttribute('src') ?? '').slice(folder.length));
    }
  }
}

export const MMetricsHandler = {
  // Fractions are cut off, not rounded: "14.5px" gives 14.
  pxToInt: (length: string): number => Number.parseInt(length, 10),
  getRem: (): number => MMetricsHandler.pxToInt(getComputedStyle(document.documentElement).fontSize) || REM,
};

export const MUI = new Metrics();
