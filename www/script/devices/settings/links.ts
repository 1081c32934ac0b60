/** Devices that can be linked with others, and the screens that do it. The screens belong to upper layers. */
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import { MGateway } from '../../services/gateway';
import { join, type Markup, text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { spread } from '../choice';

const PAGE = 'device-links';

interface LinkScreen {
  view: string;
  title: () => Markup;
  /** What the screen is made with besides the device and its gateway. */
  kind?: string;
}
const links = (): Markup => text('link2');
const heater: LinkScreen = { view: 'MHeaterLinkView', title: links };
const temperature: LinkScreen = { view: 'MTempLinkView', title: links };
const button: LinkScreen = {
  view: 'MButtonLinkView',
  title: () => join(text('on'), '/', text('off'), ' ', links()),
  kind: 'switch',
};

const screens = spread<LinkScreen>({
  eltako_dimmer_knob: { view: 'MDimmerLinkView', title: links },
  'eltako_tf_thermo eltako_thermo eltako_ftr65hb ip_heater ip_wallthermo ip_wallthermo2 ot_rtronic_rt_b': heater,
  eltako_button1: { view: 'MEltakoButton1LinkView', title: () => join(text('toggle'), ' ', links()) },
  'f6-02-01 f6-02-02 f6-02-04 f6-03-01 f6-03-02 eltako_f6t eltako_sec_button6 ip_button2 ip_button4 ip_button6': button,
  'eltako_button2 eltako_button4 eltako_button6': button,
  'a5-04-02 eltako_ftr78s eltako_futh eltako_futh_old eltako_buth_temp eltako_buth_humid eltako_ftaf': temperature,
});

function screenOf({ type, data }: DeviceInfo): LinkScreen | undefined {
  return type === 'ENOCEAN' || type === 'HM' ? screens.get(data ?? '') : undefined;
}

export const hasLinks = (info: DeviceInfo): boolean => !!screenOf(info);

export async function openLinks(device: DeviceRecord, gateway: GatewayRecord): Promise<void> {
  const screen = screenOf(device.info);
  const LinkView = screen && (await views.load(screen.view));
  if (!LinkView || MPageHandler.has(PAGE)) return;
  const view = new LinkView(device, keeperOfRules(gateway), ...(screen.kind ? [screen.kind] : []));
  new MViewPage({ id: PAGE, view, icon: 'settings/link.png', title: screen.title() });
}

/** Links are rules, which the primary gateway keeps for all when there is one. */
export const keeperOfRules = (gateway: GatewayRecord): GatewayRecord =>
  gateway.info._primary ? gateway : (MGateway.getLocalPrimary() ?? gateway);

/** Homematic IP devices that the gateway can link with each other directly. */
const DIRECT = new Set(
  'ip_wallthermo ip_heater ip_contact ip_window ip_mod_window ip_floor_heater ip_floor_pump_heater ip_hdrc ip_shading'.split(
    ' ',
  ),
);
export const DIRECT_LINKS = 'MDirectLinkSettingsView';
export const hasDirectLinks = ({ sys, type, data }: DeviceInfo): boolean =>
  sys !== 'cloudservice' && type === 'HM' && DIRECT.has(data ?? '');
