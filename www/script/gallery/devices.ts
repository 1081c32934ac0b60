/** Rows, detail screens and settings of devices, as every family starts from them. */
import { CommandHandler } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, StateMap } from '../core/records';
import '../devices';
import { MDetailView } from '../devices/details/detail';
import { MDeviceListItemViewFactory } from '../devices/rows/factory';
import { MListItem } from '../devices/rows/list-item';
import { MSimpleSettingsView } from '../devices/settings/simple';
import { MImageBtnView } from '../ui/buttons';
import { MSwitchView } from '../ui/widgets';
import type { Example } from './example';

/**
 * The second field is spread over the defaults in device(), and the third is handed over only
 * after the row is drawn. An empty object there leaves a row as it looks before its device has
 * reported a state.
 */
const rows: [name: string, info: Partial<DeviceInfo>, states: StateMap][] = [
  ['Kitchen window', { type: 'HM', data: 'ip_window' }, { state: 'open' }],
  ['Smoke detector', { type: 'HM', data: 'ip_smoke' }, { state: 'ok', error: 'low_bat' }],
  ['Balcony', { type: 'HM', data: 'ip_weather3' }, { temperature: 21.5, humidity: 48 }],
  ['Flow and return', { type: 'HM', data: 'ip_ste2' }, { temperature: 41, temperature2: 32.5, temperature_delta: 8.5 }],
  ['Cellar smoke', { type: 'HM', data: 'ip_smoke' }, { state: 'alarm', error: 'ok' }],
  ['Nothing told yet', { type: 'IT', data: 'switch' }, {}],
  ['Socket', { type: 'IT', data: 'switch' }, { switchState: 'on' }],
  ['Oil tank', { type: 'HM', data: 'capacity' }, { state: 62 }],
  ['A device with a rather long name that needs a second line', { type: 'XX', data: 'motor' }, {}],
];

/**
 * Fills two places of a row directly: a switch at the right and three picture buttons beneath.
 * None of them gets a callback, so the row shows layout only.
 */
class LampRow extends MListItem {
  protected override _getIcon = () => 'icons/light/on.png';
  protected override _getSubtitle = () => 'Two controls';
  protected override _renderRightItem(container: HTMLElement): void {
    new MSwitchView().setValue(true).render(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    for (const name of ['up', 'stop', 'down']) {
      new MImageBtnView().setImg(`buttons/btn_${name}.png`).setHeight(2.5).setFade(true).render(container);
    }
  }
}
class Buttons extends MDetailView {
  protected override renderControlButtons(): void {
    for (const name of ['up', 'stop', 'down']) this._createButton(null, `buttons/btn_${name}.png`, () => {});
  }
}

/**
 * Adds a device to room 1 and returns what addDevice hands back. With two devices present the next
 * address is G3. As info is spread last, a caller can replace even sys and address.
 */
function device(name: string, info: Partial<DeviceInfo> = {}): DeviceRecord {
  const index = SystemData.getDevices().length + 1;
  return SystemData.addDevice({ name, room: 1, info: { sys: 'uxa', address: `G${index}`, ...info } }) || missing();
}
/**
 * A throw statement can't stand after ||, so it sits in a function; the return type never keeps
 * the result of device() a plain DeviceRecord.
 */
const missing = (): never => {
  throw new Error('refused as a duplicate');
};

/**
 * Runs before the first device() of an example, because devices go to room 1. Room indexes count
 * from 1 here, so that is 'Living room'.
 */
function home(): void {
  const rooms = ['Living room', 'Kitchen'].map((name, index) => ({ index: index + 1, name, type: 'kitchen' }));
  SystemData.enterDemo({ rooms });
}

export const devices: Example[] = [
  [
    'device rows',
    (container) => {
      home();
      for (const [name, info, states] of rows) {
        const record = device(name, info);
        // The row is drawn before its states are set, so they reach it as an update. If the
        // factory returns no view, drawing is skipped but the states are still set.
        MDeviceListItemViewFactory.getView(record, true)?.render(container);
        CommandHandler.setStates(record, states);
      }
      new LampRow(device('Floor lamp')).render(container);
      new LampRow(device('A slow gateway')).render(container);
      // Marks the row just drawn by its place as last element, so this has to come before the next
      // row is added.
      container.lastElementChild?.classList.add('waiting');
      const busy = device('Busy');
      new LampRow(busy).render(container);
      // This call takes a list of records, while the one for the lost connection below takes the
      // index of a single device.
      CommandHandler.showSpinnerForSubscribers([busy]);
      const offline = device('Offline');
      new LampRow(offline).render(container);
      CommandHandler.showNoConnectionForSubscriber(offline.index);
    },
  ],
  [
    'device detail',
    (container) => {
      home();
      new Buttons(device('Awning', { data: 'awning' })).render(container);
    },
  ],
  [
    'device settings',
    (container) => {
      home();
      const contact = device('Garden door', { type: 'HM', data: 'ip_contact', _target: 'contact' });
      new MSimpleSettingsView(contact, true).render(container);
    },
  ],
];
