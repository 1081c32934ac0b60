/** The app's language: the system's, or one of its own. */
import { storage } from '../../core/storage';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import type { Language } from '../../texts/languages';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { restartApp } from './restart';

const NAMES: Record<'os' | Language, TextKey> = {
  os: 'operating_system',
  de: 'german',
  en: 'english',
  fr: 'french',
  it: 'italian',
  ro: 'romanian',
  es: 'spanish',
};

export class MLangSettingsView extends View {
  render(container: HTMLElement): void {
    const languages = Object.entries(NAMES).map(([value, key]) => ({ value, name: text(key) }));
    const chosen = storage.getItem('language') ?? 'os';
    new MFormBuilder()
      .addRadioGroup('lang-settings', text('language'), chosen, languages, (language) => {
        storage.setItem('language', language);
        restartApp();
      })
      .appendTo(container);
  }
}
