/**
 * On a test panel the user sees whether a new device works: what to do, what it can be told, and a box that shows what it
 * answers. A panel is described by a few fields.
 */
import { type DeviceInfo, type DeviceRecord, isKnown, type StateValue } from '../../../../core/records';
import type { TextKey } from '../../../../texts/keys';
import { type Child, el, fill } from '../../../../ui/dom';
import { join, type Markup, text } from '../../../../ui/markup';
import { MUI } from '../../../../ui/mui';
import type { CatalogItem } from '../../../catalogs/items';
import { spread } from '../../../choice';
import { ControlScreen, type Look } from '../../../kit/details';
import { lookPicture } from '../../../kit/looks';
import { codeOf } from '../guides';

/** A state that the box tells: with its unit, or as `write` puts it. */
export type ToldLine = readonly [state: string, write: string | ((value: StateValue) => Markup | string)];

const METER: TextKey = 't_learn_check_state';
const TASKS = spread<TextKey | readonly [TextKey, TextKey]>({
  eltako_tf_smoke: ['test_eltako_heat_smoke', 'smoke_alarm'],
  eltako_heat: ['test_eltako_heat_smoke', 'devicename_heat'],
  'eltako_button1 eltako_button2 eltako_button4': 'test_eltako_buttons',
  'a5-14-0a d5-00-01 eltako_contact eltako_tf_contact': 'test_eltako_contact',
  'eltako_fsdg14 eltako_f3z14d_ec eltako_f3z14d_gc eltako_f3z14d_wc eltako_powermeter eltako_dsz14drsz': METER,
});
/** These were taught in with a jumper in another place than the one for use. */
const WITH_JUMPER = /^TF-TR[SH]B(55)?-TF61$/;

function taskOf({ data = '' }: DeviceInfo, item?: CatalogItem): Markup {
  if (item && WITH_JUMPER.test(codeOf(item))) return text('t_learn_eo_eltako_trsb_tf_press_to_test');
  const [task, what] = [TASKS.get(data) ?? 'press_to_test'].flat() as [TextKey, TextKey?];
  return what ? text(task, text(what)) : text(task);
}

/** The value is the key of its own text. */
export const stateText = (value: StateValue): Markup | string => (isKnown(value) ? text(String(value)) : '?');

export class MEltakoBaseTestView extends ControlScreen {
  /** The picture in the box. */
  readonly look?: Look;
  readonly told: readonly ToldLine[] = [];

  constructor(
    device: DeviceRecord,
    protected readonly item?: CatalogItem,
  ) {
    super(device);
  }

  protected renderControls(root: HTMLElement): void {
    root.classList.add('eltako-test');
    root.append(el('strong', null, taskOf(this._device.info, this.item)));
    this.addControls(root);
  }
  /** What the device can be told. */
  protected addControls(_root: HTMLElement): void {}

  protected override renderMore(root: HTMLElement): void {
    const { look, told } = this;
    const picture = el('img', { alt: '' });
    const words = el('output');
    const draw = (): void => {
      const read = (state: string): StateValue => this._states.get(state);
      if (look) picture.src = MUI.icon(lookPicture(look, this._device.info, read));
      fill(words, ...this.writtenOf(read));
    };
    draw();
    const states = new Set([...(look?.states ?? []), ...told.map(([state]) => state)]);
    for (const state of states) this.follow(state, draw);
    root.append(
      el('span', null, text('device_state')),
      el('div', { class: 'eltako-test-box' }, look && picture, words),
    );
  }
  private writtenOf(read: (state: string) => StateValue): Child[] {
    const words = this.told.map(([state, write]) => {
      const value = read(state);
      return typeof write === 'function' ? write(value) : `${value} ${write}`;
    });
    return words.length ? [join(...words.flatMap((word, index) => (index ? [' / ', word] : [word])))] : [];
  }

  /** Whether it was reached is seen in the box. */
  protected override _commandFailed(): void {}
}
