/** The gateways as they stand on the shelf: light, button, sticks; and what can be made to go wrong. */
import type { Check, ControlModel, GatewayCard } from '../model';
import { toggleButton } from './controls';
import { el, fill } from './dom';
import { type Live, liveList } from './list';
import { send } from './server';

/** How the light flashes once the reset button has been held for so many milliseconds. */
const FLASHES = [
  ['orange', 1500],
  ['red', 5000],
] as const;

const RESET =
  'Let go while the light flashes orange, and it forgets its network, password and PIN; while it flashes red, everything.';

function resetButton(led: HTMLElement, reset: (until: string) => void): HTMLButtonElement {
  const button = el('button', { type: 'button', class: 'key' }, 'Hold the reset button');
  let timers: ReturnType<typeof setTimeout>[] = [];
  const press = (): void => {
    // Both timers start together: after 1.5 s the light is marked orange, after 5 s red. The mark
    // is an attribute of its own, so a show that sets the colour meanwhile doesn't wipe it out.
    timers = FLASHES.map(([colour, delay]) =>
      setTimeout(() => {
        led.dataset.held = colour;
      }, delay),
    );
  };
  const release = (): void => {
    for (const timer of timers) clearTimeout(timer);
    // Read before it is deleted, as it tells what the reset shall do. Letting go after 3 s gives
    // "orange", after 6 s "red", and after 1 s nothing, so no reset is sent. A second release,
    // such as the blur after a pointer, finds no mark and does nothing.
    const { held } = led.dataset;
    delete led.dataset.held;
    if (held) reset(held);
  };
  button.onpointerdown = (event) => {
    // Keeps the release coming to this button when the finger slides off it.
    button.setPointerCapture(event.pointerId);
    press();
  };
  button.onpointerup = button.onpointercancel = button.onblur = release;
  // Repeats of a held space bar are left out: each would start new timers and replace the list,
  // and the earlier ones could no longer be cleared.
  button.onkeydown = ({ key, repeat }) => key === ' ' && !repeat && press();
  button.onkeyup = release;
  // A long press on a touch screen would otherwise open the browser's menu in the middle of
  // holding.
  button.oncontextmenu = (event) => event.preventDefault();
  return button;
}

/**
 * Rows are keyed by name and label together, as the label is written only when a row is built. A
 * new label under the same name thus gets a new row, while a change of state only calls show.
 */
const checks = (container: HTMLElement, set: (name: string, on: boolean) => void) =>
  liveList<Check>(
    container,
    ({ name, label }) => `${name} ${label}`,
    ({ name, label, hint }) => {
      const box = toggleButton(label, (on) => set(name, on));
      const words = el('span', { class: 'label' }, label, hint && el('small', null, hint));
      return {
        element: el('div', { class: 'control switch' }, words, box),
        show({ isOn }) {
          box.ariaChecked = String(isOn);
        },
      };
    },
  );

/** Made anew only when there is something else to choose: somebody may have the list open. */
function offer(select: HTMLSelectElement, values: readonly string[], chosen: string): void {
  // Compares the values as one joined text. The empty value means that nothing goes wrong and is
  // the only one with words of its own.
  if ([...select.options].map(({ value }) => value).join() !== values.join())
    fill(select, ...values.map((value) => el('option', { value }, value || 'goes well')));
  // Comes after the filling, since the chosen value must be among the options to be selected.
  if (select.value !== chosen) select.value = chosen;
}

function gatewayCard({ key }: GatewayCard): Live<GatewayCard> {
  // Every change on this card goes through here with the key of its gateway. The key also
  // identifies the card in the list, so it can't change while the card exists.
  const set = (name: string, value: unknown): void => void send('gateway', { key, name, value });
  const led = el('span', { class: 'led', role: 'img' });
  const power = toggleButton('Switched on', (on) => set('power', on));
  const [name, model, says, facts] = [el('h3'), el('p'), el('p', { class: 'says' }), el('p', { class: 'facts' })];
  const [switches, sticks] = [el('div', { class: 'controls' }), el('div', { class: 'controls' })];
  const showSwitches = checks(switches, set);
  const showSticks = checks(sticks, set);
  const rules = el('div', { class: 'controls' });
  // A rule needs its id as well as its new state, so both travel as the value under the one name
  // "rule".
  const showRules = checks(rules, (id, on) => set('rule', { id, on }));
  const others = el('details', null, el('summary', null, 'What another phone switches'), rules);
  const password = el('input', { type: 'text', autocomplete: 'off', placeholder: 'none', 'aria-label': 'Password' });
  // Sent when the field is left or the enter key is pressed, not with each letter.
  password.onchange = () => set('password', password.value);
  const trouble = el('select', { 'aria-label': 'Next teach-in' });
  trouble.onchange = () => set('trouble', trouble.value);
  const update = el('select', { 'aria-label': 'Next update' });
  update.onchange = () => set('updateTrouble', update.value);
  const row = (label: string, control: HTMLElement) =>
    el('div', { class: 'control' }, el('span', { class: 'label' }, label), control);
  const reset = resetButton(led, (until) => set('reset', until));
  const wrong = el('div', { class: 'controls' }, row('Next teach-in', trouble), row('Next update', update), switches);
  return {
    element: el(
      'article',
      { class: 'card gateway' },
      el('header', null, led, el('div', null, name, model), power),
      says,
      facts,
      el('div', { class: 'controls' }, reset, el('small', null, RESET)),
      el('div', { class: 'controls' }, row('Password', password), sticks),
      others,
      el('details', null, el('summary', null, 'What can go wrong'), wrong),
    ),
    show(gateway) {
      name.textContent = gateway.name;
      model.textContent = gateway.model;
      says.textContent = gateway.led.says;
      power.ariaChecked = String(gateway.isOn);
      // A gateway without power can't be reset; only its power switch brings it back.
      reset.disabled = !gateway.isOn;
      led.dataset.colour = gateway.led.colour;
      led.classList.toggle('flashing', gateway.led.isFlashing);
      led.ariaLabel = `LED ${gateway.led.colour}${gateway.led.isFlashing ? ', flashing' : ''}`;
      fill(facts, ...gateway.facts.map((fact) => el('code', null, fact)));
      // Left alone while somebody types in it.
      if (document.activeElement !== password) password.value = gateway.password;
      // The empty choice is put first here, as the model lists only the troubles themselves.
      offer(trouble, ['', ...gateway.troubles], gateway.trouble);
      offer(update, ['', ...gateway.updateTroubles], gateway.updateTrouble);
      showSwitches(gateway.switches);
      showSticks(gateway.sticks);
      showRules(gateway.rules);
      others.hidden = !gateway.rules.length;
    },
  };
}

const PHONES = ['The first phone is in', 'The second phone is in'];

/** Above them stands which network each phone is in: a new gateway is reached from its own alone. */
export function gatewayList(container: HTMLElement): (model: ControlModel) => void {
  // The position in this list is the number of the phone, both in what is sent and in the phones
  // of the model.
  const networks = PHONES.map(() => el('select'));
  for (const [number, select] of networks.entries())
    select.onchange = () => void send('phone', { number, ssid: select.value });
  const labels = PHONES.map((words, number) => el('label', null, words, networks[number]));
  const hint = el(
    'small',
    null,
    'A new gateway or fan is reached from its own network only, and from the mobile network nothing but the cloud: first ' +
      'open the gateway’s settings on that phone at home, and switch on “Cloud Access” there.',
  );
  const phone = el('div', { class: 'card phone' }, ...labels, hint);
  const cards = el('div', { class: 'shelf' });
  const showGateways = liveList<GatewayCard>(cards, ({ key }) => key, gatewayCard);
  container.append(phone, cards);
  return ({ gateways, networks: names, phones }) => {
    // Both phones choose from the same names; offer leaves an open list untouched as long as these
    // stay the same.
    for (const [number, select] of networks.entries()) offer(select, names, phones[number]!);
    showGateways(gateways);
  };
}
