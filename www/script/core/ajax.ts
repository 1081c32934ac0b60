/** For libraries that ask the web themselves: their requests take the host's way too. */
import { request } from './web';

/** The page's own function, for what is not on the web, such as files shipped with the app. */
export let originalajax: typeof fetch | undefined;

/** The result puts the page's own function back. */
export function switchToNativeAJAX(): () => void {
  const kept = window.fetch;
  originalajax = kept;
  window.fetch = async (input, init) => {
    if (!/^http/.test(input instanceof Request ? input.url : String(input))) return kept(input, init);
    const asked = new Request(input, init);
    const { url, method } = asked;
    const body = await asked.text();
    const reply = await request({ url, method, headers: Object.fromEntries(asked.headers), ...(body && { body }) });
    // These statuses allow no body, not even an empty one.
    const text = [204, 205, 304].includes(reply.status) ? null : reply.text;
    return new Response(text, { status: reply.status, headers: reply.headers });
  };
  return () => {
    window.fetch = kept;
  };
}
