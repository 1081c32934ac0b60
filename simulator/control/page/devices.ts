/** Rooms with the cards of their devices. */
import type { Control, DeviceCard, RoomCard } from '../model';
import { controlRow } from './controls';
import { el } from './dom';
import { type Live, liveList } from './list';
import { send } from './server';
import { pictureFor } from './theme';

/**
 * Only the id is taken from the first card. It is the key of the list, so it stays the same as
 * long as this element lives; everything else may change and belongs in show.
 */
function deviceCard(first: DeviceCard): Live<DeviceCard> {
  const picture = el('img', { alt: '' });
  const [name, about] = [el('h3'), el('p')];
  const [controls, more] = [el('div', { class: 'controls' }), el('div', { class: 'controls' })];
  const details = el('details', null, el('summary', null, 'More'), more);
  const row = (control: Control) =>
    controlRow(control, (state, value) => void send('device', { id: first.id, state, value }));
  /** A device that turns out to be of another kind has other controls under the same names. */
  const keyOf = ({ state, kind, options }: Control): string => JSON.stringify([state, kind, options]);
  // Both lists use the same keys and rows, but each keeps its own elements. A control that moves
  // from one to the other is built anew.
  const [showControls, showMore] = [liveList(controls, keyOf, row), liveList(more, keyOf, row)];
  const head = el('header', null, picture, el('div', null, name, about));
  const element = el('article', { class: 'card device' }, head, controls, details);
  return {
    element,
    show(device) {
      picture.src = pictureFor(device.picture);
      name.textContent = device.name;
      about.textContent = device.about;
      // An empty string stands for no mood, since a data attribute would turn undefined into the
      // word "undefined".
      element.dataset.mood = device.mood ?? '';
      // In lower case, because findIn compares with lower-case words.
      element.dataset.words = `${device.name} ${device.about}`.toLowerCase();
      // The switch that the device is about has room beside its name.
      const [main] = device.controls;
      element.classList.toggle('switched', main?.kind === 'switch' && !main.label);
      showControls(device.controls);
      showMore(device.more);
      details.hidden = !device.more.length;
    },
  };
}

function roomPart(): Live<RoomCard> {
  const picture = el('img', { alt: '' });
  const name = el('span');
  const cards = el('div', { class: 'cards' });
  const showDevices = liveList<DeviceCard>(cards, ({ id }) => id, deviceCard);
  const element = el('section', { class: 'room' }, el('h2', null, picture, name), cards);
  return {
    element,
    show(room) {
      picture.src = pictureFor(room.picture);
      name.textContent = room.name;
      element.dataset.words = room.name.toLowerCase();
      showDevices(room.devices);
    },
  };
}

/**
 * Rooms are told apart by name, so no two may share one.
 */
export const deviceList = (container: HTMLElement): ((rooms: readonly RoomCard[]) => void) =>
  liveList(container, ({ name }) => name, roomPart);

/** Whoever types a room sees all that is in it. False when nothing is called so. */
export function findIn(container: HTMLElement, words: string): boolean {
  const wanted = words.trim().toLowerCase();
  const rooms = [...container.querySelectorAll<HTMLElement>('.room')];
  for (const room of rooms) {
    // Every text contains the empty string, so an empty search matches each room and shows all
    // cards. "kit" shows the whole kitchen, "lamp" only the cards with that word.
    const isRoom = room.dataset.words!.includes(wanted);
    const cards = [...room.querySelectorAll<HTMLElement>('.device')];
    for (const card of cards) card.hidden = !isRoom && !card.dataset.words!.includes(wanted);
    // A room without cards is hidden too, as every is true for an empty list.
    room.hidden = cards.every(({ hidden }) => hidden);
  }
  // Before the first rooms have arrived nothing counts as missed.
  return !rooms.length || rooms.some(({ hidden }) => !hidden);
}
