/** A camera's picture, which a tap turns into its video. */
import type { Scope } from '../../core/scope';
import { onMissedNews } from '../../services/news';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';

interface Preview {
  element: HTMLElement;
  /** A picture that can't be had leaves the last one, or says that there is none. */
  show(error: unknown, told?: object): void;
}

export function cameraPreview(size: 'row' | 'screen' | 'small', name: string, open?: () => void): Preview {
  const picture = el('img', { alt: name, hidden: true });
  const message = el('span', { class: 'camera-message', role: 'status' });
  const element = el('div', { class: `camera-preview ${size}` }, picture, message);
  if (open) tap(picture, open);
  return {
    element,
    show(error, told) {
      if (error) message.replaceChildren(text('no_connection').render());
      else if (told && 'url' in told) {
        message.replaceChildren();
        picture.src = String(told.url);
        picture.hidden = false;
      }
    },
  };
}

/** Has pictures asked for, and again after a pause: what is shown by then is old, and no more may come. */
export function keepAsking(scope: Scope, ask: (asking: Scope) => void): void {
  let asking: Scope | undefined;
  const begin = (): void => {
    asking?.end();
    asking = scope.child();
    ask(asking);
  };
  begin();
  onMissedNews(scope, begin);
}
