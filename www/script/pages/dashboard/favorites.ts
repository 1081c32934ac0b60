/** The favourites, as both dashboards show them. */
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MDevicesListView } from '../lists/devices';

/**
 * Only prepares the list: whoever asked for it has to render it.
 */
export function favoritesList(): MDevicesListView {
  const list = new MDevicesListView()
    .filterByFavorite(true)
    .showScenes(true)
    .setEmptyInfo({
      title: text('favorites'),
      description: text('no_favorites_description'),
      icon: 'icons/help.png',
      actionText: text('help'),
      callback: showHelp,
    });
  // Held by the list's own scope, so that the listening ends with the list. Without it a favourite
  // removed elsewhere would stay on display until the list is opened again.
  list.scope.add(MEvents.on(MEvents.FAVORITE_ADDED, MEvents.FAVORITE_DELETED, () => list.recreate()));
  return list;
}

function showHelp(): void {
  // The empty alt marks the picture as decoration, which screen readers pass over.
  const picture = el('img', { class: 'favorites-help', src: MUI.icon('icons/help.png'), alt: '' });
  new MConfirmDlg({ body: el('div', null, picture, text('fav_help')), noCancel: true }).show();
}
