/** The rows of DY and DY2 motors. Only DY2 motors know where they are, and they have to be asked. */
import { type ButtonLine, ButtonRow, plainLook, shadingLook, UP_STOP_DOWN } from '../kit/rows';
import { ON_THE_WAY } from './reads';

/** Nobily's PRE motors keep a favourite position. */
const FAVOURITE: ButtonLine = ['btn_pos', 'pos'];

export class MDyShadingListItemView extends ButtonRow {
  protected readonly look = plainLook();
  protected readonly buttons = this._device.info._pre ? [...UP_STOP_DOWN, FAVOURITE] : UP_STOP_DOWN;
}

export class MDy2ShadingListItemView extends ButtonRow {
  protected readonly look = shadingLook('pos', ({ data }) => data);
  protected readonly buttons = UP_STOP_DOWN;
  protected override readonly reads = ON_THE_WAY;
  protected override _states = this.silentStates();
  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MDy2ShadingStatelessListItemView extends ButtonRow {
  protected readonly look = plainLook('shutter');
  protected readonly buttons = UP_STOP_DOWN;
  protected override _states = this.silentStates();
}
