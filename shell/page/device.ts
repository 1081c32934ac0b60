/** Host functions that need the page: a picture is chosen, and the screen stays awake. */
import type { Reply } from '../protocol';

type Args = Record<string, unknown>;

export const deviceFunctions: Record<string, (args: Args) => Promise<Reply | undefined>> = {
  /** No camera can be relied on: the app asks for the code, which may also come from a scanner that types. */
  'barcodescanner/supportScanner': async () => ({ value: true, isTyped: true }),
  'SYSTEM/setKeepAlive': async ({ value }) => {
    await keepAwake(String(value) === 'true');
    return undefined;
  },
  'SYSTEM/getPicture': async ({ width, crop }) => {
    const file = await chooseFile();
    // A file that is no picture counts as none: whoever asked gets an answer in any case.
    const picture = file && (await toPicture(file, Number(width), Boolean(crop)).catch(() => null));
    window.XC?._handleGetPictureResult(picture);
    return undefined;
  },
};

let awake = false;
let wakeLock: WakeLockSentinel | undefined;

let changing = Promise.resolve();

/** One change after another: a lock that the browser is still giving can't be released yet. */
function keepAwake(on: boolean): Promise<void> {
  awake = on;
  const change = async (): Promise<void> => {
    await wakeLock?.release();
    wakeLock = awake ? await navigator.wakeLock.request('screen') : undefined;
  };
  changing = changing.then(change, change);
  return changing;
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
