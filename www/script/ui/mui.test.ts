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

test('a window takes the other form with its width; a keyboard takes height only', () => {
  const resize = (innerWidth: number, innerHeight: number): [boolean, string] => {
    Object.assign(window, { innerWidth, innerHeight });
    return [MUI.refit(), MUI.main.className];
  };
  const { innerWidth, innerHeight } = window;
  Object.assign(window, { innerWidth: 390, innerHeight: 844 });
  MUI.init();
  expect([resize(390, 350), resize(1180, 820), resize(360, 640)]).toEqual([
    [false, 'phone'],
    [true, 'tablet'],
    [true, 'phone'],
  ]);
  resize(innerWidth, innerHeight);
});
