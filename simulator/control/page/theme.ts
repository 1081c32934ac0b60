/** The page wears what the app wears. */
let theme = 'ovu';

export function wear(chosen: string): void {
  if (chosen !== theme) {
    // The old theme's name is what finds the folder to replace, so `theme` may only change after
    // this loop.
    for (const image of document.images) image.src = image.src.replace(`picture/${theme}/`, `picture/${chosen}/`);
  }
  theme = chosen;
  document.documentElement.dataset.theme = chosen;
}

export const pictureFor = (path: string): string => `picture/${theme}/${path}`;
