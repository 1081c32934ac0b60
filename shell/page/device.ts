/** Host functions that need the page: a code is typed, a picture chosen, and the screen stays awake. */
import type { Reply } from '../protocol';

type Args = Record<string, unknown>;

export const deviceFunctions: Record<string, (args: Args) => Promise<Reply | undefined>> = {
  'barcodescanner/supportScanner': async () => ({ value: true }),
  'barcodescanner/showScanner': async ({ text }) => {
    const value = await askForCode((text ?? {}) as Record<string, string>);
    return value ? { value } : undefined;
  },
  'SYSTEM/setKeepAlive': async ({ value }) => {
    await keepAwake(String(value) === 'true');
    return undefined;
  },
  'SYSTEM/getPicture': async ({ width, crop }) => {
    const file = await chooseFile();
    window.XC?._handleGetPictureResult(file && (await toPicture(file, Number(width), Boolean(crop))));
    return undefined;
  },
};

/** No camera can be relied on: the code is typed or comes from a scanner that types. Gives '' when cancelled. */
function askForCode(text: Record<string, string>): Promise<string> {
  const dialog = document.createElement('dialog');
  const form = document.createElement('form');
  const code = document.createElement('input');
  const button = (caption: string, value: string): HTMLButtonElement => {
    const element = document.createElement('button');
    element.textContent = caption;
    element.value = value;
    element.style.cssText = 'font: inherit; padding: .5em 1.5em; margin: 0 .5em 0 0';
    return element;
  };
  form.method = 'dialog';
  code.setAttribute('aria-label', text.scan ?? 'Code');
  code.placeholder = text.scan ?? 'Code';
  code.style.cssText =
    'display: block; width: 20em; max-width: 100%; box-sizing: border-box; font: inherit; padding: .5em; margin: 0 0 1em';
  form.append(code, button(text.ok ?? 'OK', 'ok'), button(text.cancel ?? 'Cancel', ''));
  dialog.style.cssText = 'font: 16px sans-serif; border: 0; border-radius: 8px; padding: 1.5em; max-width: 90vw';
  dialog.append(form);
  document.body.append(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener('close', () => {
      dialog.remove();
      resolve(dialog.returnValue === 'ok' ? code.value.trim() : '');
    });
  });
}

let awake = false;
let wakeLock: WakeLockSentinel | undefined;

async function keepAwake(on: boolean): Promise<void> {
  awake = on;
  await wakeLock?.release();
  wakeLock = on ? await navigator.wakeLock.request('screen') : undefined;
}

/** The browser drops the lock of a hidden page. */
document.addEventListener('visibilitychange', () => {
  // The page may be hidden again before it gets the lock; then there is a next time.
  if (awake && document.visibilityState === 'visible') keepAwake(true).catch(() => {});
});

function chooseFile(): Promise<File | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
    input.addEventListener('cancel', () => resolve(null));
    input.click();
  });
}

/** The picture as an address with its data, not wider than asked, and square when it is to be cropped. */
async function toPicture(file: File, width: number, crop: boolean): Promise<string> {
  const source = await createImageBitmap(file);
  const side = Math.min(source.width, source.height);
  const [cutWidth, cutHeight] = crop ? [side, side] : [source.width, source.height];
  const scale = width > 0 ? Math.min(1, width / cutWidth) : 1;
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(cutWidth * scale);
  canvas.height = Math.round(cutHeight * scale);
  const [left, top] = [(source.width - cutWidth) / 2, (source.height - cutHeight) / 2];
  canvas.getContext('2d')?.drawImage(source, left, top, cutWidth, cutHeight, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.9);
}
