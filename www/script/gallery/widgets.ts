/** The basic widgets, forms and buttons, as screens use them. */
import { Scope } from '../core/scope';
import { MImageBtnView, MTextBtnView } from '../ui/buttons';
import { el } from '../ui/dom';
import { MFormBuilder } from '../ui/forms';
import { MHeaderView } from '../ui/header';
import { MNoty } from '../ui/noty';
import { MSortableListView } from '../ui/sortable';
import {
  MButtonView,
  MCancelableListView,
  MEmptyListView,
  MGridView,
  MLinkView,
  MListView,
  MMenuListView,
  MProgressBar,
  MStateListView,
  MStepsView,
  MSwitchView,
  MTabView,
  MTileView,
} from '../ui/widgets';
import type { Example } from './example';

/** What the callbacks of the examples told last, for a look and for the tests. */
const told: string[] = [];
/**
 * Callback for most of the examples. It takes any number of values and makes one line of them.
 */
const tell = (...values: unknown[]): void => {
  // Strings stay bare and other values become JSON: tell('room', 3) gives 'room 3', and tell({ a:
  // 1 }) gives '{"a":1}'. An undefined value leaves an empty place, because join() writes nothing
  // for it.
  told.push(values.map((value) => (typeof value === 'string' ? value : JSON.stringify(value))).join(' '));
  // Writes the whole history into the attribute data-told of the root element, one line per call,
  // so the order of the calls can be read there too.
  document.documentElement.dataset.told = told.join('\n');
};

const ROOMS = ['Living room', 'Kitchen', 'Bedroom', 'Bathroom', 'Garden'];
/**
 * Value and position are the same number, from 0 for 'Living room' to 4 for 'Garden'. The list is
 * shared by many examples, so changing an entry would show up in the others.
 */
const rooms = ROOMS.map((text, value) => ({ text, value, icon: 'icons/devicetypes/light.png' }));

/**
 * The caption doubles as the message, so two buttons with the same text can't be told apart in the
 * history.
 */
const button = (text: string, type: string): MButtonView =>
  new MButtonView()
    .setText(text)
    .setType(type)
    .setCallback(() => tell(text));

/**
 * The gallery looks examples up by name and takes the first match, starting with this file, so a
 * name used here hides the same one elsewhere. A name equal to that of a gallery file would draw
 * the whole file instead.
 */
export const widgets: Example[] = [
  ['text', (container) => container.append(el('p', null, 'Every screen is made of these.'))],
  [
    'header',
    (container) => {
      const subMenu = [
        { id: 'edit', icon: 'icons/edit_2.png', text: 'Edit room' },
        { id: 'sort', icon: 'icons/arrow_down.png', text: 'Sort devices' },
      ];
      // The parameter id is optional, so the callback also fits a call without an entry of the
      // menu; what is told is then an empty line.
      const config = {
        title: 'Living room',
        icon: 'icons/devicetypes/light.png',
        iconRight: { icon: 'icons/add.png', callback: (id?: string) => tell(id), subMenu },
      };
      new MHeaderView(config).render(container);
    },
  ],
  [
    'tabs',
    (container) => {
      const tabs = ['Devices', 'Rooms', 'Scenes'].map((text) => ({ text }));
      new MTabView().setTabs(tabs).setCallback(tell).setActive(1).render(container);
    },
  ],
  ['list', (container) => new MListView().setLabel('Rooms').setList(rooms).setCallback(tell).render(container)],
  [
    'choice',
    (container) =>
      new MListView().setList(rooms.slice(0, 3)).setMultipleSelection(true).setCheckedItems([1]).render(container),
  ],
  [
    'search',
    (container) => {
      // A thousand entries in a box of 320px show how the list copes with length and search. The
      // value is one less than the number in the text: 'Device 1' has the value 0.
      const list = Array.from({ length: 1000 }, (_, index) => ({ text: `Device ${index + 1}`, value: index }));
      new MListView().setHeight('320px').setSearch(true).setList(list).setCallback(tell).render(container);
    },
  ],
  [
    'states',
    (container) => {
      // One entry has a picture and the other has none, so both forms of a row appear side by
      // side.
      const types = [
        { text: 'Temperature', type: 'temp', icon: 'icons/devicetypes/temp.png' },
        { text: 'Humidity', type: 'humidity' },
      ];
      // States are given after drawing and name their row by type. Only temp gets a value, so the
      // humidity row shows how a row looks without one.
      new MStateListView()
        .setList(types)
        .render(container)
        .updateStates([{ type: 'temp', value: '21.5 °C' }]);
    },
  ],
  [
    'tiles',
    (container) => {
      // Copies the rooms before adding the second line, so the shared list stays without it.
      const tiles = rooms.slice(0, 3).map((room) => ({ ...room, subtext: '2 lights on' }));
      // The active tile is named by its text, the spinner by a number. Both are set once the tiles
      // are drawn.
      new MTileView(true).setTiles(tiles).setCallback(tell).render(container).setActiveTile('Kitchen').setSpinner(2);
    },
  ],
  ['menu', (container) => new MMenuListView().setList(rooms).setSubCallback(tell).setActive(1).render(container)],
  [
    'buttons',
    (container) => {
      const views = [button('Save', 'blue'), button('Delete', 'red'), button('Cancel', '')];
      // These two show states instead of colours: one with an indicator that is switched on, one
      // that is disabled.
      views.push(button('Armed', '').hasActiveIndicator().setActive(true), button('Not now', '').enable(false));
      const place = el('div', { class: 'inline-group' });
      container.append(place);
      // Drawn only now, in the order of the array, so all five end up side by side in the same
      // group.
      for (const view of views) view.render(place);
    },
  ],
  [
    'commands',
    (container) => {
      const row = (name: string): HTMLElement => el('div', { class: 'row-box' }, el('span', { class: 'texts' }, name));
      // Two separate rows, so picture buttons and a text button can be compared in the same
      // surroundings.
      const [shutter, heating] = [row('Shutter'), row('Heating')];
      container.append(shutter, heating);
      // The name picks the picture and is also what the callback tells, so a tap on the first
      // button leaves 'btn_down' in the history.
      for (const name of ['btn_down', 'btn_stop', 'btn_up']) {
        new MImageBtnView()
          .setImg(`buttons/${name}.png`)
          .setFade(true)
          .setCallback(() => tell(name))
          .render(shutter);
      }
      new MTextBtnView()
        .setText('Auto')
        .setFade(true)
        .setCallback(() => tell('auto'))
        .render(heating);
    },
  ],
  [
    'switches',
    (container) => {
      new MSwitchView().setLabel('Switch').setValue(true).setCallback(tell).render(container);
      // Same class and same calls as the switch above; only the type makes it a checkbox.
      new MSwitchView().setType('checkbox').setLabel('Checkbox').setValue(true).setCallback(tell).render(container);
      new MLinkView()
        .setText('A line that can be tapped')
        .setCallback(() => tell('link'))
        .render(container);
    },
  ],
  ['sortable', (container) => new MSortableListView().setList(rooms.slice(0, 3)).setCallback(tell).render(container)],
  [
    'cancelable',
    (container) =>
      new MCancelableListView().setList([{ text: 'Phone', subtitle: 'Push device', value: 1 }]).render(container),
  ],
  [
    'grid',
    (container) => {
      // Five cells with three to a row leave the second row incomplete, which shows how the grid
      // treats the gap.
      const cells = ROOMS.map((text) => new MLinkView().setText(text));
      new MGridView().setViews(cells).setCellsPerRow(3).render(container);
    },
  ],
  [
    'steps',
    (container) => {
      const steps = new MStepsView(new Scope()).setCallback(tell);
      // Makes a page whose Next button makes the following one. The recursion happens on a tap and
      // not while drawing, so it doesn't run on by itself: step(1) builds one page, and a tap
      // there calls step(2), adds the result and moves on to it.
      const step = (index: number): HTMLElement => {
        const page = el('div', { class: 'form' }, el('h2', null, `Step ${index}`));
        new MButtonView()
          .setText('Next')
          .setType('blue')
          .setCallback(() => steps.add(step(index + 1)).next())
          .render(page);
        new MButtonView()
          .setText('Back')
          .setCallback(() => steps.prev())
          .render(page);
        return page;
      };
      // The view is drawn first and then gets its first page; later pages are added by the
      // buttons.
      steps.render(container).add(step(1));
    },
  ],
  [
    'empty',
    (container) =>
      new MEmptyListView()
        .setTitle('No scenes yet')
        .setDescription('A scene switches several devices at once.')
        .setCallback(() => tell('add'))
        .render(container),
  ],
  [
    'progress',
    (container) => {
      // Gives the container a height of its own, so that the bar has room even where it adds none
      // to the flow.
      container.style.minHeight = '160px';
      new MProgressBar({ text: 'Saving' }).render(container).setProgress(42.7);
    },
  ],
  ['notice', () => MNoty.success('The settings have been saved.', false)],
  ['notice-info', () => MNoty.info('Function not available in demo mode')],
  ['notice-warning', () => MNoty.warnings(['Please enter your mail address', 'Please enter your password'])],
  ['notice-error', () => MNoty.error('The device "Ceiling light" could not be reached.')],
];

/**
 * A second exported list. The gallery joins all exported arrays of a module, so these are found
 * like the ones above, and an exported array that holds something else would be taken for examples
 * too.
 */
export const forms: Example[] = [
  [
    'form',
    (container) => {
      // Makes new objects with the three fields, so the form doesn't work on the entries that the
      // other examples share.
      const list = rooms.map(({ text, value, icon }) => ({ text, value, icon }));
      // Kept in a constant because the callback of the save button reads from it later.
      const form = new MFormBuilder();
      // One field of nearly every kind, in the order in which they appear. The select gets its
      // value as the string '1' and the dropdown as the number 0, although both lists hold
      // numbers. The two buttons stand between beginInline() and endInline(), which have to stay a
      // pair. Saving tells only the running time, which starts at 42, and appendTo() comes last,
      // once all fields are added.
      form
        .addInputText({ name: 'name', label: 'Name', value: 'Ceiling light', required: true, legend: 'As it is shown' })
        .addInputText({ name: 'delay', label: 'Delay', type: 'number', value: 12, unit: 's' })
        .addPasswordInput({ name: 'password', label: 'Password', value: 'Sommer2024', showStrength: true })
        .addSelect({ name: 'room', label: 'Room', list, value: '1', callback: (value) => tell('room', value) })
        .addDropdown('type', 'Type', list.slice(0, 3), 0, (value) => tell('type', value))
        .addInputRange({ name: 'hysteresis', label: 'Hysteresis', from: 0, to: 10, value: 2, unit: '%' })
        .addInputRange({ name: 'runtime', label: 'Running time', from: 0, to: 300, value: 42 })
        .addSwitch({ name: 'favorite', label: 'Favourite', value: true, callback: (value) => tell('favorite', value) })
        .addSwitch({ name: 'hidden', label: 'Hidden', removeBorderTop: true })
        .addLink({ name: 'link', label: 'Linked device', value: 'None', callback: () => tell('link') })
        .addRadioGroup('mode', 'Mode', 'auto', [
          { value: 'auto', name: 'Automatic' },
          { value: 'manual', name: 'By hand' },
        ])
        .addTextArea('note', 'Note', 'Above the table')
        .addInfo('EnOcean 0180A2F4', 'Address')
        .addImgAction('icons/add.png', 'Teach in another button', () => tell('image'))
        .addCaption('The device answers within a few seconds.')
        .beginInline()
        .addButton('delete', 'Delete', 'red', () => tell('delete'))
        .addButton('save', 'Save', 'blue', () => tell('save', form.getValue('runtime')))
        .endInline()
        .appendTo(container);
    },
  ],
];
