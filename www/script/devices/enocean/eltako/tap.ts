/** Devices that are taught in by one telegram: sensors by their own, and actuators in learn mode by the gateway's. */
import type { GatewayObject, Params, Reply } from '../../../core/gateway';
import type { DeviceRecord } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { join, Markup, text } from '../../../ui/markup';
import { LearnFailure, type Step } from '../../kit/learn';
import { KnownDevice } from '../errors';
import { readEltakoCode } from '../labels';
import { learnENOCEAN, teachinENOCEAN } from '../requests';
import { codeOf, type Guide, guideOf, instructionOf } from './guides';
import { modelPictures, picturesNamed } from './pictures';
import { EltakoScreen } from './screen';

/** A model that holds two devices: each one's kind, which part of the model it is, and its button. */
type Part = readonly [kind: string, part: TextKey, button: Markup];

/**
 * A function, so that the button texts are looked up when the choice is shown and not when the
 * module loads.
 */
const rockersOf = (): Part[] => [
  ['eltako_button4', 't_learn_eo_eltako_f6t_1', text('add_channel_button', 4)],
  ['eltako_button2', 't_learn_eo_eltako_f6t_2', text('add_channel_button', 2)],
];
const airOf = (): Part[] => [
  ['eltako_flgtf', 't_learn_eo_eltako_flgtf_1', text('add_channel_voct')],
  ['a5-04-02', 't_learn_eo_eltako_flgtf_2', text('add_channel_temp_hum')],
];

/**
 * Not anchored, so a match anywhere in the kind counts: "eltako_tf_dimmer" would match through
 * "tf_dimmer". A missing kind counts as a sensor.
 */
const ACTUATORS = /tf_(blind|switch|dimmer|alarm)|generic_switch/;
const isActuator = (kind = ''): boolean => ACTUATORS.test(kind);

/**
 * Runs a teach-in of a single request. Whether the kind is an actuator decides which request is
 * sent, whether an answer is a must and which failure text is shown. For models that hold two
 * devices the user first picks a part, whose kind then replaces the catalog's subtype everywhere
 * that this.subtype is read.
 */
export class MAddEltakoTFDeviceView extends EltakoScreen {
  /**
   * Set once at construction from the catalog's subtype, so a part chosen later doesn't change it.
   */
  protected override readonly failure: EltakoScreen['failure'] = this.item.qr
    ? ['warning', 't_learn_eo_error_actor']
    : ['instead', isActuator(this.item.subtype) ? 't_learn_eo_error_actor' : 't_learn_eo_error_sensor'];
  protected override readonly qrCodes = this.item.qr ? { vendor: 'eltako', read: readEltakoCode } : undefined;
  /** The kind of the part that the user has chosen. */
  private part?: string;

  protected override get subtype(): string | undefined {
    return this.part ?? super.subtype;
  }
  protected override get mustAnswer(): boolean {
    return isActuator(this.subtype);
  }

  // What to do

  /** The catalog's entry for QR codes names no model. */
  private get guide(): Guide {
    const { item } = this;
    return guideOf(item.qr ? { ...item, text: '' } : item, this.subtype);
  }
  private get told(): Markup {
    return instructionOf(this.guide.steps[0]!, { model: this.item.text, channel: '' });
  }
  protected override firstStep(): Step {
    return { ...super.firstStep(), text: this.told };
  }
  override showSettings(): void {
    // The FLGTF55 is recognised by its model code, the rockers by their subtype. Once a part is
    // chosen the question is skipped, so coming back here leads straight to the settings.
    const isOfAir = codeOf(this.item) === 'FLGTF55';
    const isOfRockers = ['eltako_f6t', 'eltako_tf_f6t'].includes(this.item.subtype ?? '');
    if (this.part || !(isOfAir || isOfRockers)) return super.showSettings();
    const question = text(isOfAir ? 't_learn_eo_flgtf' : 't_learn_eo_eltako_f6t', this.item.text);
    this.choosePart(question, isOfAir ? airOf() : rockersOf());
  }
  private choosePart(question: Markup, parts: readonly Part[]): void {
    const form = new MFormBuilder().addInfo(el('div', { class: 'learn-text' }, question), undefined, true);
    for (const [kind, part, button] of parts) {
      form.addInfo(text(part), undefined, true).addButton(`${kind}-btn`, button, 'blue', () => {
        // Has to be set before the settings are shown, since guide, pictures and parameters take
        // the kind from it.
        this.part = kind;
        super.showSettings();
      });
    }
    this.stage.show(() => form.build());
  }

  protected override _getLearnText(): Markup {
    if (this.item.qr) {
      return join(
        text('t_learn_eo_eltako_device_learn_help'),
        new Markup('<br><br>'),
        text('t_learn_eo_eltako_scann_qr'),
      );
    }
    return this.told;
  }
  protected override getLearnPictures(): readonly string[] {
    return this.item.qr ? [] : modelPictures(this.item, this.subtype);
  }

  // The teach-in

  protected override request(_gateway: GatewayObject): Promise<Reply> {
    const { search } = this.guide;
    // A guide without a search text of its own falls back to the general "searching" with three
    // dots.
    const told = search ? text(search) : join(text('searching'), '...');
    return this.unlessKnown(() => this.wait(() => this.send(), told));
  }
  protected override send(): Promise<Reply> {
    // Actuators get a teach-in from the gateway; for all other kinds the gateway listens.
    return (isActuator(this.subtype) ? teachinENOCEAN : learnENOCEAN)(this.gateway, this.parameters());
  }
  /**
   * An address from the label goes along as adr; without a label the key is left out altogether.
   */
  protected override parameters(): Params {
    const { address } = this.label ?? {};
    return { ...super.parameters(), ...(address && { adr: address }) };
  }
  /** That a device has no room left is told like any other failure: the text says how to try again. */
  protected override tellFailure(failure: LearnFailure): void {
    // The fresh failure carries no text key, so the special text is dropped. Entries for QR codes
    // keep the original failure.
    const isOfDevice = !this.item.qr && failure.textKey === 't_learn_error_out_of_memory';
    super.tellFailure(isOfDevice ? new LearnFailure() : failure);
  }
}

/**
 * Indexes into the guide's steps: 0 to 2 are the preparation, and 3 is the teach-in itself, which
 * serves as the learn text.
 */
const BEFORE = [0, 1, 2];
const LAST = 3;

/** A radiator's valve has to be mounted, reset and calibrated before it can be taught in. */
export class MAddEltakoTFFKSDeviceView extends MAddEltakoTFDeviceView {
  protected override readonly failure = ['instead', 't_learn_eo_eltako_tf_fks_error'] as const;
  protected override readonly startText = 'continue';
  private isPrepared = false;

  override showSettings(): void {
    if (this.isPrepared) return super.showSettings();
    // When the preparation is broken off, the rejection is swallowed here and the settings simply
    // don't appear.
    void this.prepare().then(
      () => super.showSettings(),
      () => undefined,
    );
  }
  private async prepare(): Promise<void> {
    for (const number of BEFORE) await this.step(this.stepOf(number));
    // Set only after all three steps, so a preparation that was broken off starts again at step 0.
    this.isPrepared = true;
  }
  private stepOf(number: number): Step {
    const line = guideOf(this.item).steps[number]!;
    // Step 0 shows the model itself; step 2, for example, shows the pictures named tf-fks-2.
    const pictures = number ? picturesNamed(`tf-fks-${number}`) : modelPictures(this.item);
    return { text: instructionOf(line, { model: this.item.text, channel: '' }), pictures };
  }
  protected override _getLearnText(): Markup {
    return this.stepOf(LAST).text as Markup;
  }
  protected override getLearnPictures(): readonly string[] {
    return this.stepOf(LAST).pictures ?? [];
  }

  /**
   * When the gateway knows the valve already, the user is offered to delete the old entry, goes
   * through the preparation again and confirms the last step, which repeats the same request. As
   * that step calls this method anew, a valve that is still known leads through the same round
   * once more. Other failures pass straight on.
   */
  protected override async unlessKnown(teach: () => Promise<Reply>): Promise<Reply> {
    try {
      return await teach();
    } catch (error) {
      if (!(error instanceof KnownDevice)) throw error;
      await this._showDeleteDevice(error);
      await this.prepare();
      return this.step(this.stepOf(LAST), () => this.unlessKnown(teach));
    }
  }
  protected override request(): Promise<Reply> {
    // Unlike the parent, it hands wait() no text to show.
    return this.unlessKnown(() => this.wait(() => this.send(), null));
  }
  /** After "Cancel" it begins with the first step again. */
  protected override succeed(devices: DeviceRecord[]): Promise<void> {
    this.isPrepared = false;
    return super.succeed(devices);
  }
}
