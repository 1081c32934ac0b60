/** The script that gives the page its host object. It runs before all of the app's own. */
import type { Reply, StartData } from '../protocol';
import { watchAbsence } from './absence';
import { Connection } from './connection';
import { deviceFunctions } from './device';
import { useMouseAsFinger } from './finger';
import { watchHand } from './hand';
import { offerPush } from './push';
import { keepStorage } from './storage';

const start = JSON.parse(document.getElementById('host-start')?.textContent ?? '') as StartData;

type Receiver = (id: number, result: Reply) => void;

const replies = new (class {
  private receiver: Receiver | null = null;
  private early: Parameters<Receiver>[] = [];

  /** The app connects again when it starts anew: its last receiver counts. */
  connect(receiver: Receiver): void {
    this.receiver = receiver;
    for (const reply of this.early.splice(0)) receiver(...reply);
  }
  /** The app may call before it has connected its receiver. */
  emit(...reply: Parameters<Receiver>): void {
    if (this.receiver) this.receiver(...reply);
    else this.early.push(reply);
  }
})();

/** While the Escape key leads back. Unlike the back key of a phone it never ends the program: it is pressed too easily. */
let isEscape = false;

const connection = new Connection((id, result) => replies.emit(id, result));

const host = {
  getType: () => 'QT' as const,
  isSimulated: start.isSimulated,
  getVersion: () => '1.0',
  getOSVersion: () => start.osVersion,
  getLanguage: () => navigator.language.slice(0, 2) || 'en',
  getWidth: () => window.innerWidth,
  getScale: () => Math.round(window.devicePixelRatio * 100),
  isIOSX: () => false,
  getDocumentsFolder: () => start.documents,
  callCallback: { connect: (receiver: Receiver) => replies.connect(receiver) },
  callHostFunc(target: string, func: string, args: unknown, id: number | null): void {
    if (isEscape && target === 'SYSTEM' && func === 'exit') return;
    const given = (args ?? {}) as Record<string, unknown>;
    const own = deviceFunctions[`${target}/${func}`];
    if (own) connection.answer(id, own(given));
    else connection.call(target, func, given, id);
  },
  /** The app has dropped the receiver of this id and may give the id to another. */
  releaseCallback: (id: number) => connection.release(id),
};

window.XCHost = host;
keepStorage(start.storage ?? {}, start.lastPage, (changes, whole) => connection.store(changes, whole));
useMouseAsFinger();
watchAbsence();
if (start.isSimulated) {
  offerPush(start.documents);
  const url = 'http://home.sim/hand';
  watchHand((kind) => connection.call('httprequest', 'post', { url, data: JSON.stringify({ kind }) }, null));
}

/** Other sites open in the system's browser: never in place of the app, and the simulated ones where they can be had. */
window.addEventListener('click', (event) => {
  const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href^="http"]');
  if (!link || link.origin === location.origin || event.defaultPrevented) return;
  event.preventDefault();
  connection.call('SYSTEM', 'loadUrl', { url: link.href }, null);
});

const goBack = (): void => window.XC?.onReturnKeyDown?.();
window.addEventListener('keydown', (event) => {
  const isBack = event.key === 'Escape' || event.key === 'BrowserBack';
  if (!isBack || event.repeat || event.isComposing) return;
  isEscape = event.key === 'Escape';
  try {
    goBack();
  } finally {
    isEscape = false;
  }
});
/** The back button of a mouse; the browser must not leave the page for it. */
window.addEventListener('mouseup', (event) => {
  if (event.button !== 3) return;
  event.preventDefault();
  goBack();
});
