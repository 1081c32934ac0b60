/** Switches and lights: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */
import { mhzModels } from './shading';

/**
 * The MHZ list stands here for m alone, and the shading table's MHZ row has every mark but 2 and
 * m, so no model gets it in both tables. Series 64 appears under two names, for 3 and m and for +,
 * E and e, with the same type br64. The table also decides the type: eA400 is switch4 here and
 * shutter2 among the shading, while eA200, eA210 and eA310 all become eAKTOR-S. FMS61 takes two
 * rows, from and till, because each has its own type. Labels after > have to match a brand row
 * above them.
 */
export const switches = `
2+3Eem. Elero: er
2+3Eem. Becker Centronic: bk/becker
2+3E... Brennenstuhl: b4
2+3E... Conrad: cr
..3..m. Eltako (Baureihe 64): br64
2+3E... > Elero
2+3Eem. FS20: fs20
2...... Eltako (Baureihe 14): ENOCEAN/eltako, subtype=eltako_switch, manufacturer=general, br=14
2...... Eltako (Baureihe 61): ENOCEAN/eltako, subtype=eltako_switch, manufacturer=general, br=61
2...... Eltako (Tippfunk): ENOCEAN/eltako
        - TF100L-230V: eltako_tf_switch
        - TF61L-230V: eltako_tf_switch
        - TF61R-230V: eltako_tf_switch
        - TF-TA65L: eltako_tf_switch
2+..... Fibaro: zwave2
2+3Eem. FRITZ!Box: fritz
.+.Ee.. Eltako: ENOCEAN/eltako, manufacturer=general
        - FSLA-230V: eltako_tf_switch, oldname=TF100L-230V
        - FSSA-230V: eltako_switch, br=61
        - FSVA-230V: eltako_switch, br=61
        - FSR12 (unidirektional): generic_switch
        - FASSA-230V: eltako_fassa
.+.Ee.. eltako_br_14: ENOCEAN/eltako, manufacturer=general [+E]
        - FSR14-2x / FSR14SSR: eltako_switch, br=14, manufacturer=general [e]
        - FSR14-4x / F4SR14-LED: eltako_switch, br=14, manufacturer=general [e]
        - FMS14 V1.1: eltako_relay, br=14
        - FMS14 V2.1: eltako_fms14_v2, br=14
        - F2L14: eltako_relay, br=14
...Ee.. - FSR14M-2x: eltako_fsr14m
.+.Ee.. eltako_br_61: ENOCEAN/eltako
        - eltako_fms61_from: eltako_fms61, manufacturer=general, br=61
        - eltako_fms61_till: eltako_relay2, manufacturer=general, br=61
        - FMZ61-230V: eltako_relay, manufacturer=general, br=61
        - FSR61-230V: eltako_switch, manufacturer=general, br=61
        - FSR61/8-24V UC: eltako_switch, manufacturer=general, br=61
        - FSR61NP-230V: eltako_switch, manufacturer=general, br=61
        - FTN61NP-230V: eltako_relay, manufacturer=general, br=61
.+.Ee.. eltako_br_62: ENOCEAN/eltako
        - FR62: eltako_tf_switch, manufacturer=general, br=62
        - FL62: eltako_tf_switch, manufacturer=general, br=62
.+.Ee.. eltako_br_64: br64
.+.Ee.. eltako_br_71: ENOCEAN/eltako
        - FSR71-2x: eltako_switch, manufacturer=general, br=71
        - FSR71-4x: eltako_switch, manufacturer=general, br=71
.+.Ee.. eltako_tippfunk: ENOCEAN/eltako
        - TF61L-230V: eltako_tf_switch, manufacturer=general
        - TF61R-230V: eltako_tf_switch, manufacturer=general
        - TF100L-230V: eltako_tf_switch
        - FTA55L / FTA65L / TF-TA55L / TF-TA65L: eltako_tf_switch, oldname=TF-TA65L
.+.Ee.. Eltako (Powerline): ENOCEAN/eltako, manufacturer=general
        - PL-SAM1L: eltako_pl_relay, br=pl
        - PL-SAM2L: eltako_pl_relay, br=pl
.+..... > Fibaro
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3E... Intertechno: it
.+3Eem. JUNG HOME: junghome
2+3Eem. Jung eNet Remote: enet, cloud
.+3Eemb Brix Quenlit 3: f3
.+3Eemb Brix Quenlit 3 (2 CH): f3, is2Ch
.....m. MHZ Sonnenschutz: mhz/mhz
${mhzModels}
..3E... Nobily: ny
2+.Ee.. Opus: ENOCEAN/opus
2...... - OPUS 1 / 55: f6-02-01, manufacturer=opus
.+.Ee.. - opus_bridge_switch1k: opus_bridge_switch1k, manufacturer=opus
.+.Ee.. - opus_bridge_switch2k: opus_bridge_switch2k, manufacturer=opus
2+3Eem. PCA: pe
2+3Eem. Philips hue: hue, cloud
2+3Eem. ROTO: bk/roto
        - radio_socket: switch, target=switch, manufacturer=bk
        - radio_receiver: switch, target=radio_receiver, manufacturer=bk
2+3Eem. RS2W: r2/rs2w
2+3E... Schalk Fx3: fx3/schalk
2+3E... Somfy RTS: rt/somfy
2+3E... Simu: rt/simu
2+3E... Trust: it
2+3Eem. WIR Elektronik: WR
        - eA200: eAKTOR-S
        - eA210: eAKTOR-S
        - eA310: eAKTOR-S
.+3Eem. - eA400: switch4
2+3Eem. other_device_ir_funk: ir_remote
`;

/**
 * Not everything here can be dimmed: TF61L-230V and FSR71-2x keep the switch types they have in
 * the switches table, so a lamp behind them can be listed as a light. FWWKW71L has three rows with
 * three types, one for kw, one for ww and one for both together. For Intertechno and Trust the
 * second level picks the kind, Dimmer giving dimmer and Fassung giving switch. FS20 needs
 * subtype=dimmer, since the same fs20 stands for shutters in the shading table and has no subtype
 * among the switches. Chromoflex 3 and Chromoflex Pro lead to cf3 and cf4, which the stored device
 * has in capitals.
 */
export const lights = `
2+3Eem. Barthelme: barthelme
        - Chromoflex 3: cf3
        - Chromoflex Pro: cf4
2+3Eem. Elero: er
2...... Eltako (Baureihe 14): ENOCEAN/eltako, subtype=eltako_dimmer, manufacturer=general, br=14
2...... Eltako (Baureihe 61): ENOCEAN/eltako, subtype=eltako_dimmer, manufacturer=general, br=61
2...... Eltako (Tippfunk): ENOCEAN/eltako
        - TF100D-230V: eltako_tf_dimmer
        - TF61D-230V: eltako_tf_dimmer
        - TF61L-230V: eltako_tf_switch
        - TF-DTB: eltako_dimmer_knob
        - TF-TA55DL: eltako_tf_dimmer
        - TF-TA65D: eltako_tf_dimmer
        - TF-TA65L: eltako_tf_switch
.+.Ee.. Eltako: ENOCEAN/eltako
        - FSUD-230V: eltako_fsud, manufacturer=general, br=plug
.+.Ee.. eltako_br_14: ENOCEAN/eltako
        - FSR14-2x / FSR14SSR: eltako_switch, manufacturer=general, br=14
        - FSR14-4x / F4SR14-LED: eltako_switch, manufacturer=general, br=14
        - FUD14: eltako_dimmer, manufacturer=general, br=14
        - FSG14/1-10V: eltako_dimmer, manufacturer=general, br=14
        - FDG14: eltako_dimmer, manufacturer=general, br=14
        - FRGBW14: eltako_frgbw14, manufacturer=general
.+.Ee.. eltako_br_61: ENOCEAN/eltako, br=61 [+E]
        - FUD61NPN-230V: eltako_dimmer, manufacturer=general, br=61
.+.Ee.. eltako_br_62: ENOCEAN/eltako
        - FD62NPN / FDG62: eltako_tf_dimmer, manufacturer=general, br=62
.+.Ee.. eltako_br_71: ENOCEAN/eltako
        - FSR71-2x: eltako_switch, manufacturer=general, br=71
        - FSR71-4x: eltako_switch, manufacturer=general, br=71
        - FUD71: eltako_dimmer, manufacturer=general, br=71
        - FRGBW71L: eltako_rgbw, manufacturer=general, br=71
        - FWWKW71L (kw): eltako_kw, manufacturer=general, br=71
        - FWWKW71L (ww): eltako_ww, manufacturer=general, br=71
        - FWWKW71L: eltako_wwkw, manufacturer=general, br=71
        - FSG71/1-10V: eltako_dimmer, manufacturer=general, br=71
        - FDG71: eltako_dimmer, manufacturer=general, br=71
.+.Ee.. eltako_tippfunk: ENOCEAN/eltako
        - TF100D-230V: eltako_tf_dimmer
        - TF61D-230V: eltako_tf_dimmer, manufacturer=general
        - TF61L-230V: eltako_tf_switch, manufacturer=general
        - TF-DTB55/ TF-DTB: eltako_dimmer_knob, oldname=TF-DTB
        - FTA55D / FTA65D / TF-TA55D / TF-TA65D: eltako_tf_dimmer, oldname=TF-TA65D
        - FTA55L / FTA65L / TF-TA55L / TF-TA65L: eltako_tf_switch, oldname=TF-TA65L
.+.Ee.. Eltako (Powerline): ENOCEAN/eltako, manufacturer=general
        - PL-SAMDU: eltako_pl_dimmer, br=pl
        - PL-SAMDR: eltako_pl_dimmer, br=pl
2+3Eem. FS20: fs20, subtype=dimmer
.+..... Fibaro: zwave2
.....m. > Elero
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3E... Intertechno: it/Intertechno
        - Dimmer: dimmer
        - Fassung: switch
.+3Eem. JUNG HOME: junghome
2+3Eem. Jung eNet Remote: enet, cloud
.+3Eemb Brix Quenlit 3: f3
.+3Eemb Brix Quenlit 3 (2 CH): f3, is2Ch
..3E... Nobily: ny
.+.Ee.. Opus: ENOCEAN/opus
        - opus_bridge_dimmer: opus_bridge_dimmer, manufacturer=opus
2+3Eem. Philips hue: hue, cloud
2+3Eem. RS2W: r2/rs2w
2+3E... Schalk Fx3: fx3/schalk
2+3E... Trust: it/Trust
        - Dimmer: dimmer
        - Fassung: switch
2...... Zigbee Lampen (USB-Stick): zigbee
2+3Eem. other_device_ir_funk: ir_remote
.+3Eem. FRITZ!Box: fritz
`;
