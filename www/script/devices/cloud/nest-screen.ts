/** The detail screen of a Nest thermostat: its modes, and a slider for each set point that the mode has. */
import type { StateValue } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { ControlScreen, modeLines, type ReadPlan } from '../kit/details';
import { drawLevel } from '../kit/level';
import { NO_READS } from '../reads';
import { inUnit, MODES, scaleOf, targetRangeOf } from './nest-targets';

interface SetPoint {
  name: TextKey;
  state: string;
  command: string;
  picture: string;
  modes: readonly string[];
}
const SET_POINTS: readonly SetPoint[] = [
  {
    name: 'to_heat',
    state: 'target_temperature_low',
    command: 'tempLowTo',
    picture: 'icons/nest/heat.png',
    modes: ['heat', 'heat-cool'],
  },
  {
    name: 'cool',
    state: 'target_temperature_high',
    command: 'tempHighTo',
    picture: 'icons/nest/cool.png',
    modes: ['cool', 'heat-cool'],
  },
];

/** The states that decide which sliders there are. */
const FRAME: readonly string[] = [
  'mode',
  'temperature_scale',
  'is_locked',
  ...['min', 'max'].flatMap((end) => [`locked_temp_${end}_c`, `locked_temp_${end}_f`]),
];

export class MNestThermostatDetailView extends ControlScreen {
  protected override readonly failure = null;
  private readonly read = (state: string): StateValue => this._states.get(state);
  private readonly sliders = el('div', { class: 'nest-sliders' });
  /** Unit, range and mode for which the sliders are drawn. */
  private drawnFor = '';
  /** What shows the set points that the mode has, by their states. */
  private readonly shown = new Map<string, (level: StateValue) => void>();
  private cancelDraw?: () => void;

  protected renderControls(root: HTMLElement): void {
    root.append(this.sliders);
    this.draw();
    for (const state of FRAME) this.follow(state, () => this.drawSoon());
    for (const { state } of SET_POINTS) {
      for (const name of [`${state}_c`, `${state}_f`]) this.follow(name, (value) => this.shown.get(name)?.(value));
    }
    const degrees = (value: StateValue): string => `${value} °${scaleOf(this.read)}`;
    this.addMeasures(root, [
      ['temperature', 'temperature', degrees],
      ['humidity', 'humidity', '%'],
    ]);
    const choose = (mode: StateValue): void => this.send(String(mode).replace('-', '_'));
    this.addModes(root, { name: 'mode', state: 'mode', lines: modeLines('icons/nest', MODES), choose });
    const locked = this.addLine(
      root,
      text('nest_locked'),
      el('img', { src: MUI.icon('icons/nest/locked.png'), alt: '' }),
    );
    this.follow('is_locked', (isLocked) => {
      (locked.parentElement as HTMLElement).hidden = isLocked !== true;
    });
  }

  /** A read brings the states one by one. */
  private drawSoon(): void {
    this.cancelDraw?.();
    this.cancelDraw = this.scope.after(0, () => this.draw());
  }
  /** A slider keeps its ends for life: others need another one. */
  private draw(): void {
    const { read, sliders, shown } = this;
    const [range, unit, mode] = [targetRangeOf(read), scaleOf(read), String(read('mode'))];
    const key = [...range, unit, mode].join();
    if (key === this.drawnFor) return;
    this.drawnFor = key;
    sliders.replaceChildren();
    shown.clear();
    for (const { name, state, command, picture, modes } of SET_POINTS) {
      if (!modes.includes(mode)) continue;
      const target = inUnit(read, state);
      const block = el('div', { class: 'device-level' });
      sliders.append(block);
      const caption = el('span', { class: 'nest-caption' }, el('img', { src: MUI.icon(picture), alt: '' }), text(name));
      const show = drawLevel(block, caption, { range, unit: `°${unit}` }, (value) =>
        this.set(target, value, command, value),
      );
      show(read(target));
      shown.set(target, show);
    }
  }
  /** The cloud answers before the thermostat has told its new set point. */
  protected override readsAfter(command: string): ReadPlan | undefined {
    return command.startsWith('temp') ? NO_READS : this.reads;
  }
}
