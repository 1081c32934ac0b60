/** What a list shows that could not be loaded: the way to ask once more. */
import { text } from '../ui/markup';
import { MEmptyListView } from '../ui/widgets';

export const drawRetry = (place: HTMLElement, again: () => void): void =>
  new MEmptyListView().setActionIcon('icons/refresh.png').setActionText(text('retry')).setCallback(again).render(place);
