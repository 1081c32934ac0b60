/** The dialogs, the help panel, the loader, and the weather block. */

import { Scope } from '../core/scope';
import { MBackupInfoDlg, MConfirmDlg, MInputDlg, MProgressbarDlg, MSelectDlg, MViewDlg } from '../ui/dialogs';
import { el, fill } from '../ui/dom';
import { MFormBuilder } from '../ui/forms';
import { MInfy } from '../ui/infy';
import { text } from '../ui/markup';
import { MUI } from '../ui/mui';
import { MOverlay } from '../ui/overlay';
import { MUtils } from '../ui/utils';
import { MWeatherView, type WeatherReading } from '../ui/weather';
import { MButtonView } from '../ui/widgets';
import type { Example } from './example';

/** A button that opens the dialog, and a line that tells what the dialog has said. */
const opener =
  (open: (tell: (answer: unknown) => void) => unknown) =>
  (container: HTMLElement): void => {
    // Belongs to one drawing of the example, so answers of different dialogs don't mix.
    const said = el('output', { class: 'said' });
    // Answers are appended, not replaced, and strings keep their quotes: 'ok' followed by
    // 'remembered' reads "ok";"remembered"; in the output. An undefined answer is written as
    // undefined;.
    const tell = (answer: unknown): void => said.append(`${JSON.stringify(answer)};`);
    new MButtonView()
      .setText('open')
      .setCallback(() => open(tell))
      .render(container);
    container.append(said);
  };

/**
 * The value of a room equals its position in the list. The form below depends on this when it
 * looks a room up with rooms[room], so keep both in step if you reorder or filter.
 */
const rooms = ['Living room', 'Kitchen', 'Bedroom', 'Bathroom', 'Study', 'Hall', 'Cellar', 'Garden', 'Garage'].map(
  (name, value) => ({ text: name, value, icon: 'icons/devicetypes/light.png' }),
);

/**
 * Content for MViewDlg, with a render() and a getData() to go with it. The fields exist only after
 * render(), which therefore replaces getData() with a version that reads the builder it has just
 * made.
 */
const form = {
  render(container: HTMLElement) {
    const builder = new MFormBuilder().addInputText({ name: 'name', label: 'Name', value: 'Evening' });
    const detail = el('div');
    // Swaps the content of detail when another room is chosen. 'Garden' has the value 7, so
    // choose(7) puts in the field for the flower bed, while any other value passes false to fill()
    // instead of a form. The unknown value is covered by the optional access.
    const choose = (room: number): void => {
      const isOutside = rooms[room]?.text === 'Garden';
      fill(detail, isOutside && new MFormBuilder().addInputText({ name: 'bed', label: 'Flower bed' }).build());
    };
    // The select starts at 1, 'Kitchen', and the custom element follows it directly, so the extra
    // field appears right beneath the choice that brings it up.
    builder.addSelect({ name: 'room', label: 'Room', list: rooms, value: 1, callback: choose }).addCustom(detail);
    builder.addSwitch({ name: 'active', label: 'Active', value: true });
    container.append(builder.build());
    // Only name and room are returned. The flower bed lives in a builder of its own and the switch
    // isn't read, so neither is part of the answer. Drawing again replaces this function along
    // with its builder.
    this.getData = () => ({ name: builder.getValue('name'), room: builder.getValue('room') });
  },
  // Stands in until render() has run. The declared return type unknown is what allows the later
  // assignment of a function that returns an object.
  getData: (): unknown => null,
};

const reading: WeatherReading = {
  city: 'Frankfurt am Main',
  desc: 'scattered clouds',
  temp: '17.4 °C',
  icon: '03d',
  windSpeed: '14 km/h',
  windDirection: 45,
  humidity: '62 %',
  sunrise: '05:24 h',
  sunset: '21:31 h',
};

export const dialogs: Example[] = [
  [
    'dialog-confirm',
    opener((tell) =>
      new MConfirmDlg({
        title: 'Delete room',
        body: 'Do you really want to delete the room <img src=x onerror=alert(1)> with all its devices?',
        okText: text('delete'),
        deletes: true,
        // Deleting takes a moment in real use, so a spinning overlay is shown and taken away after
        // 1.5 seconds. Without the timer it would stay over the gallery.
        callback: () => {
          tell('deleted');
          MOverlay.set({ spin: true });
          setTimeout(() => MOverlay.remove(), 1500);
        },
        cancelCallback: () => tell('kept'),
      }).show(),
    ),
  ],
  [
    'dialog-long',
    opener((tell) =>
      new MConfirmDlg({
        title: 'Please note',
        body: Array(60).fill('Shutters move without further warning.').join(' '),
        align: 'left',
        rememberButton: true,
        callback: () => tell('ok'),
        remberCallback: () => tell('remembered'),
      }).show(),
    ),
  ],
  [
    'dialog-view',
    opener((tell) =>
      new MViewDlg(form)
        .setTitle('New scene')
        .showCancel(true)
        .setCallback(tell)
        .setCancelCallback(() => tell('cancel'))
        .show(),
    ),
  ],
  [
    'dialog-input',
    opener((tell) => {
      // The callback refers to the dialog it belongs to, so the dialog is kept in a constant and
      // shown in a separate step. An empty name is told but leaves the dialog open; a name that
      // isn't empty closes it.
      const dialog = new MInputDlg('Kitchen').setLabel('Name of the room').setCallback((name) => {
        tell(name);
        if (name) dialog.hide();
      });
      dialog.show();
    }),
  ],
  [
    'dialog-password',
    opener((tell) => new MInputDlg().isPassword().setSubLabel('of the gateway').setCallback(tell).show()),
  ],
  [
    'dialog-area',
    opener((tell) => new MInputDlg('One\nTwo').isTextArea().setLabel('Message').setCallback(tell).show()),
  ],
  [
    'dialog-select',
    opener((tell) =>
      new MSelectDlg(rooms, 0)
        .setTitle('Room')
        .setSearch(true)
        .setActiveItem(true)
        .showCancel(true)
        .setCallback(tell)
        .setOverlayCallback(() => tell('beside'))
        .show(),
    ),
  ],
  [
    'dialog-select-long',
    opener((tell) => {
      // Value and position agree, and both start at 0: the preselected 200 is 'Channel 201', far
      // enough down that the list has to be scrolled to reach it.
      const pages = Array.from({ length: 300 }, (_, index) => ({ text: `Channel ${index + 1}`, value: index }));
      new MSelectDlg(pages, 200).setTitle('Channel').setActiveItem(true).setCallback(tell).show();
    }),
  ],
  [
    'dialog-progress',
    opener((tell) =>
      new MProgressbarDlg({
        title: 'Update firmware',
        log: true,
        retry: true,
        help: 'Leave the gateway switched on.',
        // Plays an update that breaks off: three log lines and 64 percent at once, then after a
        // second the error state together with the buttons for retry and done.
        callback: (dialog) => {
          for (const line of ['Update is starting', 'Download finished', 'Writing']) dialog.addLog(line);
          dialog.setProgress(64);
          setTimeout(() => {
            dialog.colorStateBar('crc_error');
            dialog.showRetryBtn();
            dialog.showDoneBtn();
          }, 1000);
        },
        callbackDone: () => tell('done'),
      }).show(),
    ),
  ],
  ['dialog-reminder', opener(() => new MBackupInfoDlg().show(text('reminder_system_backup')))],
  [
    'loader',
    opener(() => {
      MUtils.setLoader('Searching for gateways');
      // The loader has no button here that ends it, so the timer takes it away after 1.5 seconds.
      setTimeout(() => MUtils.removeLoader(), 1500);
    }),
  ],
  ['help', () => MInfy.setKey('devices/eltako/en/fkc').show()],
  [
    'weather',
    (container) => {
      // Gives the view a reading at once and a newer one after 300 ms, so the change from 17.4 °C
      // to 18.0 °C can be watched. The update is a copy, which leaves the shared reading as it was
      // for the next drawing.
      const source = {
        getWeather: () => reading,
        update: (done: (reading: WeatherReading) => void) =>
          setTimeout(() => done({ ...reading, temp: '18.0 °C' }), 300),
      };
      // A tablet gets a fixed width, the height of the page header and a city aligned to the
      // right; on other devices both style objects stay empty and the view keeps its own look.
      const rootCss = MUI.device === 'tablet' ? { width: '590px', height: `${MUI.pageHeaderHeight}rem` } : {};
      const locationCss: Partial<CSSStyleDeclaration> = MUI.device === 'tablet' ? { textAlign: 'right' } : {};
      new MWeatherView({ container, source, scope: new Scope(), rootCss, locationCss });
    },
  ],
];
