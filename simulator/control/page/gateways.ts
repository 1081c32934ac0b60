/** The gateways as they stand on the shelf: light, button, sticks; and what can be made to go wrong. */

import type { ControlModel, GatewayCard } from '../model';
import { el, fill } from './dom';
import { type Live, liveList } from './list';
import { send } from './server';

/** Milliseconds for which the reset button is held until the light flashes so. */
const ORANGE = 1500;
const RED = 5000;

const RESET = 'Orange: network, password and PIN are forgotten. Red: everything is.';

function resetButton(led: HTMLElement, reset: (until: string) => void): HTMLElement {
  const button = el('button', { type: 'button', class: 'key' }, 'Hold the reset button');
  const [orange, red] = [setFlash('orange', ORANGE), setFlash('red', RED)];
  let until = '';
  function setFlash(colour: string, delay: number) {
    let timer: ReturnType<typeof setTimeout> | undefined;
    return {
      begin: () => {
        timer = setTimeout(() => {
          until = colour;
          led.dataset.held = colour;
        }, delay);
      },
      end: () => clearTimeout(timer),
    };
  }
  const press = (): void => {
    until = '';
    for (const flash of [orange, red]) flash.begin();
  };
  const release = (): void => {
    for (const flash of [orange, red]) flash.end();
    delete led.dataset.held;
    if (until) reset(until);
    until = '';
  };
  button.onpointerdown = (event) => {
    button.setPointerCapture(event.pointerId);
    press();
  };
  button.onpointerup = button.onpointercancel = button.onblur = release;
  button.onkeydown = ({ key, repeat }) => key === ' ' && !repeat && press();
  button.onkeyup = release;
  button.oncontextmenu = (event) => event.preventDefault();
  return button;
}

function checks<T extends { name: string; isOn: boolean }>(
  container: HTMLElement,
  textOf: (item: T) => [string, string?],
  set: (name: string, on: boolean) => void,
) {
  return liveList<T>(
    container,
    ({ name }) => name,
    (item) => {
      const [label, hint] = textOf(item);
      const box = el('button', { type: 'button', class: 'toggle', role: 'switch', 'aria-label': label });
      box.onclick = () => set(item.name, box.ariaChecked !== 'true');
      const words = el('span', { class: 'label' }, label, hint && el('small', null, hint));
      return {
        element: el('div', { class: 'control switch' }, words, box),
        show({ isOn }) {
          box.ariaChecked = String(isOn);
        },
      };
    },
  );
}

function gatewayCard({ key }: GatewayCard): Live<GatewayCard> {
  const set = (name: string, value: unknown): void => void send('gateway', { key, name, value });
  const led = el('span', { class: 'led', role: 'img' });
  const [name, model, says, facts] = [el('h3'), el('p'), el('p', { class: 'says' }), el('p', { class: 'facts' })];
  const [switches, sticks] = [el('div', { class: 'controls' }), el('div', { class: 'controls' })];
  const showSwitches = checks<GatewayCard['switches'][number]>(switches, ({ label, hint }) => [label, hint], set);
  const showSticks = checks<GatewayCard['sticks'][number]>(sticks, ({ label }) => [`${label} stick`], set);
  const password = el('input', { type: 'text', autocomplete: 'off', placeholder: 'none', 'aria-label': 'Password' });
  password.onchange = () => set('password', password.value);
  const trouble = el('select', { 'aria-label': 'Next teach-in' });
  trouble.onchange = () => set('trouble', trouble.value);
  const held = el('select', { 'aria-label': 'New Homematic device' });
  held.onchange = () => set('held', held.value);
  const row = (label: string, control: HTMLElement) =>
    el('div', { class: 'control' }, el('span', { class: 'label' }, label), control);
  const reset = resetButton(led, (until) => set('reset', until));
  const wrong = el('div', { class: 'controls' }, row('Next teach-in', trouble), switches);
  return {
    element: el(
      'article',
      { class: 'card gateway' },
      el('header', null, led, el('div', null, name, model)),
      says,
      facts,
      el('div', { class: 'controls' }, reset, el('small', null, RESET)),
      el('div', { class: 'controls' }, row('Password', password), row('New Homematic device', held), sticks),
      el('details', null, el('summary', null, 'What can go wrong'), wrong),
    ),
    show(gateway) {
      name.textContent = gateway.name;
      model.textContent = gateway.model;
      says.textContent = gateway.led.says;
      led.dataset.colour = gateway.led.colour;
      led.classList.toggle('flashing', gateway.led.isFlashing);
      led.ariaLabel = `LED ${gateway.led.colour}${gateway.led.isFlashing ? ', flashing' : ''}`;
      fill(facts, ...gateway.facts.map((fact) => el('code', null, fact)));
      if (document.activeElement !== password) password.value = gateway.password;
      fill(trouble, ...['', ...gateway.troubles].map((value) => el('option', { value }, value || 'goes well')));
      trouble.value = gateway.trouble;
      fill(held, ...gateway.held.map(({ value, label }) => el('option', { value }, label)));
      held.value = gateway.inHand;
      showSwitches(gateway.switches);
      showSticks(gateway.sticks);
    },
  };
}

/** Above them stands which network the phone is in: a new gateway is reached from its own alone. */
export function gatewayList(container: HTMLElement): (model: ControlModel) => void {
  const networks = el('select', { 'aria-label': 'Network of the phone' });
  networks.onchange = () => void send('phone', { ssid: networks.value });
  const hint = el('small', null, 'A new gateway or fan is reached from its own network only.');
  const phone = el('div', { class: 'card phone' }, el('label', null, 'This phone is in the Wi-Fi ', networks), hint);
  const cards = el('div', { class: 'shelf' });
  const showGateways = liveList<GatewayCard>(cards, ({ key }) => key, gatewayCard);
  container.append(phone, cards);
  return ({ gateways, networks: names, phoneWifi }) => {
    fill(networks, ...names.map((name) => el('option', { value: name }, name)));
    networks.value = phoneWifi;
    showGateways(gateways);
  };
}
