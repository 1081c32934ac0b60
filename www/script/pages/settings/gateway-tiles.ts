/** Picks one of the home gateways, for settings that belong to a single one. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { drawTiles } from '../tiles';

/**
 * Shows a tile with name and address for each gateway whose `sys` is "uxa" and hands the tapped
 * tile, record included, to the callback from setOnTileClick. The gateways are read once, when the
 * view is created.
 */
interface GatewayTile {
  text: string;
  icon: string;
  data: GatewayRecord;
}

export class MUxaGatewayListView extends View {
  private readonly tiles = SystemData.getGateways(({ info }) => info.sys === 'uxa').map(
    (data): GatewayTile => ({ text: `${data.name} (${data.info.ip})`, icon: 'settings/gateway.png', data }),
  );
  private chosen: (tile: GatewayTile) => void = () => {};

  setOnTileClick(chosen: (tile: GatewayTile) => void): this {
    this.chosen = chosen;
    return this;
  }

  render(container: HTMLElement): void {
    // The callback is looked up at the tap, so one that is set after drawing still counts.
    drawTiles(container, this.tiles, (tile) => this.chosen(tile));
  }
}
