/** A row that shows states: a picture, warnings and values. The rows with controls are built on it. */
import { isKnown, type StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { el, fill } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { Followed } from '../../follow';
import { MListItem } from '../../rows/list-item';
import { isTrue, numberIn } from '../../state-control';
import { type Look, lookPicture } from '../looks';

/** Shown while the state is true or reads the word. */
export type WarningLine = readonly [state: string, picture: string, word: string];

/** A measured value in the row's second line. Some have no gap before their unit. */
export type ValueLine = readonly [state: string, unit: string, format?: (value: StateValue) => StateValue, gap?: ''];

/** A picture among the warnings on which several states decide. With `undefined` it stays as it is. */
export type MarkLine = readonly [
  states: readonly string[],
  picture: (...values: StateValue[]) => string | null | undefined,
];

/**
 * A value under the picture of what is measured. With null for a text the tile isn't seen, with `undefined` it stays as it
 * is. The news of another state may hide it, until its own comes in again.
 */
export type TileLine = readonly [
  states: readonly string[],
  picture: string | ((...values: StateValue[]) => string),
  write: (...values: StateValue[]) => string | null | undefined,
  hidden?: readonly [state: string, by: (value: StateValue) => boolean],
];

export abstract class StateRow extends MListItem {
  protected abstract readonly look: Look;
  protected readonly warnings: readonly WarningLine[] = [];
  protected readonly marks: readonly MarkLine[] = [];
  protected readonly values: readonly ValueLine[] = [];
  protected readonly tiles: readonly TileLine[] = [];
  /** Said while nobody tells how the device is. */
  protected readonly untold: TextKey = 'device_offline';
  private readonly followed = new Followed((state) => this._states.get(state));

  /** Draws what shows a state, now and whenever the state changes. */
  protected follow(state: string, draw: (value: StateValue) => void): void {
    this.followed.add(state, draw);
  }
  /** The same for what shows several states at once. */
  protected followAll(states: readonly string[], draw: (...values: StateValue[]) => void): void {
    for (const state of states) this.follow(state, () => draw(...states.map((name) => this._states.get(name))));
  }
  protected override _getChannels(): Record<string, string> {
    return Object.fromEntries(this.followed.states.map((state) => [state, state]));
  }
  protected override _onUpdate(name: string): void {
    this.followed.update(name);
  }

  /** A picture beside the device's own. The states of its look decide on it; with an empty path it is hidden. */
  protected addPicture(container: HTMLElement, look: Look): void {
    const picture = el('img', { class: 'device-row-mark', alt: '', hidden: true });
    container.append(picture);
    const draw = (): void => {
      const path = lookPicture(look, this._device.info, (state) => this._states.get(state));
      picture.hidden = !path;
      if (path) picture.src = MUI.icon(path);
    };
    for (const state of look.states) this.follow(state, draw);
  }

  protected override _getIcon(): string {
    return lookPicture(this.look, this._device.info, (state) => this._states.get(state));
  }
  /** The picture tells most; values and warnings count where it shows no state. */
  protected override _isKnown(): boolean {
    const { states } = this.look;
    return states.length ? this._isAnyKnown(states) : super._isKnown();
  }
  protected override _onRendered(): void {
    for (const state of this.look.states) this.follow(state, () => this._refreshIcon());
    this.tellOffline();
  }
  protected override _renderWarnings(): void {
    for (const [state, picture, word] of this.warnings) {
      const mark = this._createWarning(picture);
      this.follow(state, (value) => {
        mark.hidden = !isTrue(value) && value !== word;
      });
    }
    for (const [states, pictureFor] of this.marks) {
      const mark = this._createWarning('icons/warning.png');
      this.followAll(states, (...values) => {
        const picture = pictureFor(...values);
        if (picture === undefined) return;
        if (picture) mark.src = MUI.icon(picture);
        mark.hidden = !picture;
      });
    }
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    this.addValues(container, this.values);
    if (this.tiles.length) container.append(this.renderTiles());
  }
  /** What has a unit is a number: a word in its place says that the device doesn't know. */
  protected addValues(container: HTMLElement, lines: readonly ValueLine[]): void {
    for (const [state, unit, format, gap = ' '] of lines) {
      const place = el('span', { class: 'device-row-value' });
      container.append(place);
      const tells = (value: StateValue): boolean => isKnown(value) && (!unit || numberIn(value) !== null);
      this.follow(state, (value) =>
        fill(place, tells(value) ? `${format?.(value) ?? value}${gap}${unit}` : `? ${unit}`),
      );
    }
  }
  private renderTiles(): HTMLElement {
    const place = el('div', { class: 'device-row-tiles' });
    for (const [states, picture, write, hidden] of this.tiles) {
      const value = el('span');
      const image = el('img', { alt: '' });
      const tile = el('div', { hidden: true }, image, value);
      place.append(tile);
      if (typeof picture === 'string') image.src = MUI.icon(picture);
      this.followAll(states, (...values) => {
        if (typeof picture === 'function') image.src = MUI.icon(picture(...values));
        const written = write(...values);
        if (written === undefined) return;
        fill(value, written);
        tile.hidden = written === null;
      });
      if (!hidden) continue;
      const [other, by] = hidden;
      this.follow(other, (news) => {
        if (by(news)) tile.hidden = true;
      });
    }
    // Of tiles that hide each other, the last one stays, as after news of all states.
    for (const [[state = '']] of this.tiles) this.followed.update(state);
    return place;
  }

  /** Clouds have states of devices too that they can't reach. */
  protected isOffline(): boolean {
    const online = this._isCloudDevice ? this._states.get('online') : true;
    return online === false || online === 0;
  }
  /** News uncover a row, unless they say that the device is out of reach. */
  protected override _update(name: string, value?: StateValue): void {
    super._update(name, value);
    this.tellOffline();
  }
  protected override onTold(): void {
    super.onTold();
    this.tellOffline();
  }
  /** Who can't be asked says nothing of the device, which may take the next command. */
  protected override _noConnection(): void {
    if (this.isOffline()) super._noConnection();
    else this.showUntold(this.untold);
  }
  /** Says that nothing new is told. The last states stay readable, and the controls in reach. */
  protected showUntold(told: TextKey): void {
    this._showMessage(text(told));
    this._ui.item.classList.remove('covered');
    this._ui.item.classList.add('unknown');
  }
  private tellOffline(): void {
    if (this.isOffline()) this._noConnection();
  }
}
