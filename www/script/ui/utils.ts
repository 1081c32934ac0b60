/** Small helpers of the screens: overlay and loader, the language of shipped pages, the app's own name. */
import { CFG } from '../core/config';
import { XC } from '../core/host';
import { storage } from '../core/storage';
import type { Child } from './dom';
import { MOverlay } from './overlay';

/** The name under which the help pages speak of the app. */
const BUILT_IN_NAME = 'TALVORIN OVU';

/** The user's own choice, else the system's language. */
export function getCurrentLangKey(fallback?: string): string {
  const stored = storage.getItem('language');
  if (stored && stored !== 'os') return stored;
  return XC.host?.getLanguage?.() || fallback || CFG.defaults.lang;
}

let loader: HTMLElement | null = null;

export const MUtils = {
  /** A tap takes the overlay off and calls back. */
  setOverlay(element: HTMLElement, callback?: () => void): void {
    const cb =
      callback &&
      (() => {
        MOverlay.remove(element);
        callback();
      });
    MOverlay.set({ el: element, cb });
  },
  hasOverlay: (element: HTMLElement): boolean => MOverlay.isSetted(element),
  removeOverlay: (element: HTMLElement): void => MOverlay.remove(element),

  /** Nothing happens while another overlay lies over the app. */
  setLoader(content?: Child): void {
    loader = MOverlay.set({ spin: true, text: content, class: 'loader' }) ?? loader;
  },
  removeLoader(): void {
    MOverlay.removeOwn(loader);
    loader = null;
  },

  getCurrentLangKey,
  replaceAppName: (page: string): string => page.replaceAll(BUILT_IN_NAME, () => CFG.defaults.appName),
};
