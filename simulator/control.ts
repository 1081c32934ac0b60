/** A page on which the simulated home is changed by hand: gateways that are locked or silent, windows that open. */
import type { HttpReply } from '../shell/network';
import type { SimulatedDevice } from './gateway/device';
import type { SimulatedGateway } from './gateway/gateway';
import type { Home } from './home';
import { GATEWAYS, type GatewayKey, HOME_WIFI } from './household';
import { escaped, html, reply, routes, type WebHandler } from './web';

const SLOW = 4000;

/** What sensors can be made to say. */
const EVENTS: Record<string, [string, string]> = {
  doorState: ['open', 'closed'],
  state: ['open', 'closed'],
  motion: ['motion', 'ok'],
  smoke: ['smoke', 'ok'],
  button: ['pressed', 'released'],
};

const SWITCHES: Record<
  string,
  { is(gateway: SimulatedGateway): boolean; turn(gateway: SimulatedGateway, on: boolean): void }
> = {
  locked: {
    is: (gateway) => gateway.isLocked,
    turn(gateway, on) {
      gateway.isLocked = on;
    },
  },
  silent: {
    is: (gateway) => gateway.isSilent,
    turn(gateway, on) {
      gateway.isSilent = on;
    },
  },
  slow: {
    is: (gateway) => gateway.delay > 0,
    turn(gateway, on) {
      gateway.delay = on ? SLOW : 0;
    },
  },
  recovery: {
    is: (gateway) => gateway.isInRecovery,
    turn(gateway, on) {
      gateway.isInRecovery = on;
    },
  },
  'own access point': {
    is: (gateway) => gateway.isAccessPoint,
    turn: (gateway, on) => {
      gateway.isAccessPoint = on;
      gateway.home.moved(gateway);
    },
  },
};

function gatewayBox(key: string, gateway: SimulatedGateway): string {
  const { name, hwv } = gateway.about;
  const boxes = Object.entries(SWITCHES).map(
    ([label, { is }]) =>
      `<label><input type="checkbox" name="${label}"${is(gateway) ? ' checked' : ''}> ${label}</label>`,
  );
  const password = `<label>password <input name="password" value="${escaped(gateway.password ?? '')}"></label>`;
  const sensors = gateway.devices.flatMap((device, index) => sensorButton(key, device, index));
  return `<section><h2>${escaped(name)} <small>${hwv}, ${gateway.ip}, PIN ${escaped(gateway.pin)}</small></h2>
<form method="post" action="gateway"><input type="hidden" name="key" value="${key}">
${boxes.join(' ')} ${password} <button>Apply</button></form>${sensors.join(' ')}</section>`;
}

function eventOf({ about, states }: SimulatedDevice): { name: string; next: string } | null {
  const kind = String(about.data);
  const sort = /motion/.test(kind) ? 'motion' : /smoke/.test(kind) ? 'smoke' : /button/.test(kind) ? 'button' : null;
  const isOpening = /contact|door|window|a5-14/.test(kind);
  if (!sort && !isOpening) return null;
  const name = sort === 'button' ? 'buttonI' : 'doorState' in states ? 'doorState' : 'state';
  const [first, second] = EVENTS[sort ?? name]!;
  return { name, next: states[name] === first ? second : first };
}

function sensorButton(key: string, device: SimulatedDevice, index: number): string[] {
  const event = eventOf(device);
  if (!event) return [];
  return [
    `<form method="post" action="sensor"><input type="hidden" name="key" value="${key}">
<button name="device" value="${index}">${escaped(device.about.name ?? device.about.address)}: ${event.next}</button></form>`,
  ];
}

function page(home: Home): HttpReply {
  const gateways = Object.entries(home.gateways).map(([key, gateway]) => gatewayBox(key, gateway));
  const networks = [
    HOME_WIFI.ssid,
    ...home
      .others()
      .filter((one) => one.isAccessPoint)
      .map((one) => one.accessPointName),
  ];
  const choices = networks.map(
    (ssid) => `<option${ssid === home.phoneWifi ? ' selected' : ''}>${escaped(ssid)}</option>`,
  );
  const accounts = home.services.accounts.map(
    ({ mail, password }) => `<p>Account: ${escaped(mail)}, password ${escaped(password)}</p>`,
  );
  return html(`<!doctype html><html lang="en"><meta charset="utf-8"><title>Simulated home</title>
<style>body{font:15px system-ui;margin:2rem auto;max-width:60rem}section{border-top:1px solid #ccc;padding:.5rem 0}
form{display:inline-block;margin:.25rem .5rem .25rem 0}small{color:#666;font-weight:normal}label{margin-right:.75rem}</style>
<h1>Simulated home</h1><p>Wi-Fi: ${HOME_WIFI.ssid}, password ${HOME_WIFI.password}</p>${accounts.join('')}
<form method="post" action="phone"><label>The phone is in <select name="ssid">${choices.join('')}</select></label>
<button>Join</button></form>${gateways.join('')}</html>`);
}

const back = (): HttpReply => reply('', 'text/plain', 303, { location: './' });

export function controlPage(home: Home): WebHandler {
  const gatewayIn = (form: URLSearchParams): SimulatedGateway | undefined =>
    form.get('key')! in GATEWAYS ? home.gateways[form.get('key') as GatewayKey] : undefined;
  return routes({
    'GET /': () => page(home),
    'POST /gateway': ({ body }) => {
      const form = new URLSearchParams(body);
      const gateway = gatewayIn(form);
      if (!gateway) return back();
      for (const [label, { is, turn }] of Object.entries(SWITCHES)) {
        if (is(gateway) !== form.has(label)) turn(gateway, form.has(label));
      }
      gateway.password = form.get('password') || null;
      return back();
    },
    'POST /sensor': ({ body }) => {
      const form = new URLSearchParams(body);
      const gateway = gatewayIn(form);
      const device = gateway?.devices[Number(form.get('device'))];
      const event = device && eventOf(device);
      if (gateway && device && event) {
        device.set({ [event.name]: event.next });
        gateway.report(device);
      }
      return back();
    },
    'POST /phone': async ({ body }) => {
      await home.joinWifi(new URLSearchParams(body).get('ssid') ?? '', HOME_WIFI.password);
      return back();
    },
  });
}
