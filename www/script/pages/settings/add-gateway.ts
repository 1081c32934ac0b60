/** Which gateway, or which hub on the LAN, the user wants to add. */
import { CFG, type GatewayModelKey, type HubType, type GatewayKind as Kind } from '../../core/config';
import { addingScreen, hubPicture, isHubType } from '../../devices/gateways/hub-types';
import { MGateway } from '../../services/gateway';
import { modelKeyOf } from '../../services/joining/storing';
import { MSelectDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';

const HOME = 'settings/gateway.png';
const ANY_MODEL: GatewayModelKey = 'normal';

const uxa: Kind = { text: 'Vantrel Uxa Gateway', value: 'uxa', icon: HOME };
const hub = (type: HubType, name: string, value: Kind['value'] = type): Kind => ({
  text: name,
  value,
  icon: hubPicture(type),
});
/** The same hub under the names of other makers. */
const alphas = [
  hub('alpha', 'Brix Fußbodenheizung', 'brix'),
  hub('alpha', 'Rehau NEA Smart', 'rehau'),
  hub('alpha', 'Blanke Systems Active', 'blanke-systems'),
];
const hubs = (): Record<HubType, Kind> => ({
  alpha: hub('alpha', 'Möhlenhoff Alpha 2'),
  fritz: hub('fritz', 'FRITZ!Box'),
  hautau: hub('hautau', MUI.text('hautau_gw')),
  junghome: hub('junghome', 'JUNG HOME'),
});

function kinds(): Kind[] {
  if (CFG.devices.IPDevices) return CFG.devices.IPDevices;
  const { alpha, fritz, hautau, junghome } = hubs();
  return MGateway.isKxMode()
    ? [uxa, fritz, alpha, ...alphas, hautau, junghome]
    : [uxa, alpha, { ...junghome, text: 'JungHome', icon: HOME }, ...alphas, hautau];
}

export function chooseGatewayToAdd(): void {
  new MSelectDlg(kinds()).setTitle(text('gateway_selection')).setCallback(add).show();
}

function add(value: Kind['value']): void {
  if (value === 'uxa') addHomeGateway();
  else openScreen(addingScreen(isHubType(value) ? value : 'alpha'), kinds().find((kind) => kind.value === value)?.text);
}

/** Further gateways are set up in the way of the first one's model; beside a K2 the setup asks for the model anyway. */
function addHomeGateway(): void {
  const first = MGateway.getFirstGw();
  if (first) openScreen('setup', modelKeyOf(first) ?? ANY_MODEL);
}
