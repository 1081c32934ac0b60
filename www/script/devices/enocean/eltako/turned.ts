/**
 * Where a step of a teach-in wants the rotary switches of the device, from top to bottom; "-" for those that don't matter.
 * Each has a picture, which is named by the positions. "~" stands for infinity.
 */
import type { TextKey } from '../../../texts/keys';

export const TURNED: Partial<Record<TextKey, string>> = {
  t_activate_eltako_telegram: 'CLR_-',
  t_activate_eltako_telegram_dali: 'CLR_-_-',
  t_eltako_rotary_switch: 'LRN_-',

  // Three switches: series 14 and 71
  t_learn_F4HK14_1: '4.5_LRN_-',
  t_learn_F4HK14_2: '-_LRN_-',
  t_learn_F4HK14_3: '0.5_AUTO1_H',
  t_learn_FHK14_1: '4.5_LRN_H',
  t_learn_FHK14_2: '-_LRN_-',
  t_learn_FHK14_3: '0.5_AUTO1_-',
  t_learn_FAE14_1: '4.5_LRN_-',
  t_learn_FAE14_2: '-_LRN_-',
  t_learn_FAE14_3: '0.5_PWM1_-',
  t_learn_FSB14_1: '-_LRN_-',
  t_learn_FSB14_2: '10_0_-',
  't_learn_FRS14-xx_1': '0_LRN_-',
  't_learn_FRS14-xx_2': '-_AUTO1_AUTO',
  t_learn_FUD14_1: 'PCT_LRN_MIN',
  t_learn_FUD14_2: '-_AUTO_MIN',
  t_learn_br71_dimmer_0: 'AUTO_LRN_-',
  t_learn_FSG14_1: 'X_LRN_-',
  t_learn_FMS14_1: '-_LRN_-',
  t_learn_FMS14_2: '-_AUTO_-',
  t_learn_F2L14_1: '1_LRN_-',
  t_learn_F2L14_2: '-_AUTO1_1',
  t_learn_eo_eltako_dali14_1: '-_-_GFVS',
  t_learn_eo_eltako_dali14_2: '-_-_AUTO',
  t_learn_eo_eltako_dali_1: '-_-_GFVS',
  t_learn_eo_eltako_dali_2: '-_-_AUTO',
  t_learn_eo_eltako_rgbw_0: '9_LRN_-',
  t_learn_eo_eltako_rgbw_1: '-_MIN_MAX',

  // Two switches: series 61
  t_learn_FHK61_1: 'LRN_4.5',
  t_learn_FHK61_2: 'LRN_-',
  t_learn_FHK61_3: '-_0.5',
  t_learn_FMS61NP_1: 'LRN_RT1',
  t_learn_FMS61NP_2: 'LRN_RT2',
  t_learn_FMS61NP_3: '2XS_-',
  t_learn_FMZ61_1: 'LRN_2',
  t_learn_FMZ61_2: 'RV_0.5S',
  t_learn_FSB61NP_1: 'GS1_-',
  t_learn_FSR61_1: 'ESV_~',
  t_learn_FUD61NPN_1: 'MIN_AUTO',
  t_learn_eo_fsr61va_1: 'LRN_40',
  t_learn_ftn61_1: 'LRN_20',
  t_learn_ftn61_2: 'LRN_1',
};
