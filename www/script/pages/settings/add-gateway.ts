/** Which gateway, or which hub on the LAN, the user wants to add. */
import { CFG, type GatewayModelKey, type GatewayKind as Kind } from '../../core/config';
import { MGateway } from '../../services/gateway';
import { modelKeyOf } from '../../services/joining/storing';
import { MSelectDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';
import type { ScreenName } from '../../ui/screen-names';

const HOME = 'settings/gateway.png';
const ANY_MODEL: GatewayModelKey = 'normal';
const picture = (name: string): string => `gateway_einrichten/${name}.png`;
const alpha = (value: Kind['value'], name: string): Kind => ({ text: name, value, icon: picture('moehlenhoff') });

const uxa: Kind = { text: 'Vantrel Uxa Gateway', value: 'uxa', icon: HOME };
const fritz: Kind = { text: 'FRITZ!Box', value: 'fritz', icon: picture('fritzbox') };
const jungHome: Kind = { text: 'JUNG HOME', value: 'junghome', icon: picture('junghome') };
const moehlenhoff = alpha('alpha', 'Möhlenhoff Alpha 2');
/** The same hub under the names of other makers. */
const alphas = [
  alpha('brix', 'Brix Fußbodenheizung'),
  alpha('rehau', 'Rehau NEA Smart'),
  alpha('blanke-systems', 'Blanke Systems Active'),
];

function kinds(): Kind[] {
  if (CFG.devices.IPDevices) return CFG.devices.IPDevices;
  const hautau: Kind = { text: MUI.text('hautau_gw'), value: 'hautau', icon: picture('hautau') };
  return MGateway.isKxMode()
    ? [uxa, fritz, moehlenhoff, ...alphas, hautau, jungHome]
    : [uxa, moehlenhoff, { ...jungHome, text: 'JungHome', icon: HOME }, ...alphas, hautau];
}

const SCREENS: Record<Exclude<Kind['value'], 'uxa'>, ScreenName> = {
  alpha: 'add-alpha',
  brix: 'add-alpha',
  rehau: 'add-alpha',
  'blanke-systems': 'add-alpha',
  fritz: 'add-fritz',
  hautau: 'add-hautau',
  junghome: 'add-junghome',
};

export function chooseGatewayToAdd(): void {
  new MSelectDlg(kinds()).setTitle(text('gateway_selection')).setCallback(add).show();
}

function add(value: Kind['value']): void {
  if (value === 'uxa') addHomeGateway();
  else openScreen(SCREENS[value], kinds().find((kind) => kind.value === value)?.text);
}

/** Further gateways are set up in the way of the first one's model; beside a K2 the setup asks for the model anyway. */
function addHomeGateway(): void {
  const first = MGateway.getFirstGw();
  if (first) openScreen('setup', modelKeyOf(first) ?? ANY_MODEL);
}
