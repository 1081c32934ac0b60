/*
 * Puts a themed picture and two other addresses on the page and changes the theme: only the first
 * may move, although the others contain "ovu" as well.
 */
import { expect, test } from 'vitest';
import { MUI } from './mui';

test('a change of the theme moves its own pictures and no other address', () => {
  const others = ['data:image/png;base64,ovu=', 'https://cam.test/ovu/images/ovu/1.png'];
  for (const address of [MUI.icon('icons/ovu.png'), ...others]) {
    const image = document.createElement('img');
    image.setAttribute('src', address);
    document.body.append(image);
  }
  MUI.setTheme('dark');
  const addresses = [...document.images].map((image) => image.getAttribute('src'));
  expect(addresses).toEqual(['./images/dark/icons/ovu.png', ...others]);
});
