/** A page on which the simulated home is changed by hand: gateways that are locked or silent, windows that open. */
import type { HttpReply } from '../shell/network';
import { valueIn } from '../www/modules/gateway/wire';
import type { StateValue } from '../www/script/core/records';
import type { SimulatedDevice } from './gateway/device';
import { mapOfDevice } from './gateway/family';
import type { SimulatedGateway } from './gateway/gateway';
import { comingTrouble, prepareTrouble, troubles } from './gateway/trouble';
import type { Home } from './home';
import { GATEWAYS, type GatewayKey, HOME_WIFI } from './household';
import { devicesOnLan } from './lan';
import { escaped, html, reply, routes, type WebHandler } from './web';

/**
 * Draws the whole simulated home as one HTML page and takes back what its forms post. The three
 * POST handlers change the home's own objects and answer with a redirect, so the page is then
 * drawn anew from the state as it has become. SWITCHES serves both ways: it ticks the boxes while
 * drawing and applies them when the form comes back. Sensor buttons carry places in lists instead
 * of names, so the handler has to build the same lists again with eventsOf.
 */
const SLOW = 4000;

const STICKS = ['enocean', 'zigbee', 'zwave'];

/**
 * The label of a switch is also the name of its form field, so the page and the handler of its
 * form both take their boxes from this table.
 */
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
      // The flag is set before the home is told, so that the home meets the gateway in its new
      // state.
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
  const sticks = STICKS.map(
    (type) =>
      `<label><input type="checkbox" name="stick" value="${type}"${gateway.sticks.has(type) ? ' checked' : ''}> ${type} stick</label>`,
  );
  const password = `<label>password <input name="password" value="${escaped(gateway.password ?? '')}"></label>`;
  // These options have no value of their own, so the browser sends their text, which is the name
  // of the trouble; "goes well" sends an empty one.
  const trouble = troubles.map(
    (name) => `<option${name === comingTrouble(gateway) ? ' selected' : ''}>${escaped(name)}</option>`,
  );
  const teachIn = `<label>next teach-in <select name="trouble"><option value="">goes well</option>${trouble.join('')}</select></label>`;
  const sensors = gateway.devices.flatMap((device, index) => sensorButtons(key, device, index));
  return `<section><h2>${escaped(name)} <small>${hwv}, ${gateway.ip}, PIN ${escaped(gateway.pin)}</small></h2>
<form method="post" action="gateway"><input type="hidden" name="key" value="${key}">
${boxes.join(' ')} ${sticks.join(' ')} ${password} ${teachIn} <button>Apply</button></form>${sensors.join(' ')}</section>`;
}

interface SensorEvent {
  name: string;
  next: StateValue;
}

/** Sensors can be made to say the next value of what they tell first, and buttons have all their presses. */
function eventsOf(device: SimulatedDevice): SensorEvent[] {
  const { command, status = [] } = mapOfDevice(device.about);
  // A device that takes commands gets no buttons here. Of the others, states without a list of
  // options are left out, as there is no next value to choose.
  const told = command?.length ? [] : status.filter(({ ref }) => ref.options);
  // A state with a single option is a press: it has nothing to change to, and is told again each
  // time.
  const presses = told.filter(({ ref }) => ref.options!.length === 1);
  // The next option follows in a circle: with "open" and "closed", a device at "closed" has place
  // 1, and (1 + 1) % 2 leads back to "open". A state not in the list has place -1 and so starts at
  // the first option.
  return (presses.length ? presses : told.slice(0, 1)).map(({ ref: { value: name, options = [] } }) => ({
    name,
    next: valueIn(options[(options.indexOf(String(device.states[name])) + 1) % options.length]!),
  }));
}

const sensorButtons = (key: string, device: SimulatedDevice, index: number): string[] =>
  eventsOf(device).map(({ name, next }, place, { length }) => {
    // With several events their names tell the buttons apart; a single one shows the value that it
    // would bring.
    const told = length > 1 ? name : next;
    return `<form method="post" action="sensor"><input type="hidden" name="key" value="${key}">
<input type="hidden" name="event" value="${place}">
<button name="device" value="${index}">${escaped(device.about.name ?? device.about.address)}: ${told}</button></form>`;
  });

function page(home: Home): HttpReply {
  const gateways = Object.entries(home.gateways).map(([key, gateway]) => gatewayBox(key, gateway));
  // What the phone can join: the home's own Wi-Fi, gateways that are open as access points at the
  // moment, and the other access points around.
  const networks = [
    HOME_WIFI.ssid,
    ...home
      .others()
      .filter((one) => one.isAccessPoint)
      .map((one) => one.accessPointName),
    ...home.accessPoints.map(({ ssid }) => ssid),
  ];
  const choices = networks.map(
    (ssid) => `<option${ssid === home.phoneWifi ? ' selected' : ''}>${escaped(ssid)}</option>`,
  );
  const devices = home.accessPoints.map(({ about }) => `<p>${escaped(about)}</p>`);
  const accounts = home.services.accounts.map(
    ({ mail, password }) => `<p>Account: ${escaped(mail)}, password ${escaped(password)}</p>`,
  );
  return html(`<!doctype html><html lang="en"><meta charset="utf-8"><title>Simulated home</title>
<style>body{font:15px system-ui;margin:2rem auto;max-width:60rem}section{border-top:1px solid #ccc;padding:.5rem 0}
form{display:inline-block;margin:.25rem .5rem .25rem 0}small{color:#666;font-weight:normal}label{margin-right:.75rem}</style>
<h1>Simulated home</h1><p>Wi-Fi: ${HOME_WIFI.ssid}, password ${HOME_WIFI.password}</p>${accounts.join('')}${devices.join('')}
<p>On the LAN: ${devicesOnLan(home).map(escaped).join('; ')}</p>
<form method="post" action="phone"><label>The phone is in <select name="ssid">${choices.join('')}</select></label>
<button>Join</button></form>${gateways.join('')}</html>`);
}

/**
 * After a 303 the browser fetches the page with GET, so that loading it again doesn't post the
 * form a second time.
 */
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
        // Browsers send no field for an empty box, so a missing one means off. Turning only what
        // differs keeps an unchanged access point from being told as moved, and leaves a delay of,
        // say, 1500 as it is while "slow" stays ticked.
        if (is(gateway) !== form.has(label)) turn(gateway, form.has(label));
      }
      // The form names just the ticked sticks, so the set is emptied first; otherwise a stick
      // could never be pulled out.
      gateway.sticks.clear();
      for (const type of form.getAll('stick')) gateway.sticks.add(type);
      // An emptied field means that there is no password, which is null here and not an empty
      // text.
      gateway.password = form.get('password') || null;
      prepareTrouble(gateway, form.get('trouble'));
      return back();
    },
    'POST /sensor': ({ body }) => {
      const form = new URLSearchParams(body);
      const gateway = gatewayIn(form);
      const device = gateway?.devices[Number(form.get('device'))];
      // The events are worked out from the present state, not from that at the time of drawing. A
      // place beyond the list gives undefined, and then nothing is set or reported.
      const event = device && eventsOf(device)[Number(form.get('event'))];
      if (gateway && device && event) {
        // The state is set before the report, so that the gateway reports the new value.
        device.set({ [event.name]: event.next });
        gateway.report(device);
      }
      return back();
    },
    'POST /phone': async ({ body }) => {
      const ssid = new URLSearchParams(body).get('ssid') ?? '';
      // Networks that aren't among the home's access points, such as its own Wi-Fi, are joined
      // with the password of the home's Wi-Fi.
      const { password } = home.accessPoints.find((one) => one.ssid === ssid) ?? HOME_WIFI;
      await home.joinWifi(ssid, password);
      return back();
    },
  });
}
