/** Starts the app: the credentials and the texts are there before anything is built. */
import './core/older';
import { XC } from './core/host';
import { offerModules } from './core/modules';
import { credentials } from './core/storage';
import './screens';
import { start } from './start';
import { chosenLanguage, loadTexts } from './texts';

async function main(): Promise<void> {
  XC.init();
  offerModules();
  XC.callHost('SYSTEM', 'hideStartscreen');
  await Promise.all([loadTexts(), credentials.load()]);
  document.documentElement.lang = chosenLanguage();
  start();
}

void main();
