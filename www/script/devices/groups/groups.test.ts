/** The screen of a group of shutters, which has no position of its own. */
import { expect, it, vi } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { loadTexts } from '../../texts';
import { emptyHome, press, storedDevice } from '../testing';
import { MGroupShutterDetailView } from './detail';

it('begins in the middle, asks nobody, and sends the words of groups', async () => {
  await loadTexts('en');
  emptyHome();
  const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
  const asked = vi.spyOn(CommandHandler, 'getStatesForDevice');
  const screen = document.createElement('div');
  const group = { common_type: 'grp', type: 'shutter', id: '3', _supportPosition: true };
  new MGroupShutterDetailView(storedDevice(group)).render(screen);
  expect(screen.querySelector('.shading-position')?.textContent).toBe('50 %');
  for (const button of screen.querySelectorAll('.img-btn')) press(button);
  for (const type of ['keydown', 'keyup'])
    screen.querySelector('[role=slider]')?.dispatchEvent(new KeyboardEvent(type, { key: 'ArrowDown', bubbles: true }));
  const words = sent.mock.calls.map(([, { value, ext }]) => (ext === undefined ? value : `${value} ${ext}`));
  expect(words).toEqual(['down', 'stop', 'up', 'position 60']);
  expect(asked).not.toHaveBeenCalled();
});
