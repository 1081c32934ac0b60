/** Teaches F3 devices in, each channel apart, and drives a blind on a phone. */
import type { Params, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { join, Markup, text } from '../../ui/markup';
import { STEP_DOWN, STEP_UP } from '../kit/buttons';
import { ButtonScreen, UP_STOP_DOWN } from '../kit/details';
import { type ChoiceLine, LearnScreen, nameOfKind } from '../kit/learn';
import { isBlind } from '../kit/looks';

/**
 * Fields are set after the base constructor has run, so `steps` can read the device, and it is
 * worked out once per screen. A record that `isBlind` accepts gets both step buttons, and any
 * other gets an empty list.
 */
export class MF3BlindDetailListItemView extends ButtonScreen {
  protected readonly commands = UP_STOP_DOWN;
  protected override readonly steps = isBlind(this._device.info) ? [STEP_UP, STEP_DOWN] : [];
}

/**
 * The keys are the channel as the code counts it, the values what the user reads: choosing "2"
 * yields '1', which `channel` turns into the number 1.
 */
const CHANNELS: ChoiceLine = ['channel-select', 't_select_channel', { 0: '1', 1: '2' }];
const SHADES: ChoiceLine = ['type-select', 'devicetype', { shutter: 'shutter', blind: 'blind', awning: 'awning' }];
const BREAK = new Markup('<br><br>');

/** In small letters, for the middle of a sentence. */
const word = (key: 'red' | 'green' | 'left' | 'right'): string => text(key).toString().toLowerCase();

interface Guide {
  /** How the device has to be set up before. */
  intro?: () => Markup;
  instruction(channel: 0 | 1): Markup;
  /** The product's picture for each channel. */
  pictures: readonly [first: string, second?: string];
}
const twoChannels = (channel: 0 | 1): Markup => text('t_learn_f3_switch_2ch', word(channel ? 'green' : 'red'));
const contact: Guide = { instruction: () => text('t_learn_f3_window'), pictures: ['window'] };

/**
 * Looked up by kind through `guide`. `pictures` is indexed by the channel, so an entry with one
 * picture shows none for channel 1.
 */
const guides: Record<string, Guide> = {
  blind: {
    intro: () => text('t_learn_f3_blind_intro'),
    // Fixed to channel 0, so a blind is always taught with the red wording that matches its only
    // picture.
    instruction: () => twoChannels(0),
    pictures: ['blind_2ch_red'],
  },
  switch: { instruction: () => text('t_learn_f3_switch'), pictures: ['switch'] },
  switch2: {
    intro: () => text('t_learn_f3_switch_2ch_intro'),
    instruction: twoChannels,
    pictures: ['switch_2ch_red', 'switch_2ch_green'],
  },
  window: contact,
  door: contact,
  button: { instruction: () => text('t_learn_f3_button_mini'), pictures: ['button'] },
  button2: {
    // Counts from one for the reader: channel 0 gives "1" and left, channel 1 gives "2" and right.
    instruction: (channel) => text('t_learn_f3_button2', channel + 1, word(channel ? 'right' : 'left')),
    pictures: ['button2_1', 'button2_2'],
  },
};

export class MAddF3DeviceView extends LearnScreen {
  protected readonly system = 'F3';
  protected override readonly startText = 'next';
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;
  /**
   * Has to stand before `choices`, whose initialiser reads it. An item without a subtype is taught
   * as a switch.
   */
  private readonly subtype = this.item.subtype ?? 'switch';
  /**
   * Two channels come first: an item with `is2Ch` is asked for its channel even if it is a blind,
   * and then has no 'type-select'.
   */
  protected override readonly choices = this.item.is2Ch ? [CHANNELS] : this.subtype === 'blind' ? [SHADES] : [];

  /** To the radio system a light is a switch. */
  protected override get kind(): string {
    // The request and the guide see 'switch'. `about` looks at `subtype` instead, so that the
    // record still becomes a light.
    return this.subtype === 'light' ? 'switch' : this.subtype;
  }
  private get channel(): 0 | 1 {
    // Without a channel choice on the form this falls to 0, which is the right value for devices
    // with one channel.
    return this.chosen('channel-select') === '1' ? 1 : 0;
  }
  private get guide(): Guide | undefined {
    // Undefined for a kind without an entry. The text then falls back to the switch guide, while
    // no picture is shown.
    return guides[this.kind === 'switch' && this.item.is2Ch ? 'switch2' : this.kind];
  }

  /** What there is to do depends on the choice, which stands above it. */
  override render(root: HTMLElement): void {
    // Called before the base class renders, so the choices land above the instruction. The empty
    // override below keeps a call of `extendForm` during the base render from adding them a second
    // time.
    super.extendForm(this._formBuilder);
    super.render(root);
  }
  protected override extendForm(): void {}

  /** An awning or a blind is called that alone, all others by their product as well. */
  protected override get defaultName(): string {
    // Empty unless the form has the shade choice. 'awning' returns its kind's name alone;
    // 'shutter' goes on to the product's text followed by the kind's name.
    const shade = this.chosen('type-select');
    if (shade && shade !== 'shutter') return nameOfKind(shade);
    return `${this.item.text} ${nameOfKind(shade || this.subtype)}`.trim();
  }
  protected override _getLearnText(): Markup {
    const { intro, instruction } = this.guide ?? guides.switch!;
    return intro ? join(intro(), BREAK, instruction(this.channel)) : instruction(this.channel);
  }
  protected override getLearnPictures(): string[] {
    const picture = this.guide?.pictures[this.channel];
    return picture ? [`./images/vendors/brix/${picture}.png`] : [];
  }

  protected override parameters(): Params {
    return { type: this.kind, channel: this.channel };
  }
  /**
   * Adds what the reply doesn't tell. A light gets `_target` 'light', a blind the chosen shade or
   * 'shutter' if there was no choice, and a door becomes data 'contact' with `_target` 'door'.
   * Other kinds keep just their `typeID`.
   */
  protected override about({ typeID }: Reply): Partial<DeviceInfo> {
    const { kind, subtype } = this;
    if (subtype === 'light') return { typeID, _target: 'light' };
    if (subtype === 'blind') return { typeID, _target: this.chosen('type-select') || 'shutter' };
    return ['window', 'door'].includes(kind) ? { typeID, data: 'contact', _target: kind } : { typeID };
  }
}
