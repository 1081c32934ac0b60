/** Plays a camera's video above the app, until the user closes it. */
import { XC } from '../../core/host';
import { XC_https } from '../../core/shim';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MOverlay } from '../../ui/overlay';
import { tap } from '../../ui/touch';

type PlayerEvent = 'start' | 'close' | 'error' | 'end' | 'replay';

class VideoPlayer {
  private readonly video = el('video', { controls: true, autoplay: true, playsinline: true });
  private readonly view = el('div', { class: 'video-player' }, this.video);
  private readonly overlay: HTMLElement | null;
  private readonly handlers = new Map<PlayerEvent, () => void>();
  private endStream = (): void => {};
  private hasEnded = false;
  private closed = false;

  constructor() {
    this.view.append(
      tap(el('div', { class: 'video-close', 'aria-label': text('close').toString() }, '✕'), () => this.close()),
    );
    // The back key acts on the overlay.
    this.overlay = MOverlay.set({ dialog: true, opacity: 1, cb: () => this.close() });
    MUI.main.append(this.view);
    this.video.addEventListener('playing', () => {
      this.tell(this.hasEnded ? 'replay' : 'start');
      this.hasEnded = false;
    });
    this.video.addEventListener('ended', () => {
      this.hasEnded = true;
      this.tell('end');
    });
    this.video.addEventListener('error', () => this.fail());
  }

  on(event: PlayerEvent, handler: () => void): this {
    this.handlers.set(event, handler);
    return this;
  }
  private tell(event: PlayerEvent): void {
    this.handlers.get(event)?.();
  }
  private fail(): void {
    if (!this.closed) this.tell('error');
  }

  async playHLS(address: string): Promise<void> {
    const { playStream } = await import('./stream');
    if (!this.closed) this.endStream = playStream(this.video, address, () => this.fail());
  }
  /** From a place in seconds; -1 is the beginning. */
  playMP4(address: string, start: number): void {
    XC_https.getFile(address, {}, (file) => {
      if (!file) return this.fail();
      if (this.closed) return;
      this.video.src = file;
      this.video.currentTime = Math.max(0, start);
    });
  }

  close(): void {
    if (this.closed) return;
    this.closed = true;
    this.endStream();
    this.view.remove();
    MOverlay.removeOwn(this.overlay);
    this.tell('close');
  }
}

/** The screen may turn while a video plays. */
export function getPlayer(): VideoPlayer {
  const rotate = (value: boolean): void => XC.callHost('SYSTEM', 'enableRotation', { value });
  const player = new VideoPlayer();
  return player
    .on('start', () => rotate(true))
    .on('close', () => rotate(false))
    .on('error', () => player.close());
}
