/** The row of PE sockets: a switch that stays as the user leaves it, and the energy in whole kilowatt hours. */
import type { StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { plainLook, SwitchRow } from '../kit/rows';
import { numberIn } from '../state-control';

const energy = (value: StateValue): string =>
  `${numberIn(value) === null ? '?' : Math.round(Number(value)).toFixed(2)}kWh`;

export class MPESwitchListItemView extends SwitchRow {
  protected readonly look = plainLook();
  protected override readonly state = null;

  protected override _renderBottomRow(container: HTMLElement): void {
    const place = el('span', { class: 'device-row-value' });
    container.append(place);
    this.follow('consumption', (value) => fill(place, energy(value)));
  }
}
