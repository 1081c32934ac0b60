/** The editor kit of automations: a rule in its containers, and every picker. */
import { describe } from '../../modules/gateway/kit/kinds';
import { SystemData } from '../../modules/systemdata';
import { askOne, inputDlg } from '../automation/editor/ask';
import { type CardKind, colourSample, link } from '../automation/editor/card';
import { Container, type ElementKind, frame } from '../automation/editor/container';
import { askDate } from '../automation/editor/dates';
import { askDevice, askDevices } from '../automation/editor/devices';
import { type Entry, entriesIn } from '../automation/editor/entries';
import { askCommand, askWatch } from '../automation/editor/events';
import { askTimes, MRulesTimePickerView } from '../automation/editor/times';
import { MRules } from '../automation/model/rule-model';
import { MSensorTexts } from '../automation/model/texts';
import type { DeviceInfo, DeviceRecord } from '../core/records';
import { el } from '../ui/dom';
import { text } from '../ui/markup';
import { MButtonView } from '../ui/widgets';
import type { Example } from './example';

// Entries as simple as can be: editors bring their own.

interface Timer extends Entry {
  time: string;
  /**
   * One character for each day of the week, 1 for a day that counts: 1111100 has five such days.
   */
  week: string;
}
interface State extends Entry {
  device: string;
  /**
   * May be missing while the user has yet to choose a value. The card then reports itself as
   * incomplete.
   */
  is?: string;
}
interface Command extends Entry {
  switch: string;
  to?: string;
}
interface Pause extends Entry {
  pause: number;
}

/**
 * The kinds of cards recognise their entries by a key that the others lack: time, device, switch
 * or pause. An entry with two of these keys would fit two kinds.
 */
const timer: CardKind<Timer> = {
  matches: (entry) => 'time' in entry,
  icon: 'time',
  title: 'time',
  // Time and weekdays are asked separately, and each link hands the picker only its own part.
  renderBody: ({ time, week }, card) => [
    [link(time, async () => card.change(await askTimes({ time })))],
    [text('on_days'), link(MRules.getDaysText(week), async () => card.change(await askTimes({ week })))],
  ],
};
const state: CardKind<State> = {
  matches: (entry) => 'device' in entry,
  icon: 'sensor',
  title: 'device_trigger',
  renderBody: ({ device, is }, card) => [
    [link(device, async () => card.change({ device: await inputDlg(device, { label: text('device') }) }))],
    [
      text('isgoingtobe'),
      link(is, async () => card.change({ is: await inputDlg(is ?? '', { label: text('value') }) })),
    ],
  ],
  // An entry without a value yields one message, a complete one an empty list. The front door in
  // the rule below is left without a value and so shows this state.
  validateData: ({ is }) => (is ? [] : [text('add_trigger')]),
};
const switching: CardKind<Command> = {
  matches: (entry) => 'switch' in entry,
  icon: 'device',
  title: 'action_devices',
  // The property is renamed because switch is a reserved word and can't name a variable. Its link
  // changes nothing: it keeps the card busy for one and a half seconds, to show how that looks.
  // The sample is given whatever value is set, be it ff8000 or On.
  renderBody: ({ switch: device, to }, card) => [
    [link(device, () => card.busy(() => new Promise((done) => setTimeout(done, 1500))))],
    [link(to, async () => card.change({ to: await inputDlg(to ?? '', { label: text('value') }) })), colourSample(to)],
  ],
};
/**
 * The texts are made when the module loads, in the language that is set by then.
 */
const PAUSES = [5, 10, 30, 60].map((value) => ({ value, text: `${value} ${text('seconds')}` }));
const pause: CardKind<Pause> = {
  matches: (entry) => 'pause' in entry,
  icon: 'break',
  title: 'task_break',
  renderBody: ({ pause: seconds }, card) => [
    [
      text('task_break'),
      link(`${seconds} ${text('seconds')}`, async () => {
        const chosen = await askOne(PAUSES, { title: text('rules_select_break'), current: seconds });
        // A picker closed without a choice must not overwrite the pause. Testing for truth is
        // enough, as 0 isn't among the choices.
        if (chosen) card.change({ pause: chosen });
      }),
    ],
  ],
};
const cards: CardKind[] = [timer, state, switching, pause];

/**
 * What can be added as a trigger or condition. Each create returns a new object, so two added
 * entries don't share their data.
 */
const triggers: ElementKind[] = [
  {
    value: 'time',
    icon: 'taskmanager/time.png',
    text: text('stimer'),
    create: () => ({ time: '12:00', week: '1111111' }),
  },
  {
    value: 'state',
    icon: 'taskmanager/sensor.png',
    text: text('device_trigger'),
    // Has no value yet, so a newly added entry begins as incomplete.
    create: () => ({ device: 'Front door (Hall)' }),
  },
];
const actions: ElementKind[] = [
  {
    value: 'device',
    icon: 'taskmanager/device.png',
    text: text('action_devices'),
    create: () => ({ switch: 'Ceiling light (Kitchen)', to: 'On' }),
  },
  { value: 'break', icon: 'taskmanager/break.png', text: text('task_break'), create: () => ({ pause: 5 }) },
];

/**
 * Draws a whole rule from four containers and a frame: the triggers, then the frame with
 * conditions, actions and the else branch, and last the actions that run in any case. Entries live
 * only in this drawing and are stored nowhere.
 */
function rule(container: HTMLElement): void {
  const trigger = new Container({
    ...{ kind: 'if', cards, question: 'rules_select_triggerdevicedevice', empty: 'trigger', elements: () => triggers },
    entries: entriesIn<Entry>([
      { device: 'Motion sensor (Hall)', is: 'Motion' },
      { time: '18:30', week: '1111100' },
    ]),
    // Triggers are joined by plain text. Between the conditions stands a link instead, which does
    // nothing when pressed.
    between: () => text('or'),
  });
  // The block goes into the editor as a whole, while the three parts are rendered into its body.
  const [block, body] = frame('condition');
  const parts = [
    new Container({
      ...{ kind: 'if', cards, question: 'rules_select_conditiontype', empty: 'conditions', elements: () => triggers },
      entries: entriesIn<Entry>([{ device: 'Twilight sensor (Garden)', is: 'Dark' }, { device: 'Front door (Hall)' }]),
      between: () => link(text('and'), () => undefined),
    }),
    new Container({
      ...{ kind: 'then', cards, question: 'rules_select_actiontype', empty: 'actions', elements: () => actions },
      entries: entriesIn<Entry>([
        { switch: 'LED strip (Living room)', to: 'ff8000' },
        { pause: 30 },
        { switch: 'Shutter on the terrace side with a long name (Living room)', to: 'Position 40 %' },
      ]),
      isSortable: true,
    }),
    new Container({
      ...{
        kind: 'condition-else',
        title: text('else'),
        cards,
        question: 'rules_select_actiontype',
        empty: 'actions',
        elements: () => actions,
      },
      entries: entriesIn<Entry>([]),
    }),
  ];
  // The second entry fits none of the cards, to show how a container deals with an entry it
  // doesn't know.
  const always = new Container({
    ...{ kind: 'then-always', cards, question: 'rules_select_actiontype', empty: 'actions', elements: () => actions },
    entries: entriesIn<Entry>([{ switch: 'Ceiling light (Kitchen)', to: 'On' }, { strange: true }]),
    isSortable: true,
  });
  const editor = el('div', { class: 'automation' });
  container.append(editor);
  // The order of these calls is the order on the page. The block has to be appended between the
  // two containers, or the final actions would stand above the conditions.
  trigger.render(editor);
  editor.append(block);
  for (const part of parts) part.render(body);
  always.render(editor);
}

/** A button that opens the picker, and a line that tells its answer. */
const opener =
  (open: () => Promise<unknown>) =>
  (container: HTMLElement): void => {
    const said = el('output', { class: 'said' });
    // Answers are appended and not replaced, so pressing again adds to the line. An answer of
    // undefined is written out as undefined; and so can be told from none at all.
    const run = async (): Promise<void> => said.append(`${JSON.stringify(await open())};`);
    new MButtonView().setText('open').setCallback(run).render(container);
    container.append(said);
  };

/**
 * The names asked for by the pickers below, such as state, color, pulse, temperature and power,
 * have to occur in this text.
 */
const offers = describe(
  'state=on|off, temperature:-40-65°C, power:0-1000W, color, led1colorTo, pulse(sound=off|high, seconds:1-60)',
);
/**
 * Shared by the command and watch pickers. The cast is needed because only sys is given.
 */
const choosing = { offers, info: { sys: 'uxa' } as DeviceInfo, texts: MSensorTexts };
const command = (value: string, ext?: unknown) => opener(() => askCommand({ value, ext }, choosing));

/**
 * Called when a picker is opened, not when the gallery loads, so demo mode is entered only on a
 * press. Rooms are added only if there are none.
 */
const devices = (): DeviceRecord[] => {
  SystemData.enterDemo({});
  if (!SystemData.getRooms().length)
    for (const name of ['Kitchen', 'Living room']) SystemData.addRoom({ name, type: 'other' });
  const names = ['Ceiling light', 'Floor lamp', 'Shutter', 'Socket', 'Thermostat'];
  // Index 7 gives Shutter 7 in room 1. With twenty records each of the five names occurs four
  // times, told apart by the number. The cast covers the fields that are left out.
  const record = (index: number) => ({ index, name: `${names[index % 5]} ${index}`, room: index % 3, info: {} });
  return Array.from({ length: 20 }, (_, index) => record(index) as DeviceRecord);
};

/**
 * Pairs of a name and a function that draws into a container. The calls are wrapped in functions,
 * since a bare call would open its picker while the list is built.
 */
export const automation: Example[] = [
  ['rule', rule],
  ['picker-time', opener(() => MRulesTimePickerView('07:30'))],
  ['picker-times', opener(() => askTimes({ week: '1111100', startTime: '07:30', endTime: '16:20' }))],
  ['picker-condition', opener(() => askTimes({ week: '1111100', time: '07:30', op: '>=' }))],
  ['picker-date', opener(() => askDate(null, { title: text('select_start_date'), lastYear: 2035 }))],
  ['picker-devices', opener(() => askDevices(devices()))],
  ['picker-device', opener(() => askDevice(devices(), { title: text('device') }))],
  ['picker-option', command('state', 'off')],
  ['picker-colour', command('color', 'ff8000')],
  ['picker-parts', command('pulse')],
  [
    'picker-range',
    opener(() =>
      askWatch({ event: 'temperature', operator: '>=', value: 21 }, 'trigger', { ...choosing, hysteresis: 1 }),
    ),
  ],
  [
    'picker-typed',
    opener(() =>
      askWatch({ event: 'power', operator: '<=', value: 500, hyst: 100 }, 'trigger', { ...choosing, hysteresis: 0 }),
    ),
  ],
];
