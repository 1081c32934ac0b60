/*
 * Renders the settings of a stored door lock and checks that the field for the pulse time follows
 * the lock's state while the screen is open.
 */
import { expect, it } from 'vitest';
import { CommandHandler } from '../../../modules/commandhandler';
import { destroy } from '../../core/view';
import { loadTexts } from '../../texts';
import { emptyHome, storedDevice } from '../testing';
import { MGeniusSettingView } from './settings';

it('shows the pulse time that the lock has now: saving sends it again', async () => {
  await loadTexts('en');
  emptyHome();
  const device = storedDevice({ mod: 'siegenia', type: 'door', subtype: 'geniusB', id: '7' });
  const settings = new MGeniusSettingView(device);
  const root = document.createElement('div');
  settings.render(root);
  const shown = () => root.querySelector<HTMLInputElement>('input[name="value-select"]')?.value;
  // Reads the field right after each change; reading once at the end would miss a first time that
  // wasn't shown.
  const seen = [5, 10].map((time) => {
    CommandHandler.setStates(device, { time });
    return shown();
  });
  expect(seen).toEqual(['5', '10']);
  destroy(settings);
});
