/** The app's look. A choice shows at once, also in the pictures that are on the screen. */
import { View } from '../../core/view';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';

export class MSettingsThemeView extends View {
  render(container: HTMLElement): void {
    const themes = MUI.getThemes().map((theme) => ({ name: theme, value: theme }));
    new MFormBuilder()
      .addRadioGroup('theme-id', text('choose_theme'), MUI.getTheme(), themes, (theme) => MUI.setTheme(theme))
      .appendTo(container);
  }
}
