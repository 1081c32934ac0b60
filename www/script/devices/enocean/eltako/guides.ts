/** What Eltako's devices need to be taught in: an instruction for each step, by model or else by the device's kind. */
import type { TextKey } from '../../../texts/keys';
import { type Filler, type Markup, text } from '../../../ui/markup';
import type { CatalogItem } from '../../catalogs/items';
import { spread } from '../../choice';

/** A text, or one with values to fill in. */
type Line = TextKey | readonly [key: TextKey, value: Filler | Record<string, Filler>];

/** What the instructions say about the device that is taught in. */
export interface About {
  model: string;
  /** Of a meter that has several. */
  channel: string;
}

export interface Guide {
  steps: readonly (Line | ((about: About) => Line))[];
  /** What to do on the device while the gateway listens. */
  search?: TextKey;
  /** What to do before the device's address is typed, where that is another thing than the step's. */
  typed?: Line;
  /** Steps that show something else than the device. */
  pictures?: Record<number, string>;
}

const BUS: Line = ['t_check_br14_address', 2];
const FEEDBACK = 't_activate_eltako_telegram';
const SWITCH = 't_eltako_rotary_switch';
export const POWERLINE = 't_learn_eo_eltako_powerline_hint';

const OPEN = 't_learn_eo_open_and_set_jumper';
const PRESS = 't_learn_eo_eltako_press_learnbtn';
const MAGNET = 't_learn_eo_eltako_magnet';
const HOLD = 't_learn_eo_eltako_hold_magnet';

const one = (step: Line, search?: TextKey): Guide => ({ steps: [step], search });
const steps = (...lines: Guide['steps']): Guide => ({ steps: lines });
const bus = (...lines: Guide['steps']): Guide => ({ steps: [BUS, ...lines], pictures: { 0: 'fam14' } });
const METER = { typed: 't_learn_eo_with_address' } as const;
const relay = (channels: string): Line[] => [['t_learn_FRS14-xx_1', channels], 't_learn_FRS14-xx_2'];
const plug = (key: TextKey, button = 'ON/OFF'): Line => [key, { '%d': button }];

/** Models in capitals, and kinds for all others. */
const GUIDES: Record<string, Guide> = {
  // Sensors send a telegram after "CONTINUE"; actuators wait for the gateway's in their learn mode.
  'TF100D-230V TF100L-230V': one('t_learn_eo_intermediate_plug_learnmode'),
  'TF-BSB55 TF-FTSB TF-BHSB-FBH': one(OPEN, PRESS),
  'TF-BHSB-TF': one('t_learn_eo_open_and_set_jumper_bhsb_tf', PRESS),
  'TF-TRSB-FHK TF-TRSB55-FHK TF-TRHB-FHK TF-TRHB55-FHK': one(['t_learn_eo_eltako_trsb', 1], 't_learn_by_btn_action'),
  'TF-TRSB-TF61 TF-TRSB55-TF61 TF-TRHB-TF61 TF-TRHB55-TF61': one(
    ['t_learn_eo_eltako_trsb', 2],
    't_learn_by_btn_action',
  ),
  'TF-AHDSB-TF': one('t_learn_eo_eltako_magnet2_tf_ahdsb_tf', 't_learn_eo_eltako_hold_magnet_tf_ahdsb_tf'),
  'TF-AHDSB-FAH': one('t_learn_eo_eltako_magnet2_tf_ahdsb_fah', 't_learn_eo_eltako_hold_magnet_tf_ahdsb_fah'),
  'FTK FABH65S FBH65S': one(MAGNET, HOLD),
  'FFGB-HG': one('t_learn_eimsig', 't_learn_eimsig_action'),
  'FTKB-HG': one('t_learn_maco', 't_learn_maco_action'),
  'TF-IUS': one('t_learn_eo_eltako_ius_learnmode'),
  'FCO2TF FLGTF55': one('t_learn_fws61', 't_search_eo_eltako_power'),
  'FSTAP-AL/SZ': one('t_learn_eo_eltako_fstap', 't_search_eo_eltako_fstap'),
  FFT60SB: one('t_learn_eo_eltako_fft60sb'),
  FTR78S: one('t_learn_eo_eltako_ftr78s'),
  FBH65TF: one('t_learn_eo_eltako_fbh65tf', HOLD),
  generic_switch: one('t_learn_eo_eltako_generic_switch'),
  'eltako_fkc eltako_fkf': one('t_learn_eo_fkc', 't_learn_eo_fkc_insert_card'),
  'f6-10-00': one('t_learn_eo_eltako_fgb', HOLD),
  'eltako_button1 eltako_button2 eltako_button4': one('t_learn_eo_eltako_btn', 't_learn_eo_eltako_press_btn'),
  'eltako_motion a5-14-09 eltako_lux eltako_lux2 d5-00-01': one(MAGNET, HOLD),
  eltako_tf_lux: one('t_learn_eo_eltako_magnet2', HOLD),
  eltako_dimmer_knob: one('t_learn_eo_eltako_dtb', 't_learn_eo_eltako_dtb_lrn'),
  'a5-14-0a eltako_fzs eltako_contact eltako_tf_contact': one('t_learn_eo_eltako_btn', 't_learn_eo_eltako_use_device'),
  'eltako_heat eltako_tf_smoke': one('t_learn_eo_heat', PRESS),
  'f6-05-02 eltako_thermo eltako_ftr65hb eltako_water_m3': one('t_learn_eo_eltako_press_btn2', PRESS),
  'eltako_tf_switch eltako_tf_dimmer eltako_tf_blind': one('t_learn_eo_eltako_device_learnmode'),
  eltako_tf_alarm: one('t_learn_eo_eltako_alarm_learnmode'),
  'a5-20-01': one('t_learn_eo_fks-sv', 't_search_eo_fks-sv'),
  'a5-20-04': steps(
    't_learn_eo_eltako_tf_fks_1',
    't_learn_eo_eltako_tf_fks_2',
    't_learn_eo_eltako_tf_fks_3',
    't_learn_eo_eltako_tf_fks_4',
  ),

  // Series 14, on the bus of a FAM14
  'FSR14-2X': bus(...relay('1-2')),
  'FSR14-4X': bus(...relay('1-4')),
  'FSR14M-2X': bus(...relay('1-2')),
  FUD14: bus('t_learn_FUD14_1', 't_learn_FUD14_2'),
  FSB14: bus('t_learn_FSB14_1', 't_learn_FSB14_2'),
  'FSG14/1-10V': bus('t_learn_FSG14_1', 't_learn_FSG14_2'),
  FMS14: bus('t_learn_FMS14_1', 't_learn_FMS14_2'),
  F2L14: bus('t_learn_F2L14_1', 't_learn_F2L14_2'),
  FDG14: bus('t_learn_eo_eltako_dali14_1', 't_learn_eo_eltako_dali14_2'),
  FRGBW14: bus('t_learn_frgbw14_1', 't_learn_frgbw14_2'),
  FHK14: bus('t_learn_FHK14_1', 't_learn_FHK14_2', 't_learn_FHK14_3'),
  F4HK14: bus('t_learn_F4HK14_1', 't_learn_F4HK14_2', 't_learn_F4HK14_3'),
  'FAE14LPR FAE14SSR': bus('t_learn_FAE14_1', 't_learn_FAE14_2', 't_learn_FAE14_3'),
  'DSZ14 DSZ14DRSZ': { ...bus('t_learn_dsz14_1'), ...METER },
  'FWZ14-65A': { ...bus('t_learn_fwz14_1'), ...METER },
  FSDG14: { ...bus('t_learn_fsdg14_1'), ...METER },
  F3Z14D: {
    ...METER,
    pictures: { 0: 'fam14' },
    steps: [
      ['t_check_br14_address', 9],
      ({ channel }) => (channel === '1' ? 't_learn_f3z14d_1' : ['t_learn_f3z14d_channel_1', `Z${channel}`]),
      ({ channel }) => ['t_learn_f3z14d_instruction', `Z${channel}`],
    ],
    search: 't_learn_f3z14d_search',
  },

  // Series 61 and plugs, whose actuators have to be told to confirm
  FMS61: {
    ...steps(FEEDBACK, 't_learn_FMS61NP_1', 't_learn_FMS61NP_2', 't_learn_FMS61NP_3'),
    typed: 'eltako_no_tf_head_1',
  },
  'FMZ61-230V': steps(FEEDBACK, 't_learn_FMZ61_1', 't_learn_FMZ61_2'),
  'FSB61NP-230V': steps(FEEDBACK, SWITCH, 't_learn_FSB61NP_1'),
  'FSR61-230V FSR61/8-24V FSR61NP-230V': steps(FEEDBACK, SWITCH, 't_learn_FSR61_1'),
  'FUD61NPN-230V': steps(FEEDBACK, SWITCH, 't_learn_FUD61NPN_1'),
  'FTN61NP-230V': steps(SWITCH, 't_learn_ftn61_1', 't_learn_ftn61_2', 't_learn_ftn61_instruction'),
  'FSR61VA-10A': {
    ...steps(FEEDBACK, 't_learn_eo_fsr61va_1', 't_learn_eo_fsr61va_2'),
    typed: 't_learn_eo_fsr61va_address',
  },
  'FHK61 FHK61U FHK61SSR': steps(FEEDBACK, 't_learn_FHK61_1', 't_learn_FHK61_2', 't_learn_FHK61_3'),
  'FSVA-230V': {
    ...steps(
      plug('t_activate_eltako_telegram_plugs'),
      plug('t_learn_eo_eltako_fsva_1'),
      plug('t_learn_eo_eltako_plugs_2'),
    ),
    typed: 't_learn_eo_eltako_fsva_address',
  },
  'FSSA-230V FSUD-230V': steps(
    plug('t_activate_eltako_telegram_plugs'),
    plug('t_learn_eo_eltako_plugs_1'),
    plug('t_learn_eo_eltako_plugs_2'),
  ),
  'FSHA-230V': steps(
    plug('t_activate_eltako_telegram_plugs', 'AUTO/'),
    't_learn_eo_fsha_1',
    't_learn_eo_fsha_2',
    't_learn_eo_fsha_3',
  ),
  'FASSA-230V': steps('t_learn_eo_fassa_1', 't_learn_eo_fassa_2'),
  'FGTZ-230V': {
    ...steps('t_learn_eo_fgtz_info', 't_learn_eo_fgtz_1', 't_learn_eo_fgtz_2'),
    pictures: { 2: 'ftke' },
  },

  // Series 71
  'FSR71-2X': steps(...relay('1-2')),
  'FSR71-4X': steps(...relay('1-4')),
  FUD71: steps('t_learn_FUD14_1', 't_learn_FUD14_2'),
  FSB71: steps('t_learn_FSB14_1', 't_learn_FSB14_2'),
  'FSG71/1-10V': steps('t_learn_br71_dimmer_0', 't_learn_br71_dimmer_1'),
  FDG71: steps('t_activate_eltako_telegram_dali', 't_learn_eo_eltako_dali_1', 't_learn_eo_eltako_dali_2'),
  'FRGBW71L FWWKW71L': steps('t_learn_eo_eltako_rgbw_0', 't_learn_eo_eltako_rgbw_1'),

  // Actuators on the power line, behind a gateway of their own
  'PL-SAM2 PL-SAMDU PL-SAMDR PL-SAMTEMP': steps(
    POWERLINE,
    plug('t_learn_eo_eltako_powerline_1', 'GFVS'),
    't_learn_eo_eltako_powerline_2',
  ),
  'PL-SAM1L': steps(POWERLINE, plug('t_learn_eo_eltako_powerline_1', 'RT'), 't_learn_eo_eltako_powerline_2'),
  'PL-SAM2L': steps(
    POWERLINE,
    't_learn_eo_eltako_powerline_relay2_1',
    't_learn_eo_eltako_powerline_relay2_2',
    't_learn_eo_eltako_powerline_relay2_3',
    't_learn_pl-sam2l_special_hint_0',
    't_learn_pl-sam2l_special_hint_1',
  ),

  // Others that the user leads through several steps, or whose address he types
  'FSS12-12V': { ...one('t_learn_ffs14_1'), ...METER },
  'FWZ12-65A': { ...steps(({ model }) => ['t_learn_eo_energy_meter_1', model]), ...METER },
  'FWS61-24V FABH130': one('t_learn_fws61'),
  FTAF55D: steps('t_learn_eo_ftaf'),
  FUTH: steps(({ model }) => ['eltako_futh_hint', model], 't_learn_eo_eltako_futh'),
  FTR86B: steps(
    't_learn_eo_ftr86b_1',
    't_learn_eo_ftr86b_2',
    't_learn_eo_ftr86b_3',
    't_learn_eo_ftr86b_4',
    't_learn_eo_ftr86b_5',
    't_learn_eo_ftr86b_6',
    't_learn_eo_ftr86b_7',
  ),
  eltako_fb55b_v2: one(OPEN),
  /** Whole series of the K2+, which names no models. */
  ELTAKO: steps('eltako_no_tf_head_1', 'eltako_no_tf_head_2'),
};
const GENERAL = one('t_learn_general');
const guides = spread(GUIDES);

/** A model's name begins with its code, in every language. Some devices have the texts and pictures of their forerunner. */
export const codeOf = ({ text: name, oldname = name }: CatalogItem): string =>
  oldname.trim().split(' ')[0]?.toUpperCase() ?? '';

export const guideOf = (item: CatalogItem, kind = item.subtype): Guide =>
  guides.get(codeOf(item)) ?? guides.get(kind ?? '') ?? GENERAL;

export function instructionOf(line: Guide['steps'][number], about: About): Markup {
  const [key, ...values] = [typeof line === 'function' ? line(about) : line].flat() as [TextKey, ...Filler[]];
  return text(key, ...values);
}
