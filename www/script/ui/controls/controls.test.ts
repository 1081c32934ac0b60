/*
 * Works the controls as a user does, with made touch and key events, and checks what they tell
 * their owner and what they draw. A touch starts on a part of the control, while its moves and its
 * end go to the body, so a control has to follow a finger that has left it. Tests that depend on
 * distances give the parts a size after rendering and before the first touch. The scale, the turn
 * of the dial and the hue are plain functions and are tested without any element.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  MCircleSliderView,
  MColorPaletteView,
  MColorSliderView,
  MLamellaSliderView,
  MShadingBlindSliderView,
  MShadingSliderHorizontalView,
  MShadingSliderView,
  MShadingTdbuSliderView,
  MShutterSliderView,
  MSliderView,
} from '.';
import { ofHue } from './colour';
import { turned } from './dial';
import { Scale } from './scale';

let container: HTMLElement;
beforeEach(() => {
  container = document.createElement('div');
  document.body.replaceChildren(container);
});

const find = (selector: string): HTMLElement => container.querySelector<HTMLElement>(selector)!;

/** Tests have no layout: an element gets the size that the sliders measure. */
function sized(selector: string, width: number, height: number): void {
  // The element must be rendered already. The sizes are read-only getters on the prototype, so
  // they are covered by properties of the element itself. These can't be redefined with another
  // value, so an element gets its size once.
  const sizes = { clientWidth: width, clientHeight: height, offsetWidth: width, offsetHeight: height };
  for (const [name, value] of Object.entries(sizes)) Object.defineProperty(find(selector), name, { value });
}

/**
 * The identifier tells fingers apart. A lifted finger is missing from the touches but is still
 * named in the changed ones. The event is returned so that a test can see whether its default was
 * prevented.
 */
function touch(target: EventTarget, type: string, x = 0, y = 0, identifier = 1): Event {
  const finger = { identifier, pageX: x, pageY: y };
  const event = new Event(type, { bubbles: true, cancelable: true });
  target.dispatchEvent(
    Object.assign(event, { changedTouches: [finger], touches: type === 'touchend' ? [] : [finger] }),
  );
  return event;
}

/**
 * The key goes down and up again, because sliders move on the first and tell their final value on
 * the second.
 */
function press(selector: string, key: string): void {
  find(selector).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  find(selector).dispatchEvent(new KeyboardEvent('keyup', { key, bubbles: true }));
}

describe('scale', () => {
  // A place from 0 to 1 becomes a value on a step. Halves go up: 99/200 is 49.5 and gives 50. In
  // steps of 60, the place 0.9 is 90, midway between 60 and 120; it goes to 120 and is held at the
  // maximum of 100. On a reversed scale the sign of the step makes no difference. The middle of 5
  // to 30 is 17.5 and must give exactly 17.6, without a floating-point remainder.
  it.each([
    [new Scale(), 101 / 200, 51],
    [new Scale(), 99 / 200, 50],
    [new Scale(), -0.1, 0],
    [new Scale(0, 100, 60), 0.9, 100],
    [new Scale(1, 16), 1, 16],
    [new Scale(100, 0, -10), 0.3, 70],
    [new Scale(100, 0, 10), 0.3, 70],
    [new Scale(5, 30, 0.2), 0.5, 17.6],
    [new Scale(8, 40, 0.5), 0.42, 21.5],
  ])('%o at %d', (scale, place, value) => {
    expect(scale.at(place)).toBe(value);
  });
});

describe('slider', () => {
  // A thumb of 44 pixels on a track of 244 leaves 200 to travel, so on the default scale two
  // pixels are one unit.
  const render = (slider: MSliderView): void => {
    slider.render(container);
    sized('.track', 244, 44);
    sized('.thumb', 44, 44);
  };

  it('follows a finger off its element and tells one final value', () => {
    const final = vi.fn();
    const moving = vi.fn();
    render(new MSliderView().setCallback(final, moving));
    // From 20 to 121 the finger moves 101 pixels, which is 50.5 units and rounds to 51.
    touch(find('.thumb img'), 'touchstart', 20, 20);
    // The prevented default keeps the page from scrolling along with the finger.
    expect(touch(document.body, 'touchmove', 121, 600).defaultPrevented).toBe(true);
    // A second finger neither moves the slider nor ends the drag of the first.
    touch(document.body, 'touchmove', 300, 600, 2);
    touch(document.body, 'touchend', 300, 600, 2);
    expect(final).not.toHaveBeenCalled();
    touch(document.body, 'touchend');
    // The second lift finds no drag to end, so nothing is told twice. The lifts are at 0, 0, which
    // must not count as a movement either.
    touch(document.body, 'touchend');
    expect(moving.mock.calls).toEqual([[51]]);
    expect(final.mock.calls).toEqual([[51]]);
  });

  it('ends a cancelled touch, and drops one whose screen has gone', () => {
    const final = vi.fn();
    render(new MSliderView().setCallback(final));
    // A touch on the track brings the middle of the thumb there: 122 less half a thumb is 100 of
    // 200 pixels, thus 50.
    touch(find('.track'), 'touchstart', 122, 20);
    touch(document.body, 'touchcancel');
    expect(final.mock.calls).toEqual([[50]]);
    touch(find('.track'), 'touchstart', 22, 20);
    // With the container gone, the lift must not send a command from a screen that the user has
    // left.
    container.remove();
    touch(document.body, 'touchend');
    expect(final).toHaveBeenCalledTimes(1);
  });

  it('keeps the value of the finger when a state comes in meanwhile', () => {
    const slider = new MSliderView().setValue(10);
    render(slider);
    touch(find('.track'), 'touchstart', 122, 20);
    // Dropped, not kept for later: after the lift the value stays at 50 until another one is set.
    slider.setValue(80);
    expect(slider.getValue()).toBe(50);
    touch(document.body, 'touchend');
    expect(slider.setValue(80).getValue()).toBe(80);
  });

  it('ignores what is out of range, rounds, and clamps to a new range', () => {
    // Values are rounded to two decimals. 150 and NaN leave the former value as it is; a new
    // range, by contrast, pulls the value to its nearest end.
    const slider = new MSliderView().setValue(33.333).setValue(150).setValue(Number.NaN);
    expect(slider.getValue()).toBe(33.33);
    expect(slider.setRange(40, 60).getValue()).toBe(40);
  });

  it('shows values as texts', () => {
    // A mapped text replaces number and unit together.
    const slider = new MSliderView().showValue('%').setTextValueMapping({ 0: 'Off' }).render(container);
    expect(find('.slider-value').textContent).toBe('Off');
    slider.setValue(5);
    expect(find('.slider-value').textContent).toBe('5 %');
  });

  it('takes a typed number without disturbing the typing', () => {
    const final = vi.fn();
    const slider = new MSliderView().setRange(10, 100).showInputValue('%').setCallback(final).render(container);
    const field = find('input') as HTMLInputElement;
    field.focus();
    // While typing, the value is clamped but the field is left alone: corrected at once, the "5"
    // on the way to "50" would turn into "10". Leaving the field writes the clamped value into it
    // and tells nothing more.
    for (const value of ['', '5', '50', '500']) {
      field.value = value;
      field.dispatchEvent(new Event('input'));
      expect(field.value).toBe(value);
    }
    field.blur();
    expect(field.value).toBe('100');
    expect(slider.getValue()).toBe(100);
    expect(final.mock.calls).toEqual([[10], [10], [50], [100]]);
  });

  it('moves by keys and tells the final value when the key is released', () => {
    const final = vi.fn();
    new MSliderView().setStep(5).setValue(50).setCallback(final).render(container);
    press('.thumb', 'ArrowRight');
    press('.thumb', 'End');
    expect(final.mock.calls).toEqual([[55], [100]]);
  });

  it('goes on by keys from what the user has set, whatever is confirmed meanwhile, until a finger has moved it', () => {
    const final = vi.fn();
    const slider = new MSliderView().setValue(40).setCallback(final).render(container);
    press('.thumb', 'ArrowLeft');
    press('.thumb', 'ArrowLeft');
    // Such a state may be the late answer to an earlier key. If the keys went on from it, the next
    // press would jump from 38 to 89 instead of 37.
    slider.setValue(90);
    press('.thumb', 'ArrowLeft');
    expect(final.mock.calls).toEqual([[39], [38], [37]]);
    // Any touch on the page will do, not just one on the slider; after it, a state from outside is
    // where the keys go on from.
    document.body.dispatchEvent(new Event('touchstart', { bubbles: true }));
    slider.setValue(90);
    press('.thumb', 'ArrowLeft');
    expect(final).toHaveBeenLastCalledWith(89);
  });
});

describe('lamella slider', () => {
  it('brings the middle of its thumb under a finger on the track', () => {
    const told = vi.fn();
    new MLamellaSliderView().setVertical(true).setCallback(told).render(container);
    sized('.track', 24, 224);
    sized('.thumb', 24, 24);
    // Less half a thumb, 72 is 60 of 200 pixels, or 30 % from the top. The value counts from the
    // bottom, which gives 70.
    touch(find('.track'), 'touchstart', 12, 72);
    touch(document.body, 'touchend');
    expect(told.mock.calls).toEqual([[70]]);
  });

  // The place counts from the top. On 0 to 100 a value of 30 lies at 0.7, and up leads to 40; on
  // 100 to 0 it lies at 0.3, and up leads to 20. The sign of the step must not turn the direction
  // round.
  it.each([
    ['0 to 100', [0, 100, 10], 0.7, 40],
    ['reversed', [100, 0, -10], 0.3, 20],
    ['reversed with a positive step', [100, 0, 10], 0.3, 20],
  ] as const)(
    '%s: the outside value counts from the other end, and "up" leads up',
    (_name, [min, max, step], place, up) => {
      const told = vi.fn();
      const slider = new MLamellaSliderView().setVertical(true).setStep(step).setRange(min, max).setValue(30);
      slider.setCallback(told).render(container);
      expect(Number(find('.track').style.getPropertyValue('--place'))).toBeCloseTo(place);
      slider.stepUp();
      expect(told.mock.calls).toEqual([[up]]);
    },
  );
});

describe('dial', () => {
  it('keeps to the end from which a finger crosses the gap', () => {
    // Angles run clockwise from straight down: left is 90, up 180, right 270. The gap between 340
    // and 20 is at the bottom.
    const at = (right: number, down: number) => ({
      right,
      down,
      angle: ((Math.atan2(-right, down) * 180) / Math.PI + 360) % 360,
    });
    let quarter = 0;
    // The finger starts at 6 degrees and is held at 20. Crossing the bottom to 354 and going on to
    // 256 leaves it at 20 until it comes back on the left, at 90. At the end it comes from 270
    // over the bottom to 6 and is held at 340.
    const angles = [at(-10, 90), at(10, 90), at(80, -20), at(-90, 0), at(-30, -90), at(90, 0), at(-10, 90)].map(
      (finger) => {
        // The quarter returned by one call goes into the next; without it, a crossing of the gap
        // could not be told from a jump.
        const turn = turned(finger, quarter, 20, 340);
        quarter = turn.quarter;
        return Math.round(turn.angle);
      },
    );
    expect(angles).toEqual([20, 20, 20, 90, 162, 270, 340]);
  });

  it('shows its value, and an unknown one as 0 at the start of the ring', () => {
    const dial = new MCircleSliderView({ range: [5, 30] }).showState(true).render(container);
    expect(find('.state').textContent).toBe('? %');
    dial.setValue(17);
    expect(find('.state').textContent).toBe('17 %');
    dial.setValue('?' as unknown as number);
    expect(dial.getValue()).toBe(0);
    // The path ends at the point where it began, so the filled arc has no length, although 0 lies
    // below the range.
    expect(find('.fill').getAttribute('d')).toMatch(/^M([\d.,]+)A.*,1,\1$/);
  });
});

describe('colours', () => {
  // Channels are rounded down, so half of 255 is 7F and not 80.
  it.each([
    [0, 0, 'FFFFFF'],
    [0, 1, 'FF0000'],
    [0.25, 1, '7FFF00'],
    [0.5, 1, '00FFFF'],
    [0.5, 0.5, '7FFFFF'],
    [0.75, 1, '7F00FF'],
  ])('hue %d, saturation %d', (hue, saturation, colour) => {
    expect(ofHue(hue, saturation)).toBe(colour);
  });

  it('tells the colour of a temperature', () => {
    const pick = vi.fn();
    const slider = new MColorSliderView().setPickCallback(pick).render(container).setValue(301);
    press('.thumb', 'ArrowLeft');
    press('.thumb', 'Home');
    press('.thumb', 'End');
    // At 300 the colour lies between white at 267.51 and the third stop at 382.02. The weight is
    // 0.284, which takes green from 255 to 229 and blue to 200: FFE5C8.
    expect(pick.mock.calls).toEqual([
      ['FFE5C8', 300],
      ['B7E3F9', 153],
      ['FF4E00', 500],
    ]);
    expect(slider.getColorValue()).toBe('FF4E00');
  });

  it('mirrors an inverted temperature', () => {
    const pick = vi.fn();
    const slider = new MColorSliderView()
      .setRange(1000, 6000)
      .invert()
      .setValue(2001)
      .setPickCallback(pick)
      .render(container);
    // Inside, 2001 is 4999, so a step to the right gives 5000. The callback gets this number,
    // while getValue mirrors it back to 2000.
    press('.thumb', 'ArrowRight');
    expect(pick).toHaveBeenCalledWith(expect.any(String), 5000);
    expect(slider.getValue()).toBe(2000);
  });

  it('marks one swatch and tells a colour as it is listed', () => {
    const picked = vi.fn();
    const palette = new MColorPaletteView().colorList(['#ff0000', '#0080ff']).hexFormat().onCallback(picked);
    // Neither the case of the digits nor a missing "#" hinders the match, and a tapped colour is
    // told just as the list has it.
    palette.render(container).setColor('0080FF');
    const swatches = [...container.querySelectorAll('.swatch')];
    const checked = () => swatches.flatMap(({ classList }, index) => (classList.contains('checked') ? [index] : []));
    expect(checked()).toEqual([1]);
    touch(find('.swatch'), 'touchstart');
    touch(find('.swatch'), 'touchend');
    expect(picked.mock.calls).toEqual([['#ff0000']]);
    expect(checked()).toEqual([0]);
    // A colour that isn't listed takes the mark away rather than leaving it on the former swatch.
    palette.setColor('123456');
    expect(checked()).toEqual([]);
  });
});

describe('shading', () => {
  // Cuts the address of the background down to folder and file name, without the ending.
  const tile = (): string => find('.shade').style.backgroundImage.replace(/.*shading-slider\/|\.png.*/g, '');

  it('closes the slats above the finger, and tells steps apart from drags', () => {
    const told = vi.fn();
    const slider = new MShutterSliderView().setStep(10).setCallback(told).render(container);
    sized('.slats', 100, 200);
    // 70 of 200 pixels are 35 %, which steps of 10 round up to 40, so four slats are closed.
    touch(find('.slat'), 'touchstart', 5, 70);
    touch(document.body, 'touchend');
    expect(container.querySelectorAll('.slat.active')).toHaveLength(4);
    slider.stepDown().setValue(0).stepUp();
    // The end of a drag comes with true, a step with the value alone. The step up from 0 has
    // nowhere to go and is told nevertheless.
    expect(told.mock.calls).toEqual([[40, true], [50], [0]]);
  });

  it('counts an inverted position from the other end, but shows how far the shade is down', () => {
    const told = vi.fn();
    const slider = new MShadingSliderView().invert().setPositionDisplay(true).setValue(30).setCallback(told);
    // The second type has to replace the first altogether, the size of its pattern included.
    slider.setType('pleated').setType('venetian').render(container);
    expect(find('.shading-position').textContent).toBe('70 %');
    expect(find('.shade').style.backgroundSize).toBe('100% 14px');
    sized('.shading-area', 200, 300);
    touch(find('.handle'), 'touchstart', 0, 210);
    // The finger goes far below the area of 300 pixels; the shade stops when it is fully down.
    // Inverted, that is 0 for the owner and 100 % on the display.
    touch(document.body, 'touchmove', 0, 900);
    touch(document.body, 'touchend');
    expect(told.mock.calls).toEqual([[0, true]]);
    expect(find('.shading-position').textContent).toBe('100 %');
  });

  it('takes a value between two steps to the nearest one when it is touched', () => {
    const told = vi.fn();
    // The handle is touched but not moved, so the rounding of 37 to 40 comes from the touch alone.
    new MShadingSliderView().setStep(10).setValue(37).setCallback(told).render(container);
    touch(find('.handle'), 'touchstart');
    touch(document.body, 'touchend');
    expect(told.mock.calls).toEqual([[40, true]]);
  });

  // Not each tilt has a picture: 60 is drawn with 50 and 70 with 67. Inverted, the tilt counts
  // against the pictures, so up leads from 60 to 50 while the picture goes from 35 to 50. As the
  // last two rows show, the sign of the step doesn't matter.
  it.each([
    ['half', 10, false, 60, 'h_50', 70, 'h_67'],
    ['full', 10, false, 60, 'f_50', 70, 'f_67'],
    ['full', -10, true, 60, 'f_35', 50, 'f_50'],
    ['full', 10, true, 60, 'f_35', 50, 'f_50'],
  ])('tilts %s slats in steps of %d, inverted: %s', (type, step, inverted, tilt, drawn, up, drawnUp) => {
    const position = vi.fn();
    const tilted = vi.fn();
    const slider = new MShadingBlindSliderView().setLamella(true).setLamellaType(type).setLamellaStep(step);
    slider.setLamellaInvert(inverted).setLamellaValue(tilt).setLamellaCallback(tilted).setCallback(position);
    slider.render(container);
    expect(tile()).toBe(`blind/element_${drawn}`);
    press('.lamella-button', 'Enter');
    expect(tilted.mock.calls).toEqual([[up]]);
    expect(tile()).toBe(`blind/element_${drawnUp}`);
    slider.setLamellaValue(tilt, true);
    expect(tile()).toBe(`blind/element_${drawn}`);
    // Slats and shade are separate commands: tilting must not move the blind.
    expect(position).not.toHaveBeenCalled();
  });

  it.each([
    ['ltr', 150, 100],
    ['rtl', 150, 0],
  ])('closes a curtain from the side: %s', (direction, start, end) => {
    const told = vi.fn();
    const slider = new MShadingSliderHorizontalView().setType('curtain').setDirection(direction).setValue(50);
    slider.setCallback(told).render(container);
    sized('.shading-area', 333, 200);
    touch(find('.handle'), 'touchstart', start);
    // The same 30 pixels to the right close a curtain that comes from the left, from 50 to 60, and
    // open one that comes from the right, from 50 to 40. The drag to 999 then ends at the limit of
    // the scale.
    touch(document.body, 'touchmove', start + 30);
    touch(document.body, 'touchend');
    touch(find('.handle'), 'touchstart', start);
    touch(document.body, 'touchmove', 999);
    touch(document.body, 'touchend');
    expect(told.mock.calls).toEqual([
      [direction === 'ltr' ? 60 : 40, true],
      [end, true],
    ]);
    expect(slider.getValue()).toBe(end);
  });

  it('moves two rails, which stop each other, and the cloth between them', () => {
    const told = vi.fn();
    const slider = new MShadingTdbuSliderView()
      .invert()
      .setValueTop(80)
      .setValue(20)
      .setCallback(told)
      .render(container);
    sized('.shading-area', 300, 400);
    // The area is 400 pixels high, so 4 pixels are one unit. Inverted, a movement downwards lowers
    // the values. Each drag goes on from where the one before has left the rails.
    const drag = (handle: string, by: number) => {
      touch(find(handle), 'touchstart', 0, 100);
      touch(document.body, 'touchmove', 0, 100 + by);
      touch(document.body, 'touchend');
      return told.mock.lastCall?.[0];
    };
    expect(drag('.lower', 0)).toEqual({ top: 80, bottom: 20, released: true });
    expect(drag('.middle', 40)).toEqual({ top: 70, bottom: 10, released: true });
    // The lower rail has 10 units left, so the cloth moves by 10 and not by 100, and keeps its
    // height of 60.
    expect(drag('.middle', 400)).toEqual({ top: 60, bottom: 0, released: true });
    expect(drag('.upper', 20)).toEqual({ top: 55, bottom: 0, released: true });
    // Up by 390 pixels would be 97.5, but the lower rail stops at the upper one, at 55. In the
    // next drag the upper rail can't push the lower one down either.
    expect(drag('.lower', -390)).toEqual({ top: 55, bottom: 55, released: true });
    expect(drag('.upper', 300)).toEqual({ top: 55, bottom: 55, released: true });
    expect(slider.getValue()).toBe(45);
  });
});
