import { beforeAll, beforeEach, expect, it } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import { View } from '../../core/view';
import { emptyHome, press } from '../../devices/testing';
import { loadTexts } from '../../texts';
import { MEvents } from '../../ui/events';
import { MUI } from '../../ui/mui';
import { MViewPage } from '../../ui/viewpage';
import { MGatewayIconFactory, MTabletGatewayListView } from './gateways';

/**
 * Read by canDestroy() with every call, so the test can change it while a detail is already shown.
 */
let isWrong = false;
class Detail extends View {
  constructor(private readonly record: GatewayRecord) {
    super();
  }
  override canDestroy = (): boolean => !isWrong;
  render(container: HTMLElement): void {
    container.append(this.record.name);
  }
}

beforeAll(async () => {
  // Has to be registered before a list is rendered, since the detail view is found in the registry
  // under this name.
  views.register({ MUxaGatewayDetailView: Detail });
  await loadTexts();
});
beforeEach(() => {
  MUI.init();
  emptyHome();
});

/**
 * Uses real time: 20 ms leave room for the promises and callbacks through which the detail view
 * comes.
 */
const settled = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20));
const shown = () => ({
  menu: [...document.querySelectorAll('.menu-item')].map((row) => row.textContent),
  active: document.querySelector('.menu-item.active')?.textContent,
  detail: document.querySelector('.stage-view')?.textContent,
});
async function choose(place: number): Promise<void> {
  press(document.querySelectorAll('.menu-item')[place]);
  await settled();
}

it('shows the chosen gateway, unless something in the one that is shown is wrong', async () => {
  const cellar = SystemData.addGateway('Cellar', { sys: 'uxa', hwv: 'C3' });
  // Must not appear in the menu, as cloud services are filtered out of the entries.
  SystemData.addGateway('Cloud', { sys: 'cloudservice' });
  new MViewPage({ id: 'gateways-list', view: new MTabletGatewayListView(), asRoot: true });
  await settled();
  expect(shown()).toEqual({ menu: ['Home', 'Cellar'], active: 'Home', detail: 'Home' });
  isWrong = true;
  await choose(1);
  // The refused choice moves neither the detail nor the active row of the menu.
  expect(shown()).toMatchObject({ active: 'Home', detail: 'Home' });
  isWrong = false;
  // No event tells of the new name. It shows nevertheless, because the menu is drawn again with
  // the next choice.
  SystemData.saveGateway({ ...cellar, name: 'Basement' });
  await choose(1);
  expect(shown()).toEqual({ menu: ['Home', 'Basement'], active: 'Basement', detail: 'Basement' });
  // Deleting the gateway that is open leads back to the first one, but only once the event has
  // been triggered.
  SystemData.deleteGateways(({ index }) => index === cellar.index);
  MEvents.trigger(MEvents.GATEWAY_DELETED);
  await settled();
  expect(shown()).toEqual({ menu: ['Home'], active: 'Home', detail: 'Home' });
});

// The first column is laid over a record with sys 'uxa', so rows without their own sys test that
// one. In the last row the type is ignored because sys is neither 'uxa' nor 'alpha2'.
it.each<[Partial<GatewayInfo>, string | undefined]>([
  [{ hwv: 'C1' }, 'settings/gateway.png'],
  [{ type: 'alpha' }, 'gateway_einrichten/moehlenhoff.png'],
  [{ type: 'other' }, undefined],
  [{ sys: 'alpha2' }, 'gateway_einrichten/moehlenhoff.png'],
  [{ sys: 'hm', type: 'fritz' }, undefined],
])('the picture of %j is %s', (info, path) => {
  const icon = MGatewayIconFactory.get({ index: 1, name: '', info: { sys: 'uxa', ...info } });
  expect(icon).toBe(path && MUI.icon(path));
});
