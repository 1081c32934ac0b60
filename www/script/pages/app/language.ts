/** The app's language: the system's, or one of its own. */
import { storage } from '../../core/storage';
import { View } from '../../core/view';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { restartApp } from './restart';

const LANGUAGES = [
  ['os', 'operating_system'],
  ['de', 'german'],
  ['en', 'english'],
  ['fr', 'french'],
  ['it', 'italian'],
  ['ro', 'romanian'],
  ['es', 'spanish'],
] as const;

export class MLangSettingsView extends View {
  render(container: HTMLElement): void {
    const languages = LANGUAGES.map(([value, key]) => ({ value, name: text(key) }));
    const chosen = storage.getItem('language') ?? 'os';
    new MFormBuilder()
      .addRadioGroup('lang-settings', text('language'), chosen, languages, (language) => {
        storage.setItem('language', language);
        restartApp();
      })
      .appendTo(container);
  }
}
