/** The rows of HAUTAU drives, fans and multisensors. */
import { pathPart } from '../../core/format';
import { own } from '../../core/own';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { imageButton } from '../buttons';
import {
  type ButtonLine,
  type Look,
  type MarkLine,
  MIpListItem,
  plainLook,
  type ReadPlan,
  stepButton,
  type TileLine,
  untilReads,
} from '../kit/rows';
import { saysYes } from '../state-control';
import { isVentra302, tellsBlocked } from './kinds';

const OPEN_STOP_CLOSE: readonly ButtonLine[] = [
  ['btn_open', 'open'],
  ['btn_stop', 'stop'],
  ['btn_close', 'close'],
];
const RAZ_K = '0';
/** The names of a blind's pictures. */
const AS_BLIND: Record<string, string> = { closed: 'on', open: 'off' };

const isSlidingDoor = ({ subtype = '' }: DeviceInfo): boolean => ['hscd', 'hscdi'].includes(subtype);
/** The drive that Internorm builds in tells its position, and locks. */
const isInternorm = ({ subtype }: DeviceInfo): boolean => subtype === 'hscdi';

function placeOf(info: DeviceInfo, state: StateValue, position?: StateValue): string {
  if (!isKnown(state)) return 'stateless';
  if (!isInternorm(info)) return state === 'partly_open' ? 'open' : String(state);
  if (!isKnown(position)) return 'stateless';
  return { 0: 'closed', 100: 'open' }[Number(position)] ?? 'partly_open';
}

const driveLook = (info: DeviceInfo): Look =>
  String(info.model) === RAZ_K
    ? plainLook('devicetypes', 'hautau_razk')
    : {
        states: isInternorm(info) ? ['state', 'position'] : ['state'],
        picture(device, state = '?', position) {
          const place = placeOf(device, state, position);
          const target = device._target;
          const folder = isSlidingDoor(device) ? 'sliding_door' : target;
          return `icons/${pathPart(folder)}/${pathPart((target === 'blind' && own(AS_BLIND, place)) || place)}.png`;
        },
      };

export class MHautauDriveListItemView extends MIpListItem {
  protected readonly look = driveLook(this._device.info);
  private readonly hasLock = isInternorm(this._device.info);
  protected override readonly marks: readonly MarkLine[] = [
    ...(this.hasLock ? [[['locked'], (locked) => lockPictures(locked)[1]] satisfies MarkLine] : []),
    [tellsBlocked(this._device.info) ? ['error', 'blocked'] : ['error'], (...wrong) => this.troublePicture(wrong)],
  ];

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addButtons(container, OPEN_STOP_CLOSE);
    if (!this.hasLock) return;
    const button = imageButton('buttons/btn_undefined.png')
      .setCallback(() => this.send(saysYes(this._states.get('locked')) ? 'unlock' : 'lock'))
      .render(container);
    this.follow('locked', (locked) => void button.updateImg(lockPictures(locked)[0]));
  }

  /** Errors have a screen of their own, which is there as long as they are. */
  private troublePicture(states: readonly StateValue[]): string | null {
    const isWrong = states.some(saysYes);
    if (isWrong) this._showDetailView();
    else this._hideDetailView();
    return isWrong ? 'icons/warning.png' : null;
  }

  /** Drives take up to a minute, and tell nothing by themselves on their way. */
  protected override readsAfter(command: string): ReadPlan {
    const isOpening = command === 'open';
    if (!isOpening && command !== 'close') return { waits: [500] };
    if (isInternorm(this._device.info)) return untilReads('position', [isOpening ? 100 : 0]);
    return untilReads('state', [isOpening ? 'open' : 'closed']);
  }
}

/** The face of the button, and the sign among the warnings. */
function lockPictures(locked: StateValue = '?'): [button: string, sign: string] {
  if (!isKnown(locked)) return ['buttons/btn_undefined.png', 'icons/undefined.png'];
  return saysYes(locked)
    ? ['buttons/btn_unlock.png', 'icons/sensors/locked.png']
    : ['buttons/btn_lock.png', 'icons/sensors/unlocked.png'];
}

const tile = (state: string, picture: string, unit: string): TileLine => [
  [state],
  picture,
  (value = '?') => `${value} ${unit}`,
];
const TEMPERATURE = 'icons/temp/ok.png';
const HUMIDITY = 'icons/hum/humidity_small.png';

export class MHautauThermoListItemView extends MIpListItem {
  protected readonly look = plainLook('temp');
  protected override readonly tiles = [
    tile('state', TEMPERATURE, '°C'),
    tile('humidity', HUMIDITY, '%'),
    tile('co2', 'icons/co2/middle.png', 'ppm'),
  ];
}

const LEVEL_NAMES: Record<string, TextKey> = { 0: 'standby', 5: 'auto' };

export class MHautauFanListItemView extends MIpListItem {
  private readonly isLarge = isVentra302(this._device.info);
  protected readonly look = plainLook('devicetypes', 'fan');
  protected override readonly marks: readonly MarkLine[] = [
    [['change', 'error'], (...troubles) => (troubles.some(saysYes) ? 'icons/warning.png' : null)],
  ];
  protected override readonly tiles = this.isLarge
    ? [tile('temperature', TEMPERATURE, '°C'), tile('humidity', HUMIDITY, '%')]
    : [];

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    const level = el('strong');
    container.append(el('span', { class: 'device-row-value' }, text('level'), ' ', level));
    this.follow('state', (value) => {
      const name = own(LEVEL_NAMES, value);
      fill(level, name ? text(name) : String(value));
    });
    this.addButtons(container, [
      stepButton('icons/player/minus.png', 'down'),
      stepButton('icons/player/plus.png', 'up'),
    ]);
    super._renderBottomRow(container);
  }
  /** The smaller fan has no level above the third. */
  protected override send(value: string): void {
    if (value === 'up' && !this.isLarge && Number(this._states.get('state')) === 3) return;
    super.send(value);
  }
}
