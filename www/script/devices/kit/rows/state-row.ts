/** A row that shows states: a picture, warnings and values. The rows with controls are built on it. */
import { isKnown, type StateValue } from '../../../core/records';
import { el, fill } from '../../../ui/dom';
import { Followed } from '../../follow';
import { MListItem } from '../../rows/list-item';
import { isTrue } from '../../state-control';
import { type Look, pictureOf } from '../looks';

/** Shown while the state is true or reads the word. */
export type WarningLine = readonly [state: string, picture: string, word: string];

/** A measured value in the row's second line. */
export type ValueLine = readonly [state: string, unit: string, format?: (value: StateValue) => StateValue];

export abstract class StateRow extends MListItem {
  protected abstract readonly look: Look;
  protected readonly warnings: readonly WarningLine[] = [];
  protected readonly values: readonly ValueLine[] = [];
  private readonly followed = new Followed((state) => this._states.get(state));

  /** Draws what shows a state, now and whenever the state changes. */
  protected follow(state: string, draw: (value: StateValue) => void): void {
    this.followed.add(state, draw);
  }
  protected override _getChannels(): Record<string, string> {
    return Object.fromEntries(this.followed.states.map((state) => [state, state]));
  }
  protected override _onUpdate(name: string): void {
    this.followed.update(name);
  }

  protected override _getIcon(): string {
    return pictureOf(this.look, this._device.info, (state) => this._states.get(state));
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
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    for (const [state, unit, format] of this.values) {
      const place = el('span', { class: 'device-row-value' });
      container.append(place);
      this.follow(state, (value) => fill(place, `${isKnown(value) ? (format?.(value) ?? value) : '?'} ${unit}`));
    }
  }

  /** News uncover a row. But clouds have states of devices too that they can't reach. */
  protected override _update(name: string, value?: StateValue): void {
    super._update(name, value);
    this.tellOffline();
  }
  private tellOffline(): void {
    const online = this._isCloudDevice ? this._states.get('online') : true;
    if (online === false || online === 0) this._noConnection();
  }
}
