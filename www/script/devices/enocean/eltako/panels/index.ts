/** Which panel a kind of Eltako device is tried out with. Kinds that aren't here show nothing. */
import { spread } from '../../../choice';
import {
  MEltakoAlarmTestView,
  MEltakoBlindTestView,
  MEltakoDimmerTestView,
  MEltakoEnergySwitchTestView,
  MEltakoHeaterTestView,
  MEltakoSwitchTestView,
} from './actuators';
import type { MEltakoBaseTestView } from './base';
import { MEltakoFgtzTestView } from './garage';
import { MEltakoButtonTestView, MEltakoSensorTestView } from './sensors';

/**
 * Maps each kind to a class, not to a finished panel; whoever looks one up makes it with the
 * device and, if there is one, its catalog item. Several kinds share a class, which then tells
 * them apart by the device's data: heaters choose their state and command that way, alarms their
 * buttons, sensors their row in a table of their own. A new kind of sensor therefore needs an
 * entry there too, or it gets a stand-by picture and no words. The task line above the controls
 * comes from the base's table, with a general text for kinds it doesn't list.
 */
export const panels = spread<typeof MEltakoBaseTestView>({
  'eltako_blind eltako_tf_blind eltako_pl_blind': MEltakoBlindTestView,
  'eltako_switch eltako_tf_switch generic_switch eltako_relay eltako_relay2 eltako_pl_relay': MEltakoSwitchTestView,
  'eltako_fms14_v2 eltako_fms61 eltako_fassa eltako_fsva eltako_fsr61va': MEltakoSwitchTestView,
  eltako_fsr14m: MEltakoEnergySwitchTestView,
  'eltako_dimmer eltako_tf_dimmer eltako_pl_dimmer eltako_rgbw eltako_wwkw eltako_ww eltako_kw': MEltakoDimmerTestView,
  'eltako_fsud eltako_frgbw14': MEltakoDimmerTestView,
  'a5-20-04 a5-20-01 eltako_ftr78s eltako_pl_samtemp eltako_futh eltako_futh_old': MEltakoHeaterTestView,
  'eltako_ftaf eltako_fhk eltako_fhk_old ot_rtronic_rt_b': MEltakoHeaterTestView,
  'eltako_tf_alarm eltako_siren': MEltakoAlarmTestView,
  eltako_fgtz: MEltakoFgtzTestView,
  'eltako_fzs eltako_f6t eltako_button1 eltako_button2 eltako_button4 eltako_sec_button6': MEltakoButtonTestView,
  'f6-05-02 eltako_fkc eltako_fkf eltako_heat eltako_contact eltako_tf_contact eltako_tf_smoke': MEltakoSensorTestView,
  'eltako_motion eltako_motion2 eltako_motion2_noBat eltako_tf_motion eltako_fabh130': MEltakoSensorTestView,
  'eltako_lux eltako_lux2 eltako_tf_lux eltako_water_m3 eltako_tf_input eltako_tf_thermo': MEltakoSensorTestView,
  'a5-14-0a a5-14-09 d5-00-01 f6-10-00 a5-04-02 a5-04-03 eltako_dimmer_knob': MEltakoSensorTestView,
  'eltako_f3z14d_ec eltako_f3z14d_gc eltako_f3z14d_wc eltako_powermeter eltako_dsz14drsz eltako_fsdg14':
    MEltakoSensorTestView,
});
