/** The switches, sliders and keys of the cards. Each shows its value as long as no finger is on it. */
import type { Control } from '../model';
import { el } from './dom';
import type { Live } from './list';

type Send = (value: unknown) => void;
/**
 * Builds the element once and leaves it without a value: the first show, which liveList calls
 * right after creating, fills it in. Later changes go through show alone.
 */
type Build = (control: Control, send: Send) => Live<Control>;

const labelled = ({ label, state }: Control): string => label || state;
/**
 * Up to four options stand side by side as buttons; from the fifth on they become a drop-down
 * list.
 */
const SHORT = 4;
const EVERY = 120;
/** Between two presses of an arrow key; what the home tells meanwhile is older. */
const TYPING = 700;

/** While somebody drags, only the latest value counts, and not each pixel of the way. */
function eased(send: Send): Send {
  // The first value starts a wait of 120 ms, and those that follow only replace the latest. 10, 20
  // and 30 within that time lead to a single sending of 30. The last value of a drag is therefore
  // never lost, merely late.
  let isWaiting = false;
  let latest: unknown;
  return (value) => {
    latest = value;
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(() => {
      isWaiting = false;
      send(latest);
    }, EVERY);
  };
}

const button = (text: string, attributes: object = {}): HTMLButtonElement =>
  el('button', { type: 'button', ...attributes }, text);

/** Shows what it is told, not what was touched: the home may refuse. */
export function toggleButton(label: string, turn: (on: boolean) => void): HTMLButtonElement {
  const element = button('', { class: 'toggle', role: 'switch', 'aria-label': label });
  // Asks for the opposite of what is shown and leaves the display alone until show is called.
  // Before the first show nothing is checked, so a click would ask for on.
  element.onclick = () => turn(element.ariaChecked !== 'true');
  return element;
}

const toggle: Build = (control, send) => {
  // Relies on the order of the options: the first is on, the second off.
  const [on, off] = control.options!.map(({ value }) => value);
  const element = toggleButton(labelled(control), (isOn) => send(isOn ? on : off));
  return {
    element,
    show({ value }) {
      // Values may be booleans or numbers while options are strings, so both sides are compared as
      // text. Whatever isn't the first option shows as off.
      element.ariaChecked = String(String(value) === on);
    },
  };
};

const choice: Build = (control, send) => {
  const options = control.options!;
  if (options.length > SHORT) return selection(control, send);
  const buttons = options.map(({ value, label }) => {
    const each = button(label, { role: 'radio' });
    each.onclick = () => send(value);
    return each;
  });
  return {
    element: el('div', { class: 'choice', role: 'radiogroup', 'aria-label': labelled(control) }, ...buttons),
    show({ value }) {
      // Buttons and options share their order, so the index leads from one to the other. A value
      // that is no option leaves all buttons unchecked.
      for (const [index, each] of buttons.entries()) each.ariaChecked = String(options[index]!.value === String(value));
    },
  };
};

const selection: Build = (control, send) => {
  const options = control.options!.map(({ value, label }) => el('option', { value }, label));
  const element = el('select', { 'aria-label': labelled(control) }, ...options);
  element.onchange = () => send(element.value);
  return {
    element,
    show({ value }) {
      element.value = String(value);
    },
  };
};

const slider: Build = ({ from = 0, to = 100, step = 1, unit = '', ...control }, send) => {
  const attributes = { type: 'range', min: from, max: to, step, 'aria-label': labelled(control as Control) };
  const input = el('input', attributes);
  const value = el('output', null);
  const sendSoon = eased(send);
  // Until this time show leaves the slider alone: 0 means free, infinity means that a pointer is
  // down.
  let heldUntil = 0;
  const draw = (): void => {
    value.textContent = `${input.value} ${unit}`;
    // The share of the way for the style sheet, from 0 to 1: with 10 to 30 and a value of 15 it is
    // 5 / 20 = 0.25.
    input.style.setProperty('--part', String((Number(input.value) - from) / (to - from)));
  };
  input.onpointerdown = () => {
    heldUntil = Number.POSITIVE_INFINITY;
  };
  input.onpointerup = input.onpointercancel = () => {
    heldUntil = 0;
  };
  input.oninput = () => {
    // The larger of the two keeps infinity during a drag; with arrow keys, where no pointer is
    // down, each step holds the slider for another 700 ms.
    heldUntil = Math.max(heldUntil, Date.now() + TYPING);
    draw();
    sendSoon(Number(input.value));
  };
  return {
    element: el('div', { class: 'slider' }, input, value),
    show(now) {
      if (Date.now() < heldUntil) return;
      // What is no number becomes 0, and the browser moves it into the range. That is why draw
      // reads the input and not the value it was given.
      input.value = String(Number(now.value) || 0);
      draw();
    },
  };
};

/** What is typed counts when one leaves the field or presses the enter key. */
const field =
  (type: 'number' | 'text'): Build =>
  (control, send) => {
    const { from, to, unit } = control;
    // Limits that are undefined are left out by el. The step "any" lets decimals pass the
    // browser's check.
    const input = el('input', {
      type,
      'aria-label': labelled(control),
      ...(type === 'number' && { min: from, max: to, step: 'any' }),
    });
    // Of a number that the device can't have, the browser says why.
    input.onchange = () => void (input.reportValidity() && send(input.value));
    return {
      element: el('div', { class: 'typed' }, input, unit && el('span', null, unit)),
      show({ value }) {
        // While the field has the focus, news from the home must not overwrite what is being
        // typed.
        if (document.activeElement !== input) input.value = String(value);
      },
    };
  };

const colour: Build = (control, send) => {
  const input = el('input', { type: 'color', 'aria-label': labelled(control) });
  const sendSoon = eased(send);
  // The browser gives "#ff8800"; what is sent has no hash.
  input.oninput = () => sendSoon(input.value.slice(1));
  return {
    element: input,
    show({ value }) {
      // A colour input takes only a hash and six hex digits. "FF00" is filled up to "#00ff00", and
      // "FF8800AA" is cut to "#ff8800".
      input.value = `#${String(value).replace('#', '').padStart(6, '0').slice(0, 6).toLowerCase()}`;
    },
  };
};

/** Down as long as the finger is: how long a key is held means something to some. */
const key: Build = (control, send) => {
  const element = button(control.label || 'Press', { class: 'key' });
  const [pressed, released] = control.options!.map(({ value }) => value);
  let isDown = false;
  const press = (down: boolean): void => {
    // Sends only when the state changes. Holding a keyboard key repeats its event, and losing the
    // focus after letting go releases again; neither may send twice.
    if (down !== isDown) send(down ? pressed : released);
    isDown = down;
  };
  element.onpointerdown = (event) => {
    // With the pointer captured, its release arrives here even when the finger has slid off the
    // button.
    element.setPointerCapture(event.pointerId);
    press(true);
  };
  element.onpointerup = element.onpointercancel = element.onblur = () => press(false);
  element.onkeydown = ({ key: name }) => [' ', 'Enter'].includes(name) && press(true);
  element.onkeyup = () => press(false);
  return {
    element,
    show({ value }) {
      element.ariaPressed = String(String(value) === pressed);
    },
  };
};

const moment: Build = (control, send) => {
  const element = button(control.label || control.options![0]!.label, { class: 'key' });
  element.onclick = () => send(control.options![0]!.value);
  // A moment has no lasting state, so there is nothing to show.
  return { element, show: () => {} };
};

/**
 * The type demands a builder for every kind, so a new kind in the model won't compile without one.
 * The drop-down list is missing here because choice turns to it by itself.
 */
const KINDS: Record<Control['kind'], Build> = {
  switch: toggle,
  choice,
  range: slider,
  number: field('number'),
  text: field('text'),
  colour,
  key,
  moment,
};
/** These bear their name themselves. */
const NAMED = ['key', 'moment'];

export function controlRow(control: Control, send: (state: string, value: unknown) => void): Live<Control> {
  const { element, show } = KINDS[control.kind](control, (value) => send(control.state, value));
  // An empty label yields an empty string, which el drops, so no empty span is left.
  const label = NAMED.includes(control.kind) ? null : control.label && el('span', { class: 'label' }, control.label);
  return { element: el('div', { class: `control ${control.kind}` }, label, element), show };
}
