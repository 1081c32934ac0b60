/** Dims an element and blocks its input while something runs or waits for the user. */
import { keepAwake } from '../core/keep-awake';
import { type Child, el, fill } from './dom';
import { FADE, fadeIn, fadeOut } from './fade';
import { text } from './markup';
import { MUI } from './mui';
import { settle } from './settle';
import { onTouch, tap } from './touch';

interface OverlaySettings {
  el?: HTMLElement;
  spin?: boolean;
  text?: Child;
  opacity?: number;
  class?: string;
  /** Called when the overlay is tapped; the overlay stays. */
  cb?: () => void;
  force?: boolean;
  dialog?: boolean;
}

/** An overlay that fades out no longer covers anything: the next one may come at once. */
const FADING = 'fading';
/** A dialog's overlay. It lies above what is there already, and only its dialog takes it off. */
const DIALOG = 'of-dialog';
/** Left by a dialog for what follows it: the next overlay takes its place. */
const SPARE = 'spare';
/** Something runs: what lies below takes no keys either. */
const WAITING = 'waiting';
/** Keys that work under every overlay: the way back, and those of the browser itself. */
const ALWAYS = /^(Escape|BrowserBack|F\d+)$/;

const overlaysOf = (element: HTMLElement): HTMLElement[] =>
  [...element.children].filter(
    (child): child is HTMLElement => child.matches('.inactive-overlay') && !child.classList.contains(FADING),
  );
const overlayOf = (element: HTMLElement): HTMLElement | undefined =>
  overlaysOf(element).find((overlay) => !overlay.classList.contains(DIALOG));
const infoOf = (overlay: HTMLElement): Element | undefined => {
  const next = overlay.nextElementSibling;
  return next?.matches('.overlay-info') ? next : undefined;
};

export const MOverlay = {
  animDuration: FADE,

  /** The result is the overlay now laid, for whoever removes exactly this one. */
  set(settings: OverlaySettings = {}): HTMLElement | null {
    const element = settings.el ?? MUI.main;
    const covering = overlayOf(element);
    if (covering && (settings.force || covering.classList.contains(SPARE))) {
      infoOf(covering)?.remove();
      covering.remove();
    } else if (covering && !settings.dialog) return null;

    const overlay = el('div', { class: `inactive-overlay ${settings.class ?? ''}`.trim() });
    overlay.classList.toggle(DIALOG, settings.dialog === true);
    overlay.classList.toggle(WAITING, settings.spin === true);
    if (settings.cb) onTouch({ el: overlay, onEnd: settings.cb, preventDefault: true, stopPropagation: true });
    element.append(overlay);
    if (element === MUI.main) settle();
    void fadeIn(overlay, settings.opacity ?? 0.3);
    if (settings.text || settings.spin) element.append(infoBlock(settings));
    return overlay;
  },

  remove(element: HTMLElement = MUI.main): void {
    MOverlay.removeOwn(overlayOf(element) ?? null);
  },

  /** Takes off one overlay that `set` gave, unless another has replaced it. */
  removeOwn(overlay: HTMLElement | null): void {
    if (!overlay?.isConnected || overlay.classList.contains(FADING)) return;
    infoOf(overlay)?.remove();
    overlay.classList.add(FADING);
    if (overlay.parentElement === MUI.main) settle();
    void fadeOut(overlay).then(() => overlay.remove());
  },

  /** A dialog that goes leaves its overlay to what follows. */
  leave(overlay: HTMLElement | null): void {
    overlay?.classList.replace(DIALOG, SPARE);
  },

  isSetted: (element: HTMLElement = MUI.main): boolean => overlaysOf(element).length > 0,

  /** The overlay that a tap beside everything, or the back key, would hit. */
  top: (element: HTMLElement = MUI.main): HTMLElement | undefined =>
    overlaysOf(element)
      .filter((overlay) => !overlay.matches('.list-overlay'))
      .at(-1),

  updateText(content: Child, element: HTMLElement = MUI.main): void {
    const overlay = overlayOf(element);
    const box = overlay && infoOf(overlay)?.querySelector('.overlay-text');
    if (box) fill(box, content);
  },
};

/** A dialog that opened later lies above the overlay, and so does what the overlay itself offers. */
function covers(overlay: Element, control: Element): boolean {
  if (infoOf(overlay as HTMLElement)?.contains(control)) return false;
  const dialog = control.closest('.dialog');
  const isAbove = dialog && overlay.compareDocumentPosition(dialog) & Node.DOCUMENT_POSITION_FOLLOWING;
  return !isAbove && !!overlay.parentElement?.contains(control);
}

/** No finger gets there, but keys and the clicks of screen readers do. */
function keepOut(event: Event): void {
  const { target } = event;
  if (!(target instanceof Element)) return;
  const overlays = [...document.querySelectorAll(`.inactive-overlay.${WAITING}:not(.${FADING})`)];
  if (!overlays.some((overlay) => covers(overlay, target))) return;
  event.preventDefault();
  event.stopPropagation();
}
/**
 * The control that was used keeps the focus under the overlay: Enter would start the same once more. Tab leads to what the
 * overlay itself offers.
 */
function stopKeys(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (ctrlKey || metaKey || altKey || ALWAYS.test(key)) return;
  keepOut(event);
  if (key === 'Tab' && event.defaultPrevented) document.querySelector<HTMLElement>('.overlay-info .btn')?.focus();
}
window.addEventListener('keydown', stopKeys, { capture: true });
window.addEventListener('click', keepOut, { capture: true });

function infoBlock(settings: OverlaySettings): HTMLElement {
  return el(
    'div',
    { class: 'overlay-info', role: 'status' },
    el(
      'div',
      { class: settings.text ? 'overlay-box dialog-like' : 'overlay-box' },
      settings.spin && el('img', { class: 'spin', src: MUI.icon('icons/refresh.png'), alt: '' }),
      settings.text && el('div', { class: 'overlay-text' }, settings.text),
    ),
  );
}

/** Works that wait over one element share the first one's overlay. */
interface Wait {
  works: number;
  overlay: HTMLElement | null;
}
const waits = new WeakMap<HTMLElement, Wait>();

/**
 * The one way to wait over the app: the overlay goes with the last work, whatever becomes of it. Meanwhile the phone is
 * kept awake: nobody touches it, so it would soon lock itself and lose the answer.
 */
export async function busy<T>(content: Child, work: () => Promise<T>, element = MUI.main): Promise<T> {
  const wait = waits.get(element) ?? { works: 0, overlay: null };
  waits.set(element, wait);
  wait.works++;
  wait.overlay = MOverlay.set({ spin: true, text: content, el: element }) ?? wait.overlay;
  const letSleep = keepAwake();
  try {
    return await work();
  } finally {
    letSleep();
    wait.works--;
    if (!wait.works) {
      MOverlay.removeOwn(wait.overlay);
      waits.delete(element);
    }
  }
}

/** The result of a wait that the user has left. */
export const LEFT = Symbol('left');
/** Most works have ended by then, and need no way out. */
const PATIENCE = 3000;

/** Waits for what may take long: after a while the user may leave. The work goes on, and its answer is the caller's. */
export async function busyUntilLeft<T>(content: Child, work: Promise<T>): Promise<T | typeof LEFT> {
  const told = el('div', { class: 'overlay-told' }, content);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const left = new Promise<typeof LEFT>((resolve) => {
    const button = tap(el('button', { type: 'button', class: 'btn' }, text('close')), () => resolve(LEFT));
    timer = setTimeout(() => told.append(button), PATIENCE);
  });
  try {
    return await busy(told, () => Promise.race([work, left]));
  } finally {
    clearTimeout(timer);
  }
}
