/** Makes the screen that teaches a catalog item in. */
import type { GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import type { View } from '../../core/view';
import type { MStepsView } from '../../ui/widgets';
import type { CatalogItem } from '../catalogs/items';
import { learnScreen } from '../catalogs/screens';

/** What the learn screens get of the screen that they are shown on. */
interface Surroundings {
  room: number;
  gateway: GatewayRecord;
  steps: MStepsView;
  backArrow: HTMLElement;
}
type Arguments = (item: CatalogItem, around: Surroundings) => unknown[];

/** These screens hide the back arrow while a step of theirs has one of its own. */
const withArrow: Arguments = (item, { gateway, backArrow }) => [item, gateway, backArrow];
/** Screens for outside clouds are told the cloud's module in place of a gateway; others have steps of their own. */
const special: Record<string, Arguments> = {
  MCloudserviceAddDeviceView: ({ value }) => [value.toLowerCase()],
  MCloudserviceHmAddDeviceView: (item) => ['homematic', item],
  MCloudserviceEnetAddDeviceView: (item) => ['enet', item],
  MIvideonInfoView: (_, { steps }) => ['ivideon', steps],
  MAddErDeviceView: withArrow,
  MAddMhzDeviceView: withArrow,
};
const usual: Arguments = (item, { gateway }) => [item, gateway];

export async function learnView(item: CatalogItem, around: Surroundings): Promise<View | null> {
  const name = learnScreen(item) ?? '';
  const LearnView = await views.load(name);
  return LearnView ? new LearnView(around.room, ...(special[name] ?? usual)(item, around)) : null;
}
