/** Detectors, buttons and meters: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */

export const smoke = `
2+.Ee.. Afriso: ENOCEAN/general
        - ASD 10: afriso_asd_10, manufacturer=afriso
2+.Ee.. Eltako: ENOCEAN/eltako
        - FRW-ws: f6-05-02, manufacturer=eltako, model=FRW-ws
2...... - TF-RWB: eltako_tf_smoke, manufacturer=eltako, model=TF-RWB
.+.Ee.. - FRWB / TF-RWB: eltako_tf_smoke, manufacturer=eltako, model=TF-RWB, oldname=TF-RWB
2+..... Fibaro: zwave2
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+.Ee.. Opus: ENOCEAN/opus
        - ASD 20: f6-05-02, manufacturer=opus
`;

/**
 * Afriso and Opus sensors share the types afriso_water_con and afriso_water_eco, and manufacturer
 * keeps them apart. FWS81 is listed under Eltako but has the same type and manufacturer as
 * Afriso's WaterSensor eco, so those two fields alone don't tell which of the two was chosen.
 */
export const water = `
2+.Ee.. Afriso: ENOCEAN/afriso
        - WaterSensor con: afriso_water_con, manufacturer=afriso
        - WaterSensor eco: afriso_water_eco, manufacturer=afriso
2+.Ee.. Eltako: ENOCEAN/eltako
        - FWS60: eltako_water_m3
        - FWS81: afriso_water_eco, manufacturer=afriso
2+..... Fibaro: zwave2
2+3Eem. Gardena: gardena, cloud
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
....e.. Internorm: in
2+.Ee.. Opus: ENOCEAN/opus
        - WaterSensor con: afriso_water_con, manufacturer=opus
        - WaterSensor eco: afriso_water_eco, manufacturer=opus
`;

/**
 * The dot in the first place keeps HomeMatic IP from the model marked 2, which is still offered
 * HomeMatic.
 */
export const rain = `
2+3Eem. HomeMatic: hm
.+3Eem. HomeMatic IP: hmip
`;

/**
 * A mark in brackets limits the value before it: FABH65S gets the subtype eltako_motion on 2, but
 * eltako_motion2_noBat on +, E and e. FBH65S has a value for 2 although the row above it leaves 2
 * out, which only makes sense if a blank mask follows the brand's 2+.Ee.. and not the neighbouring
 * row. The FBH65SB and FBH55SB rows appear once for each mode, since the mode decides the type,
 * and each oldname repeats the label of the row for 2 with the same mode and type.
 */
export const motion = `
2+3E... Conrad: cr
2+.Ee.. Eltako: ENOCEAN/eltako
        - FABH65S: subtype=eltako_motion [2], subtype=eltako_motion2_noBat [+Ee]
.+.Ee.. - FABH130: eltako_fabh130
.+.Ee.. - FBH65TF: eltako_fbh65tf
        - FBH65S: subtype=eltako_motion [2], subtype=eltako_motion2_noBat [+Ee], model=fbh65s
        - FBH65B: eltako_motion, model=fbh65b
        - FBH63AP: eltako_motion, model=fbh63ap
2...... - TF-BHSB-FBH: eltako_motion2
2...... - TF-BHSB-TF: eltako_tf_motion
2...... - TF-BSB55: eltako_tf_motion
.+.Ee.. - FBH65SB / TF-BHSB (FBH-Modus): eltako_motion2, oldname=TF-BHSB-FBH
.+.Ee.. - FBH55SB / TF-BHSB (FBH-Modus): eltako_motion2, oldname=TF-BHSB-FBH
.+.Ee.. - FBH65SB / TF-BHSB (TF-Modus): eltako_tf_motion, oldname=TF-BHSB-TF
.+.Ee.. - FBH55SB / TF-BHSB (TF-Modus): eltako_tf_motion, oldname=TF-BHSB-TF
.+.Ee.. - eltako_fb55b: eltako_tf_motion, oldname=TF-BSB55
.+.Ee.. - eltako_fb55b_v2: eltako_fb55b_v2
2+3Eem. FS20: fs20
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3E... Intertechno: it
2+3Eem. Jung eNet Remote: enet, cloud
.+.Ee.. Opus: ENOCEAN/opus
        - opus_sms_std: opus_sms_std, manufacturer=opus
        - opus_sms_aw: opus_sms_aw, manufacturer=opus
        - opus_sms_multifnc: opus_sms_multifnc, manufacturer=opus
2+3Eem. RS2W: r2/rs2w
2+3E... Trust: it
`;

/**
 * FIH65B is split over two rows, one for E and e and one for 2 and +, which together cover the
 * same models as the brand's row. Only the label differs: both give eltako_lux2 with
 * model=fih65b-wg. The FAH and TF modes of one device differ in type as well as model,
 * eltako_tf_lux against eltako_tf_input.
 */
export const brightness = `
2+3Eem. FS20: fs20
2+.Ee.. Eltako: ENOCEAN/eltako
        - FAH60: subtype=eltako_lux [2], subtype=eltako_tf_lux [+Ee], model=fah60
        - FAH60B: eltako_lux, model=fah60b
        - FAH65S: eltako_lux, model=fah65s
        - FIH65S: eltako_lux, model=fih65s
.+.Ee.. - FAH60B/FHD60SB/TF-AHDSB (FAH-Modus): eltako_tf_lux, model=tf-ahdsb-fah, oldname=TF-AHDSB-FAH
.+.Ee.. - FAH60B/FHD60SB/TF-AHDSB (TF-Modus): eltako_tf_input, model=tf-ahdsb-tf, oldname=TF-AHDSB-TF
...Ee.. - FIH55B / FIH65B: eltako_lux2, model=fih65b-wg
2+..... - FIH65B-wg: eltako_lux2, model=fih65b-wg
.+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3Eem. Jung eNet Remote: enet, cloud
`;

/**
 * One row and one type serve both FLGTF55 and FLGTF65. Eltako is the only brand here that isn't
 * offered on every model from 2 to m.
 */
export const sensors = `
.+.Ee.. Eltako: ENOCEAN/eltako
        - FLGTF55 / FLGTF65: eltako_flgtf
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3Eem. Jung eNet Remote: enet, cloud
2+3Eem. uHoo: uhoo, cloud
`;

/**
 * No mask here begins with 2, so that model is offered no meters. Four Eltako meters share the
 * type eltako_f3z14d and differ by br, which is 14 for F3Z14D and FWZ14-65A and 12 for FSS12-12V
 * and FWZ12-65A.
 */
export const meters = `
.+3Eem. HomeMatic: hm
.+3Eem. Homematic IP Cloud: hmcloud, cloud
.+3Eem. HomeMatic IP: hmip
.+.Ee.. Eltako: ENOCEAN/eltako
        - FSVA-230V: eltako_fsva, br=61
        - F3Z14D: eltako_f3z14d, br=14
        - FSS12-12V: eltako_f3z14d, br=12
        - FWZ14-65A: eltako_f3z14d, br=14
        - FWZ12-65A: eltako_f3z14d, br=12
        - FSR61VA-10A: eltako_fsr61va, br=61
        - FSDG14: eltako_fsdg14, br=14
        - DSZ14: eltako_powermeter, br=14
        - DSZ14DRSZ: eltako_dsz14drsz, br=14
`;

/**
 * The digit in eltako_button1, 2 and 4 doesn't follow the button count in the label: FT55 (1
 * Button) is eltako_button2 and FT55 (2 Button) is eltako_button4. The model marked 2 picks its
 * device by product name, while +, E and e get three rows by channel count. F6T65B has three
 * types, for its TF, plain and encrypted forms, so these rows can't be merged. The row with >
 * names a brand listed further up in this table, and that label must keep its spelling. TF-DTB as
 * an oldname matches a row for 2 in the lights table, not in this one.
 */
export const buttons = `
2+.Ee.. Eltako: ENOCEAN/eltako
2...... - F1FT65 (1 CH): eltako_button1
2...... - F4T65 (1 Button): eltako_button2
2...... - F4T65 (2 Button): eltako_button4
2...... - FMH2: eltako_button2
2...... - FMH4: eltako_button4
2...... - FMT55/2: eltako_button2
2...... - FMT55/4: eltako_button4
2...... - FT4F (2 Button): eltako_button4
2...... - FT4F (1 Button): eltako_button2
2...... - FT55 (2 Button): eltako_button4
2...... - FT55 (1 Button): eltako_button2
.+.Ee.. - eltako_button_channel_1: eltako_button1
.+.Ee.. - eltako_button_channel_2: eltako_button2
.+.Ee.. - eltako_button_channel_4: eltako_button4
.+.Ee.. - F6T65B / TF-F6T65B: eltako_tf_f6t, oldname=TF-F6T65B
.+.Ee.. - F6T65B: eltako_f6t, oldname=F6T65B
.+.Ee.. - f6t65b_encrypted: eltako_sec_button6
.+.Ee.. - FDT65B / TF-DTB: eltako_dimmer_knob, oldname=TF-DTB
        - FZS65: eltako_fzs
2...... - TF-1FT: eltako_button1
2...... - TF-2ZT: eltako_button2
2...... - TF-2ZT55: eltako_button2
2...... - TF-4FT: eltako_button4
2...... - TF-4FT55: eltako_button4
2...... - TF-4PT: eltako_button4
2...... - TF-4PT55: eltako_button4
2...... - TF-F6T65B: eltako_tf_f6t
2...... - TF-WTB: eltako_button1
2...... - F6T65B: eltako_f6t
2+3Eem. HomeMatic: hm
2+3Eem. HomeMatic IP: hmip
2+3E... Intertechno: it
....e.. > Eltako
2+3Eem. Jung eNet Remote: enet, cloud
.+3Eemb Brix Quenlit 3: f3, subtype=button2, is2Ch
.+3Eemb Brix Quenlit 3 (Mini): f3
.+.Ee.. Opus: ENOCEAN/opus
        - OPUS 1 / 55: f6-02-01, manufacturer=opus
2+3Eem. RS2W: r2/rs2w
2+3Eem. WIR Elektronik: WR
        - FB-9: fb-9
`;

/**
 * Each card switch has a type of its own and also sets model, which is its label in lower case.
 */
export const keycards = `
2+.Ee.. Eltako: ENOCEAN/eltako
        - FKC: eltako_fkc, model=fkc
        - FKF: eltako_fkf, model=fkf
`;
