/** A camera's picture, which a tap turns into its video. */
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import type { MCloudCamHandler } from '../../services/cloud/cameras';
import { onMissedNews } from '../../services/news';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { tap } from '../../ui/touch';

interface Preview {
  element: HTMLElement;
  /** A picture that can't be had leaves the last one, or says that there is none. */
  show(error: unknown, told?: object): void;
}

/** Twice the pixels of the largest screens. Drawn, a picture takes four bytes for each, however small its file is. */
const MOST_PIXELS = 64_000_000;
/** Milliseconds between two pictures, and until the next try when none can be had. */
const NEXT_PICTURE = 2000;
const NEXT_TRY = 10_000;

export function cameraPreview(size: 'row' | 'screen' | 'small', name: string, open?: () => void): Preview {
  const picture = el('img', { alt: name, hidden: true });
  const message = el('span', { class: 'camera-message', role: 'status' });
  const element = el('div', { class: `camera-preview ${size}` }, picture, message);
  if (open) tap(picture, open);
  const fail = (): void => message.replaceChildren(text('no_connection').render());
  const draw = (url: string): void => {
    message.replaceChildren();
    picture.src = url;
    picture.hidden = false;
  };
  return {
    element,
    show(error, told) {
      if (error) return fail();
      if (!told || !('url' in told)) return;
      const next = new Image();
      next.onload = () => (next.naturalWidth * next.naturalHeight > MOST_PIXELS ? fail() : draw(next.src));
      next.onerror = fail;
      next.src = String(told.url);
    },
  };
}

/** Has pictures asked for, and again after a pause: what is shown by then is old, and no more may come. */
export function keepAsking(scope: Scope, ask: (asking: Scope, again: () => void) => void): void {
  let asking: Scope | undefined;
  const begin = (): void => {
    asking?.end();
    asking = scope.child();
    ask(asking, begin);
  };
  begin();
  onMissedNews(scope, begin);
}

/** One picture after another. One that can't be had ends them, and while the preview is seen they are asked for anew. */
export function keepShowing(
  scope: Scope,
  { element, show }: Preview,
  camera: MCloudCamHandler,
  device: DeviceRecord,
): void {
  keepAsking(scope, (asking, again) => {
    const previews = camera.getPreviews(device, NEXT_PICTURE, (error, told) => {
      show(error, told);
      if (error) asking.every(NEXT_TRY, () => MPageHandler.current()?.view.contains(element) && again());
    });
    asking.add(previews);
  });
}
