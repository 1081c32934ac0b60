/**
 * The row of a device in a list: picture, name, warnings, a control on the right and a line of controls below. Families
 * fill it in through the hooks; the row's frame, its states, its edits and its detail screen are the same everywhere.
 */
import { CommandHandler } from '../../../modules/commandhandler';
import { SystemData } from '../../../modules/systemdata';
import { type DeviceRecord, isBehindCloud, isKnown, type StateValue } from '../../core/records';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { append, type Child, el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { stateWord } from '../../ui/spoken';
import { tap } from '../../ui/touch';
import { MDeviceDetailViewFactory } from '../details/factory';
import { openDeviceDetail } from '../details/open';
import { planReads, type ReadPlan } from '../reads';
import { isAlarm, Reports } from '../reports';
import { MStateControl } from '../state-control';
import { waitingMark } from '../waiting';

const UNDEFINED_ICON = 'icons/undefined.png';
/** The longest that a row waits for a state that was asked for. */
const LONGEST_WAIT = 30_000;

/** `container` is what the list gave the row to draw itself into. */
const frame = (container: HTMLElement) => ({
  container,
  item: el('div', { class: 'device-row', role: 'group' }),
  warnings: el('div', { class: 'device-row-warnings' }),
  texts: el('div', { class: 'device-row-texts' }),
  title: el('div', { class: 'device-row-title' }),
  right: el('div', { class: 'device-row-right' }),
  detailBtn: el('div', { class: 'icon-btn', hidden: true }),
});
type RowElements = ReturnType<typeof frame> & { icon?: HTMLImageElement; iconText?: HTMLElement };

/** Families form a picture's path from states; a state without a picture of its own must not leave a hole. */
function showUndefined({ target }: Event): void {
  const icon = target as HTMLImageElement;
  const undefinedIcon = MUI.icon(UNDEFINED_ICON);
  if (icon.getAttribute('src') !== undefinedIcon) icon.src = undefinedIcon;
}

export class MListItem extends View {
  /** Set by `render`; a hidden device has none. */
  protected _ui!: RowElements;
  protected _device: DeviceRecord;
  protected _states: MStateControl;
  protected readonly _addLocationToTitle: boolean;

  /** The device is behind an outside cloud, which the app asks itself. */
  protected readonly _isCloudDevice: boolean;
  /** Told when a command has failed; "%s" stands for the device's name. With null, only the controls go back. */
  protected readonly failure: TextKey | null = 'error_device_not_reachable';

  private message: HTMLElement | null = null;
  private endWait: (() => void) | null = null;
  /** Slow gateways take seconds to answer a command. */
  protected readonly showWaiting = waitingMark(this.scope, () => this._ui?.item);
  private reports = new Reports();
  private iconPath?: string;
  private opensDetail = false;
  private dimming?: HTMLElement;

  constructor(device: DeviceRecord, addLocation = false) {
    super();
    this._device = device;
    this._addLocationToTitle = addLocation;
    this._isCloudDevice = isBehindCloud(device.info);
    this._states = new MStateControl(device, () => this._commandFailed(), this.showWaiting);
  }
  /** In place of `_states` for devices whose failures tell nothing: what they do can be seen at the window. */
  protected silentStates(): MStateControl {
    return new MStateControl(this._device, undefined, this.showWaiting);
  }

  // What families fill in

  /** Path of the picture that shows the state, such as "icons/light/on.png". */
  protected _getIcon(): string {
    return UNDEFINED_ICON;
  }
  protected _getIconText(): string {
    return '';
  }
  protected _hasIcon(): boolean {
    return true;
  }
  protected _getSubtitle(): Child {
    return '';
  }
  protected _renderWarnings(): void {}
  protected _renderRightItem(_container: HTMLElement): void {}
  protected _renderBottomRow(_container: HTMLElement): void {}
  protected _onRendered(): void {}
  protected _onEdit(): void {}
  protected _hasDetailView(): boolean {
    return false;
  }
  /** The device's state names by their role in the row; a refresh redraws each of them. */
  protected _getChannels(): Record<string, string> {
    return {};
  }
  /** Redraws what shows this state. Without a value it is read through `_states`. */
  protected _onUpdate(_name: string, _value?: StateValue): void {}
  /** While none of its states is known, a row is drawn in a quiet ink. */
  protected _isKnown(): boolean {
    const states = Object.values(this._getChannels());
    return !states.length || this._isAnyKnown(states);
  }
  /** How long the device takes to tell what a command has changed, where that isn't as usual: see `reads.ts`. */
  protected readsAfter(_command: string): ReadPlan | undefined {
    return undefined;
  }
  protected _isAnyKnown(states: readonly string[]): boolean {
    return states.some((name) => isKnown(this._states.get(name)));
  }

  // The row

  render(container: HTMLElement): void {
    if (this._device.info._hidden) return;
    this._ui = frame(container);
    const { item } = this._ui;
    const top = el('div', { class: 'device-row-top' });
    const bottom = el('div', { class: 'device-row-bottom' });
    this._renderTopRow(top);
    this._renderBottomRow(bottom);
    item.append(top, ...(bottom.hasChildNodes() ? [bottom] : []));
    container.append(item);
    this.scope.add(MEvents.on(MEvents.DEVICE_EDITED, (_event, index) => this.onEdited(index)));
    this.scope.add(
      CommandHandler.subscribeForDevice(
        this._device,
        (name, value) => this._update(name, value),
        () => this.onTold(),
        () => this._noConnection(),
        () => this._showSpinner(),
      ),
    );
    this.scope.add(planReads(this._device, (command) => this.readsAfter(command)));
    this._onRendered();
    this.nameControls();
    this.drawKnown();
  }
  /** Buttons are read out with the row that they are in, all others under its name. */
  private nameControls(): void {
    const { item } = this._ui;
    for (const element of [item, ...item.querySelectorAll('[role=slider], [role=switch]')]) {
      element.ariaLabel = this._device.name;
    }
  }

  protected _renderTopRow(row: HTMLElement): void {
    const { title, warnings, texts, right, detailBtn } = this._ui;
    const subtitle = this._getSubtitle();
    fill(title, this._getTitle());
    append(texts, title, subtitle && el('div', { class: 'device-row-subtitle' }, subtitle));
    this._renderWarnings();
    this._renderRightItem(right);
    if (this._hasDetailView()) this._showDetailView();
    if (this._hasIcon()) row.append(this.iconBlock());
    row.append(warnings, texts, right, detailBtn);
  }

  private iconBlock(): HTMLElement {
    const icon = el('img', { class: 'device-row-icon', alt: '', decoding: 'async' });
    icon.addEventListener('error', showUndefined);
    this._ui.icon = icon;
    this._ui.iconText = el('div', { class: 'device-row-icon-text' }, this._getIconText());
    this._refreshIcon();
    return el('div', { class: 'device-row-picture' }, icon, this._ui.iconText);
  }

  protected _refreshIcon(): void {
    const { icon } = this._ui ?? {};
    if (!icon) return;
    const path = this._getIcon() || UNDEFINED_ICON;
    // Also that of a picture that failed, so that the same state doesn't ask for it again.
    if (this.iconPath === path) return;
    this.iconPath = path;
    icon.src = MUI.icon(path);
    icon.alt = stateWord(path);
  }
  protected _refreshIconText(): void {
    if (this._ui?.iconText) fill(this._ui.iconText, this._getIconText());
  }

  protected _getTitle(): Child {
    const { name, room } = this._device;
    const [location] = this._addLocationToTitle ? SystemData.getRooms(({ index }) => index === room) : [];
    if (!location) return name;
    const title = new DocumentFragment();
    title.append(el('span', { class: 'device-row-room' }, `${location.name} `), name);
    return title;
  }

  /** A hidden picture among the warnings, for the caller to show. */
  protected _createWarning(path: string): HTMLImageElement {
    const icon = el('img', { src: MUI.icon(path), alt: '', hidden: true });
    this._ui.warnings.append(icon);
    return icon;
  }

  // States

  /** Redraws the row from the states as they are known. */
  refresh(): void {
    for (const name of new Set(Object.values(this._getChannels()))) this._onUpdate(name);
    this.drawKnown();
  }
  protected _update(name: string, value?: StateValue): void {
    this._hideSpinner();
    this._onUpdate(name, value);
    this.drawKnown();
  }
  /** Whoever was asked has told what there is to tell. */
  protected onTold(): void {
    this._hideMessage();
    this.refresh();
  }
  private drawKnown(): void {
    this._ui?.item.classList.toggle('unknown', !this._isKnown());
    this._ui?.item.classList.toggle('danger', this.reports.of(this._device).some(isAlarm));
  }
  private onEdited(index?: number): void {
    if (index !== this._device.index) return;
    this._device = SystemData.getDevice(index) ?? this._device;
    this.reports = new Reports();
    this._refreshIcon();
    fill(this._ui.title, this._getTitle());
    this._onEdit();
    this.nameControls();
  }

  // Messages of the row

  /** Until the message goes, the row takes no taps. Its name stays readable. */
  protected _showMessage(content: Child, spin = false): void {
    this._hideMessage();
    if (!this._ui) return;
    const { item, texts, icon } = this._ui;
    const spinner = spin && el('img', { class: 'spin', src: MUI.icon('icons/refresh.png'), alt: '' });
    this.message = el('div', { class: 'device-row-message', role: 'status' }, spinner, content);
    // A spinner without words turns in the picture's place.
    (content ? texts : (icon?.parentElement ?? texts)).append(this.message);
    item.classList.add('covered');
    // A device that never answers must not stay locked behind its spinner.
    if (spin) this.endWait = this.scope.after(LONGEST_WAIT, () => this._hideMessage());
  }
  protected _hideMessage(): void {
    this.endWait?.();
    this.endWait = null;
    if (!this.message) return;
    this.message.remove();
    this.message = null;
    this._ui.item.classList.remove('covered');
  }
  protected _showSpinner(): void {
    this._showMessage(null, true);
  }
  protected _hideSpinner(): void {
    this._hideMessage();
  }
  protected _noConnection(): void {
    this._showMessage(text('device_offline'));
  }
  /** The notice comes also when the user has left the list. The controls go back to the known states. */
  protected _commandFailed(): void {
    if (this.failure) MNoty.about(this._device.index).warning(text(this.failure, { '%s': this._device.name }));
    if (this.scope.ended) return;
    this.refresh();
    this._refreshIcon();
  }

  // Detail screen

  protected _showDetailView(): void {
    this._hasDetailView = () => true;
    const { detailBtn, texts } = this._ui;
    detailBtn.hidden = !this._canOpenDetail();
    if (detailBtn.hidden || this.opensDetail) return;
    this.opensDetail = true;
    detailBtn.ariaLabel = MUI.text('details');
    detailBtn.append(el('img', { src: MUI.icon('icons/more_2.png'), alt: '' }));
    for (const element of [detailBtn, texts]) tap(element, () => this._openDeviceDetail());
  }
  /** Of one class of rows, some kinds may have no screen. */
  protected _canOpenDetail(): boolean {
    return MDeviceDetailViewFactory.hasView(this._device);
  }
  protected _hideDetailView(): void {
    this._hasDetailView = () => false;
    this._ui.detailBtn.hidden = true;
  }
  protected _openDeviceDetail(): void {
    if (this._hasDetailView()) void openDeviceDetail(this._device, this._getIcon(), this.scope);
  }

  // Dimmers

  protected _renderDimmingState(container: HTMLElement): void {
    this.dimming = el('span', { class: 'device-row-value' });
    container.append(this.dimming);
    this._refreshDimmingText(this._states.get(this._getChannels().state));
  }
  protected _refreshDimmingText(value: StateValue, unit = '%'): void {
    if (this.dimming) fill(this.dimming, `${value === 'off' ? 0 : value} ${unit}`);
  }

  // Devices behind outside clouds

  protected _hasCloudCommand(name: string): boolean {
    return !this._isCloudDevice || Object.hasOwn(Object(this._device.info.commands), name);
  }
  protected _hasCloudState(name: string): boolean {
    return !this._isCloudDevice || Object.hasOwn(Object(this._device.info.states), name);
  }
}
