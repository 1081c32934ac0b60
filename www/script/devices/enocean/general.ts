/**
 * Teaches in what needs nothing but its own telegram: sensors, handles and buttons of Opus, Afriso, Eimsig, Maco and
 * Hoppe. Opus's actuators are taken over by the code on them.
 */
import type { Params, Reply } from '../../core/gateway';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { spread } from '../choice';
import { type NewDevice, nameOfKind } from '../kit/learn';
import { readOpusCode } from './labels';
import { remoteCommissioningENOCEAN } from './requests';
import { EnOceanScreen } from './teachin';

/** What to do before "CONTINUE", what to do after it, and that button's text where it is another. */
type Words = readonly [learn: TextKey, search: TextKey, button?: TextKey];

const BY_TRIGGER: Words = ['t_learn_eo_general', 't_learn_eo_general_action'];
const BY_BUTTON: Words = ['t_learn_by_btn', 't_learn_by_btn_action'];
const BY_CODE: Words = ['t_learn_by_qr_code', 't_learn_generic_press_learnbtn'];

/** By manufacturer, and by subtype where its devices differ; "" stands for all others. */
const WORDS: Record<string, Record<string, Words>> = {
  'eltako afriso': { afriso_water_eco: BY_TRIGGER, '': BY_BUTTON },
  eimsig: { '': ['t_learn_eimsig', 't_learn_eimsig_action'] },
  maco: {
    'a5-14-01': ['t_learn_maco_etronic', 't_learn_maco_etronic_action', 'continue'],
    '': ['t_learn_maco', 't_learn_maco_action', 'continue'],
  },
  opus: {
    'f6-05-02 d5-00-01 afriso_water_con a5-10-03 opus_sms_std opus_sms_aw opus_sms_multifnc': BY_BUTTON,
  },
};
/**
 * A key holds one or more names divided by spaces, and only a whole name matches. "afriso" finds
 * the row "eltako afriso"; a name that stands nowhere gets the row "", or undefined where the
 * table has none.
 */
const of = <T>(table: Record<string, T>, name: string): T | undefined =>
  Object.entries(table).find(([names]) => names.split(' ').includes(name))?.[1] ?? table[''];

/** What the devices look like: pictures below "images/vendors/enocean". */
const FORMS = spread({
  'd5-00-01 a5-14-01 a5-14-09 a5-14-0a': 'contact',
  'f6-10-00 hoppe_door': 'handle',
  'afriso_water_con afriso_water_eco': 'water',
  'f6-05-02 afriso_asd_10': 'smoke',
  'a5-04-01 a5-04-03 a5-10-03 a5-10-12': 'thermostat',
  'opus_sms_std opus_sms_aw opus_sms_multifnc': 'motion',
  'a5-09-08 a5-09-09': 'air',
  'f6-02-01': 'button4',
});

/**
 * These subtypes are taught in by a code and sent with a request of their own, so the list decides
 * on words, pictures and sending alike.
 */
const BRIDGES = ['opus_bridge_switch1k', 'opus_bridge_switch2k', 'opus_bridge_dimmer', 'opus_bridge_blind'];
const TWO_CHANNELS = 'opus_bridge_switch2k';

export class MAddEnOceanGeneralDeviceView extends EnOceanScreen {
  /**
   * The fields from here on build on one another and must keep their order: manufacturer and
   * isByCode decide the words, and the words supply the three texts below.
   */
  private readonly manufacturer = this.item.manufacturer ?? this.vendor;
  private readonly isByCode = !!this.item.qr || BRIDGES.includes(this.item.subtype ?? '');
  /**
   * A manufacturer without a row, such as "hoppe", ends at BY_TRIGGER, and so does an Opus subtype
   * that its row doesn't list.
   */
  private readonly words = this.isByCode
    ? BY_CODE
    : (of(of(WORDS, this.manufacturer) ?? {}, this.item.subtype ?? '') ?? BY_TRIGGER);
  protected override readonly instruction = this.words[0];
  protected override readonly waiting = this.words[1];
  protected override readonly startText = this.words[2] ?? 'start';
  protected override readonly qrCodes = this.isByCode
    ? { vendor: 'opus', read: (code: string) => readOpusCode(code, this.item.subtype) }
    : undefined;

  protected override getLearnPictures(): readonly string[] {
    // A device that is taught in by code gets no picture here, nor does a subtype that FORMS
    // lacks.
    const form = this.isByCode ? undefined : FORMS.get(this.item.subtype ?? '');
    return form ? [`./images/vendors/enocean/${form}.png`] : [];
  }

  protected override get helpVendor(): string {
    return this.manufacturer;
  }
  protected override get helpModel(): string | null | undefined {
    return this.item.model ?? this.item.target;
  }
  protected override get defaultName(): string {
    const category = this.label?.category ?? this.item.category;
    // With the vendor "eltako" the name starts with that, even if the item gives another
    // manufacturer.
    const maker = this.vendor === 'eltako' ? this.vendor : this.manufacturer;
    return `${maker} ${nameOfKind(category)}`;
  }

  protected override send(): Promise<Reply> {
    // Only bridges take the other request; its parameters come from the same method, which adds
    // the label's data for them.
    if (!BRIDGES.includes(this.subtype ?? '')) return super.send();
    return remoteCommissioningENOCEAN(this.gateway, this.parameters());
  }
  protected override parameters(): Params {
    const { address: adr, key: code } = this.label ?? {};
    const isBridge = BRIDGES.includes(this.subtype ?? '');
    // The label's address and key go along for bridges only, and each only when it is there, since
    // spreading an empty value adds no field. Without a label the parameters are those of the base
    // class.
    return { ...super.parameters(), ...(isBridge && { ...(adr && { adr }), ...(code && { code }) }) };
  }
  protected override records(result: Reply, index: number): NewDevice[] {
    const devices = super.records(result, index);
    if (this.subtype !== TWO_CHANNELS) return devices;
    // The channel's number keeps the names of the two apart: index 0 adds 1, index 1 adds 2.
    return devices.map((device) => ({ ...device, name: `${device.name} ${text('channel')} ${index + 1}` }));
  }
}
