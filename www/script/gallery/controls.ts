/** Sliders, dials, colour and shading controls. Each shows below itself what it last reported. */
import {
  MCircleSliderView,
  MColorPaletteView,
  MColorPickerView,
  MColorSliderView,
  MLamellaSliderView,
  MShadingBlindSliderView,
  MShadingSliderHorizontalView,
  MShadingSliderView,
  MShadingTdbuSliderView,
  MShutterSliderView,
  MSliderView,
} from '../ui/controls';
import { el } from '../ui/dom';
import type { Example } from './example';

/**
 * Takes any number of values, so it fits callbacks that report one value as well as those that
 * report several.
 */
type Log = (...reported: unknown[]) => void;

/** An example in a box of its own, with the list of its reports. */
function example(name: string, draw: (box: HTMLElement, log: Log) => void, style = ''): Example {
  return [
    name,
    (container) => {
      const reports = el('output', { class: 'gallery-reports' });
      // The values are written as one JSON list: a report of 40 reads [40]. Earlier reports stay,
      // so the order in which a control reports can be seen.
      const log: Log = (...reported) => reports.append(el('span', null, `${JSON.stringify(reported)} `));
      // The relative position makes the box the reference for children that are positioned
      // absolutely. The given style comes after it, so it can add a size or override what stands
      // before.
      const box = el('div', { class: 'gallery-box', style: `position: relative; ${style}` });
      container.append(box, reports);
      // Runs after the box is in the container, so a control isn't rendered into a detached box if
      // the container is on the page.
      draw(box, log);
    },
  ];
}

/**
 * Shared by the shading examples below, which get a fixed height from it.
 */
const picture = 'height: 320px; margin: 24px auto';
/**
 * The same slider and value for eight types, so the pictures can be compared. Intermediate and
 * final reports go to the same log.
 */
const shades = ['shutter', 'awning', 'roller', 'pleated', 'honey', 'flyscreen', 'double_roller', 'blind'].map((type) =>
  example(
    `shade ${type}`,
    (box, log) => {
      const slider = new MShadingSliderView().setType(type).setPositionDisplay(true).setValue(60);
      slider.setCallback(log).setIntermediateCallback(log).render(box);
    },
    picture,
  ),
);

const LEDS = 'off blue green torqoise red purple yellow white'.split(' ');
/**
 * Angles on the colour circle, in degrees. The example in two rows marks the colour of 205, so
 * that angle has to remain in the list.
 */
const HUES = [0, 20, 40, 55, 75, 110, 140, 165, 185, 205, 230, 265, 300, 330];
/**
 * The usual conversion from HSL with full saturation and a lightness of one half. The offsets 0, 8
 * and 4 give red, green and blue. For hue 40, red has turn 1.33 and level 1, green has turn 9.33
 * and level 0.67, and blue has level 0, which makes #ffaa00.
 */
const rgb = (hue: number): string => {
  const channel = (n: number): string => {
    const turn = (n + hue / 30) % 12;
    const level = 0.5 - 0.5 * Math.max(-1, Math.min(turn - 3, 9 - turn, 1));
    // Padding keeps two digits for each channel. Without it a 0 would be a single digit and the
    // colour too short.
    return Math.round(level * 255)
      .toString(16)
      .padStart(2, '0');
  };
  return `#${channel(0)}${channel(8)}${channel(4)}`;
};

export const controls: Example[] = [
  example('slider', (box, log) => {
    // Both callbacks go to the same log, so their reports appear in one row.
    new MSliderView().setCallback(log, log).setValue(40).render(box);
  }),
  example('slider with value', (box, log) => {
    const slider = new MSliderView().setRange(8, 40).setStep(0.5).setValue(21.5);
    // The mapping replaces the number by a word at 8, the lower end of the range. Values above it
    // are shown with the unit.
    slider.showValue('°C').setTextValueMapping({ 8: 'Off' }).setCallback(log).render(box);
  }),
  example('slider with field', (box, log) => {
    new MSliderView().setRange(10, 500).showInputValue('Lux').setValue(120).setCallback(log).render(box);
  }),
  example(
    'slider upright',
    (box, log) => {
      new MSliderView().setRange(1, 16).setVertical(true).showValue().setCallback(log).render(box);
    },
    'height: 280px',
  ),
  example('dial', (box, log) => {
    // The dials get their value after render, the sliders above before or not at all. Render
    // returns the view, which lets the chain go on.
    new MCircleSliderView({ width: 260, height: 260 }).showState(true).setCallback(log, log).render(box).setValue(65);
  }),
  example('dial of temperatures', (box, log) => {
    new MCircleSliderView({ width: 260, height: 260, range: [5, 30] })
      .enableGradient('#A6B6CA', '#EB8F8F', '#EB3F3A')
      .setCallback(log)
      .render(box)
      .setValue(22);
  }),
  example(
    'dial with colour wheel',
    (box, log) => {
      // Two controls share one box and one log, so a report doesn't tell which of them it came
      // from.
      new MCircleSliderView({ width: 300, height: 300 }).setCallback(log).render(box).setValue(80);
      new MColorPickerView().setPickCallback(log).setChangeCallback(log).render(box);
    },
    'width: 300px; margin: auto',
  ),
  example(
    'colour wheel',
    (box, log) => new MColorPickerView().setPickCallback(log).render(box),
    'width: 240px; margin: auto',
  ),
  example('colour temperature', (box, log) => {
    new MColorSliderView().setPickCallback(log).setValue(300).render(box);
  }),
  example('LED colours', (box, log) => {
    new MColorPaletteView().colorList(LEDS).setColor('green').onCallback(log).render(box);
  }),
  example('colours in two rows', (box, log) => {
    const palette = new MColorPaletteView().colorList(HUES.map(rgb)).hexFormat().isDetailView();
    // The palette is filled with colours that begin with #, while the one to mark is given without
    // it, hence the slice.
    palette.setColor(rgb(205).slice(1)).onCallback(log).render(box);
  }),
  example(
    'shutter',
    (box, log) => {
      new MShutterSliderView().setStep(10).setValue(40).setCallback(log, log).render(box);
    },
    'height: 320px; width: 75%; margin: 24px auto',
  ),
  ...shades,
  ...(['half', 'full'] as const).map((slats) =>
    example(
      `blind ${slats}`,
      (box, log) => {
        const slider = new MShadingBlindSliderView().setLamella(true).setLamellaType(slats).setLamellaStep(10);
        // Position and slats are set apart from each other, 80 and 50 here, and each has its own
        // callback.
        slider.setPositionDisplay(true).setValue(80).setLamellaValue(50);
        slider.setCallback(log).setLamellaCallback(log).render(box);
      },
      picture,
    ),
  ),
  ...(['ltr', 'rtl'] as const).map((direction) =>
    example(
      `curtain ${direction}`,
      (box, log) => {
        // The two curtains differ only in their direction. With the same value of 40, any
        // difference in the picture comes from that.
        const slider = new MShadingSliderHorizontalView().setType('curtain').setDirection(direction);
        slider.setPositionDisplay(true).setValue(40).setCallback(log).render(box);
      },
      picture,
    ),
  ),
  example(
    'upright slats',
    (box, log) => {
      const slider = new MShadingSliderHorizontalView().setLamella(true).setLamellaStep(10).setLamellaValue(70);
      slider.setPositionDisplay(true).setValue(70).setCallback(log).setLamellaCallback(log).render(box);
    },
    picture,
  ),
  example(
    'two rails',
    (box, log) => {
      const slider = new MShadingTdbuSliderView().invert().setPositionDisplay(true);
      // Each rail has a value of its own: setValueTop sets one, setValue the other. This is the
      // only example with an inverted slider.
      slider.setValueTop(80).setValue(20).setCallback(log).setIntermediateCallback(log).render(box);
    },
    picture,
  ),
  example(
    'tilt',
    (box, log) => {
      new MLamellaSliderView().setVertical(true).setStep(10).setValue(30).setCallback(log).render(box);
    },
    'height: 240px',
  ),
];
