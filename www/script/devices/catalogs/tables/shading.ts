/** Blinds, shutters, awnings and curtains: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */

/** One gateway model lists these among its switches. */
export const mhzModels = `\
        - roller: target=roller
        - double_roller: target=double_roller
        - pleated: target=pleated
        - honey: target=honey
        - horizontal_blind: target=blind
        - raff_roller: target=roman
        - vertical_blind: target=lamella_rail
        - rail: target=curtain
.+3E... - Solix: target=roller
        - ZIP: target=roller
        - shading_system: target=roller
        - ext_raffstore: target=blind
        - s_Onro: target=shutter
        - awning: target=awning
        - window_awning: target=roller
        - shutter: target=shutter
        - Case: target=roller
        - flyscreen: target=flyscreen`;

/**
 * Erfal and JAB products appear once for each drive, and type on the product's row names the radio
 * system: M-Basis is shutter with type=rt as RTS, blind with type=erfal as eAccu, and ip_blind
 * with type=hmip as HmIP. Most RTS and eAccu rows have the mask .+3E..., while HmIP rows leave it
 * blank under a brand row that also has e and m. The drive's kind alone doesn't say what hangs at
 * the window, so target does: blind may go with roller, pleated or honey. The MHZ rows are
 * inserted as text, so mhzModels must neither start nor end with a line break.
 */
export const shading = `
2+3Eem. Becker Centronic: bk/becker
2...... Brel B: bl
.+.Ee.. Becker EnOcean: ENOCEAN/becker, subtype=becker_motor, target=shutter [+E]
2+3E... Brel M: dy
.+3E... Brel: bl/brel
        - Brel B: blind, type=bl, target=roller
        - BLE24TD: top_down_bottom_up, type=bl, target=tdbu
.+3E... Motion Blinds: cl/coulisse
        - Roller Blind: blind, type=cl, target=roller
        - Venetian: venetian, type=cl, target=blind
        - Honey Comb: blind, type=cl, target=honey
        - Top-Down - Bottom-up: top_down_bottom_up, type=cl, target=tdbu
2+3Eem. Elero: er
2...... Eltako (Baureihe 14): ENOCEAN/eltako, subtype=eltako_blind, manufacturer=general, br=14
2...... Eltako (Baureihe 61): ENOCEAN/eltako, subtype=eltako_blind, manufacturer=general, br=61
2...... Eltako (Tippfunk): ENOCEAN/eltako
        - TF61J-230V: eltako_tf_blind
        - TF-TA65J: eltako_tf_blind
.+.Ee.. Eltako FRM60: ENOCEAN/elero, subtype=elero_R10, manufacturer=elero
.+.Ee.. eltako_br_14: ENOCEAN/eltako
        - FSB14: eltako_blind, manufacturer=general, br=14
.+.Ee.. eltako_br_61: ENOCEAN/eltako
        - FSB61NP-230V: eltako_blind, manufacturer=general, br=61
.+.Ee.. eltako_br_62: ENOCEAN/eltako
        - FJ62NP: eltako_tf_blind, manufacturer=general, br=62
.+.Ee.. eltako_br_71: ENOCEAN/eltako
        - FSB71: eltako_blind, manufacturer=general, br=71
.+.Ee.. eltako_tippfunk: ENOCEAN/eltako
        - TF61J-230V: eltako_tf_blind, manufacturer=general
        - FTA55J / FTA65J / TFD-TA55J / TFD-TA65J: eltako_tf_blind, oldname=TF-TA65J
.+.Ee.. Eltako (Powerline): ENOCEAN/eltako, manufacturer=general
        - PL-SAM2: eltako_pl_blind, br=pl
.+3E... Erfal Plissees / Wabenplissees: rt/erfal
        - Plissee eAccu: blind, type=erfal, target=pleated
...E... - Plissee RTS: shutter, type=rt, target=pleated
        - ESM5 TD: top_down_bottom_up, type=bl, target=tdbu
.+3Eem. Erfal Insektenschutz: rt/erfal
.+3E... - Rollo ER1/ER2 RTS: shutter, type=rt, target=flyscreen
.+3E... - Rollo ER1/ER2 eAccu: blind, type=erfal, target=flyscreen, unidirectional
        - Rollo ER1/ER2 HmIP: blind, type=hmip, target=flyscreen
.+3Eem. Erfal Jalousien: hmip/erfal
.+3E... - Maxi Line Plus RTS: jalousie, type=rt, target=blind
.+3E... - Maxi Line Plus eAccu: venetian, type=erfal, unidirectional
        - Maxi Line Plus HmIP: blind, type=hmip, target=blind
.+3E... - Basic Line RTS: jalousie, type=rt, target=blind
.+3E... - Basic Line eAccu: venetian, type=erfal
.+3E... - MegaView RTS: jalousie, type=rt, target=blind
.+3E... - MegaView eAccu: venetian, type=erfal
.+3Eem. Erfal Rollos / Doppelrollos / Raffrollos: rt/erfal
.+3E... - L Trägerprofil Doppelrollo RTS: shutter, type=rt, target=double_roller
.+3E... - L Trägerprofil Doppelrollo eAccu: blind, type=erfal, target=double_roller
        - L Trägerprofil Doppelrollo HmIP: ip_blind, type=hmip, target=double_roller
.+3E... - L Trägerprofil RTS: shutter, type=rt, target=roller
.+3E... - L Trägerprofil eAccu: blind, type=erfal, target=roller
        - L Trägerprofil HmIP: ip_blind, type=hmip, target=roller
.+3E... - M-Basis RTS: shutter, type=rt, target=roller
.+3E... - M-Basis eAccu: blind, type=erfal, target=roller
        - M-Basis HmIP: ip_blind, type=hmip, target=roller
.+3E... - M Trägerprofil RTS: shutter, type=rt, target=roller
.+3E... - M Trägerprofil eAccu: blind, type=erfal, target=roller
        - M Trägerprofil HmIP: ip_blind, type=hmip, target=roller
.+3E... - M-Kassette R76 E75 RTS: shutter, type=rt, target=roller
.+3E... - M-Kassette R76 E77 eAccu: blind, type=erfal, target=roller
        - M-Kassette R76 E78 HmIP: ip_blind, type=hmip, target=roller
.+3E... - L-Kassette E100 RTS: shutter, type=rt, target=roller
.+3E... - L-Kassette E102 eAccu: blind, type=erfal, target=roller
        - L-Kassette E103 HmIP: ip_blind, type=hmip, target=roller
.+3E... - L-Basis RTS: shutter, type=rt, target=roller
.+3E... - L-Basis eAccu: blind, type=erfal, target=roller
        - L-Basis HmIP: ip_blind, type=hmip, target=roller
.+3E... - XL-Basis RTS: shutter, type=rt, target=roller
.+3E... - XL-Basis eAccu: blind, type=erfal, target=roller
        - XL-Basis HmIP: ip_blind, type=hmip, target=roller
.+3E... - XL-Kassette E117 R120 RTS: shutter, type=rt, target=roller
.+3E... - XL-Kassette E117 R122 eAccu: blind, type=erfal, target=roller
        - XL-Kassette E117 R123 HmIP: ip_blind, type=hmip, target=roller
.+3E... - XL-Trägerprofil RTS: shutter, type=rt, target=roller
.+3E... - XL-Trägerprofil eAccu: blind, type=erfal, target=roller
        - XL-Trägerprofil HmIP: ip_blind, type=hmip, target=roller
        - Raffrollo eAccu: blind, type=erfal, target=roman
.+3E.m. - Raffrollo RTS: shutter, type=rt, target=roman
.+3Eem. Erfal Lamellen: hmip/erfal
        - Lamelle 24V HmIp: ip_jalousie, type=hmip, target=lamella
.+3E... - Lamelle 24V RTS: jalousie, type=rt, target=lamella
.+3E... - Lamelle 24V eAccu: venetian, type=erfal, target=lamella, unidirectional
.+3Eem. Erfal Elektrozug Vorhangschiene: hmip/erfal
.+3E... - Motorschiene 9500 RTS: shutter, type=rt, target=curtain
        - Motorschiene 9500 HmIP: ip_jalousie, type=hmip, target=curtain
.+3E... - Motorschiene 9500 eAccu: blind, type=erfal, target=curtain, unidirectional
.+3Eem. Erfal Verdunklungsanlagen: hmip/erfal
.+3E... - VDA RTS: shutter, type=rt, target=roller
        - VDA HmIP: blind, type=hmip, target=roller
.+3E... - VDA eAccu: blind, type=erfal, target=roller, unidirectional
.+3Eem. Erfal Raffstores: hmip/erfal
.+3E... - Außenjalousie RTS: jalousie, type=rt, target=blind
.+3E... - Außenjalousie eAccu: venetian, type=erfal, unidirectional
        - Außenjalousie HmIP: blind, type=hmip, target=blind
2+..... Fibaro: zwave2
....e.. > Eltako FRM60
....e.. > eltako_br_14
....e.. > eltako_br_61
....e.. > eltako_br_62
....e.. > eltako_br_71
....e.. > eltako_tippfunk
....e.. > Eltako (Powerline)
2+3Eem. FS20: fs20, subtype=shutter
2+3E... Gaposa 434MHz: kn/kaisernienhaus, freq=434
2+3Eem. Gaposa 868MHz: kn/kaisernienhaus, freq=868
.+3E... Hermann Uhr: hu/enjoy
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
.+3Eem. HunterDouglas Ease HmIP: hmip
2+3Eem. Internorm: in
2+3E... Intertechno: it
.+3Eem. JAB ANSTOETZ Rollo / Doppelrollo: rts/jab
.+3E... - PR55E: shutter, type=rt, target=roller
        - PR65EA: blind, type=hmip, target=roller
.+3E... - PR75E: shutter, type=rt, target=roller
        - PR39A: blind, type=hmip, target=roller
        - PR40KA: blind, type=hmip, target=roller
        - PR65AT: blind, type=hmip, target=double_roller
        - PR59AT: blind, type=hmip, target=double_roller
        - PR57AT: blind, type=hmip, target=double_roller
        - PR67AT: blind, type=hmip, target=double_roller
.+3E... - PR57TE: shutter, type=rt, target=double_roller
.+3E... - PR59TE: shutter, type=rt, target=double_roller
.+3E... - PR66ET: shutter, type=rt, target=double_roller
.+3E... - PR55ET: shutter, type=rt, target=double_roller
        - TR65EA: blind, type=hmip, target=roller
        - TR67EA: blind, type=hmip, target=roller
        - TR40EA: blind, type=hmip, target=roller
.+3Eem. JAB ANSTOETZ Plissee / Wabenplissee: rts/jab
.+3E... - AE10: shutter, type=rt, target=pleated
        - AEH10: blind, type=hmip, target=pleated
.+3E... - PE10: shutter, type=rt, target=pleated
.+3E... - PE11: shutter, type=rt, target=pleated
.+3E... - PE60: shutter, type=rt, target=pleated
.+3E... - PE61: shutter, type=rt, target=pleated
.+3E... - PE65: shutter, type=rt, target=pleated
.+3E... - PE66: shutter, type=rt, target=pleated
        - PEH10: blind, type=hmip, target=pleated
        - PEH11: blind, type=hmip, target=pleated
        - PEH60: blind, type=hmip, target=pleated
        - PEH61: blind, type=hmip, target=pleated
        - PEH65: blind, type=hmip, target=pleated
        - PEH66: blind, type=hmip, target=pleated
.+3E... JAB ANSTOETZ Faltrollo: rts/jab
        - RH10: shutter, type=rt, target=roman
        - RH20: shutter, type=rt, target=roman
        - RV10: shutter, type=rt, target=roman
        - RV20: shutter, type=rt, target=roman
.+3Eem. JUNG HOME: junghome
2+3Eem. Jung eNet Remote: enet, cloud
2+3Eem. Kaiser Nienhaus: kn/kaisernienhaus, freq=868
2+3E... Kaiser Nienhaus Mercato: dy2
.+3Eemb Brix Quenlit 3: f3, subtype=blind
.+3Ee.. MHZ Sonnenschutz: mhz/mhz
${mhzModels}
.+3E... Nobily PR Motor: ny, subtype=shading [E], pre=false
.+3E... Nobily PRE Motor: ny, subtype=shading [E], pre
.+.Ee.. Opus: ENOCEAN/opus
        - opus_bridge_blind: opus_bridge_blind, manufacturer=opus
2+3E... Rohrmotor24: dy
2+3Eem. Roto: bk/roto
        - roto_blind_awning: blind, type=bk, target=roller
2+3E... - roto_blind_rotoq: shutter, type=rt, target=roller
        - interior_blind: blind, type=bk, target=interior_blind
2+3Eem. RS2W: r2/rs2w, target=blind
2+3E... Schalk Fx3: fx3/schalk
2+3E... Siral: sl
2+3E... Somfy RTS: rt/somfy
2+3E... Simu: rt/simu
2+3E... Warema EWFS: wa
2+3Eem. WIR Elektronik: WR
2...... - eWickler: eWICKLER
        - eA100: ea100
        - eA110: ea100
.+3Eem. - eA400: shutter2
        - eUhr240: eUHR
.+3Eem. - eWickler: eWICKLER
2+3Eem. other_device_ir_funk: ir_remote
.+3Eem. FRITZ!Box: fritz
`;
