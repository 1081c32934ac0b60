/** In the simulated home the user holds what he has chosen on the screen: no gateway is told what it is to teach in. */
const KIND = /\/icons\/devicetypes\/(\w+)\.png$/;

/** Lists of devices show a picture of the kind in each row. */
export function watchHand(take: (kind: string) => void): void {
  const choose = ({ target }: Event): void => {
    const row = target instanceof Element && target.closest('.list-item');
    const pictures = row ? [...row.querySelectorAll('img')] : [];
    const [, kind] = pictures.map(({ src }) => KIND.exec(src)).find(Boolean) ?? [];
    if (kind) take(kind);
  };
  for (const name of ['touchstart', 'keydown']) window.addEventListener(name, choose, { capture: true, passive: true });
}
