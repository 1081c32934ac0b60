/** The rows of Siegenia's window drives, fans and door locks. */
import { pathPart } from '../../core/format';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import { MUI } from '../../ui/mui';
import { type ButtonLine, type Look, type MarkLine, MIpListItem } from '../kit/rows';
import { driveLook, lockLook, moveButtons } from './looks';

export class MAxxentListItemView extends MIpListItem {
  protected readonly look = driveLook(this._device.info);

  /**
   * The axxentDK is the one drive without a detail view, and driveLook likewise follows no locked
   * state for it. Its moves are all in this row.
   */
  protected override _hasDetailView(): boolean {
    return this._device.info.subtype !== 'axxentDK';
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    this.addButtons(container, moveButtons());
  }
}

const isAeropac = ({ subtype }: DeviceInfo): boolean => subtype === 'aeropac';

const fanLook = ({ subtype }: DeviceInfo): Look => ({
  states: ['power'],
  // A known power shows the off picture for any word but on, while one that isn't known yet gets
  // the stateless picture instead of passing for off.
  picture: (_info, power = '?') =>
    `icons/siegenia/${pathPart(subtype)}/${isKnown(power) ? (power === 'on' ? 'on' : 'off') : 'stateless'}.png`,
});

export class MAeroListItemView extends MIpListItem {
  protected readonly look = fanLook(this._device.info);
  /** The smallest fan has steps, the others a percentage. */
  private readonly hasSteps = isAeropac(this._device.info);

  protected override _hasDetailView(): boolean {
    return !this.hasSteps;
  }
  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'power');
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    // The same level command carries a step from 0 to 7 or a percentage from 0 to 100, so this
    // range and the text below must agree on which of the two it is.
    const range = [0, this.hasSteps ? 7 : 100] as const;
    this.addLevel(container, { state: 'state', range }, (level) => this.send('level', level));
  }
  /**
   * A fan with steps writes the word for level and the number, such as 3, and passes an empty unit
   * so that no unit is put behind a step.
   */
  protected override _refreshDimmingText(level: StateValue, unit?: string): void {
    if (this.hasSteps) super._refreshDimmingText(`${MUI.text('level')} ${level}`, '');
    else super._refreshDimmingText(level, unit);
  }
}

const OPEN_CLOSE: readonly ButtonLine[] = [
  ['genius_open', 'open'],
  ['genius_close', 'close'],
];
const mode: MarkLine = [
  ['mode'],
  (name) => `icons/siegenia/geniusB/${name === 'day' || name === 'night' ? name : 'stateless'}.png`,
];

export class MGeniusListItemView extends MIpListItem {
  protected readonly look = lockLook(this._device.info);
  /**
   * This initializer already calls _hasDetailView, so that method may use what the base
   * constructor has set, such as _device, but no field declared further down here. Locks other
   * than geniusB get no mode mark.
   */
  protected override readonly marks = this._hasDetailView() ? [mode] : [];

  protected override _hasDetailView(): boolean {
    return this._device.info.subtype === 'geniusB';
  }
  /** Tablets have room for the buttons beside the name. */
  protected override _renderRightItem(container: HTMLElement): void {
    if (MUI.device === 'tablet') this.addButtons(container, OPEN_CLOSE);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (MUI.device === 'phone') this.addButtons(container, OPEN_CLOSE);
  }
}
