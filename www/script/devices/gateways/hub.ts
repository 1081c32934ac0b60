/** What the screens for hubs of other vendors are told of each kind: how it is added, set up, and left. */
import { SystemData } from '../../../modules/systemdata';
import type { HubType } from '../../core/config';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import type { ViewClass } from '../../core/registry';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';
import type { Vendor } from '../kit/lan/home';
import { addingScreen } from './hub-types';

export interface HubKind {
  /** `info.type` of its record. */
  type: HubType;
  vendor: Vendor;
  /** Asks for its address, above the field. */
  addressHint: TextKey;
  /** It takes a user and a password; the text tells when. */
  loginHint?: TextKey;
  /** The page on which the hub itself is set up. */
  page?: string;
  /** Fails when no such hub answers there, or when it refuses the login. */
  test?(hub: GatewayInfo): Promise<unknown>;
}

export const hubsOf = (type: string): GatewayRecord[] =>
  SystemData.getGateways(({ info }) => info.sys === 'uxa' && info.type === type, true);

/** Older records hold the address where gateways have theirs. */
export const hubAddress = ({ address, ip }: GatewayInfo): string => address ?? ip ?? '';

export function addLogin(form: MFormBuilder, { user, pwd }: Partial<GatewayInfo> = {}): void {
  form
    .addInputText({ name: 'user', label: text('user'), value: user as string })
    .addPasswordInput({ name: 'password', label: text('password'), value: pwd as string });
}
export const addHint = (form: MFormBuilder, hint: TextKey): void =>
  void form.addText({ text: text(hint), cssClasses: 'hub-hint' });
export const loginIn = (form: MFormBuilder, { loginHint }: HubKind): Partial<GatewayInfo> =>
  loginHint ? { user: form.getValue('user'), pwd: form.getValue('password') } : {};

/** The gateway list asks for the screen by the page's id, and says under which name the hub is sold. */
export function offerHub(type: HubType, load: () => Promise<ViewClass>, title?: () => Child): void {
  const id = addingScreen(type);
  addRoutes({
    async [id](name?: string) {
      const AddView = await load();
      openOnce({ id, icon: 'settings/gateway.png', title: title?.() ?? name, view: new AddView(name) });
    },
  });
}
