/** Heating, air and weather: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */

export const heaters = `
..3..m. > Elero
2+3Eem. FRITZ!Box: fritz
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3Eem. Elero: er
2+.Ee.. Eltako: ENOCEAN/eltako
2...... - FTR65DS: eltako_thermo, model=ftr65ds
2...... - FTR65HS: eltako_thermo, model=ftr65hs
2...... - FTR65HB: eltako_ftr65hb, model=ftr65hb
2...... - TF-FKS: a5-20-04
.+.Ee.. - FKS-SV: a5-20-01, model=fks-sv
.+.Ee.. - FKS-E: a5-20-01, model=fkf-e
.+.Ee.. - eltako_fsha230_from: eltako_fhk, manufacturer=general, br=plug
.+.Ee.. - eltako_fsha230_till: eltako_fhk_old, manufacturer=general, br=plug
.+.Ee.. - eltako_futh_from: eltako_futh, manufacturer=general, br=futh
.+.Ee.. - eltako_futh_till: eltako_futh_old, manufacturer=general, br=futh
.+.Ee.. - FTAF55D / FTAF65D: eltako_ftaf, manufacturer=general, br=futh
.+.Ee.. - FTR65DSB / FTR55DSB: eltako_thermo, model=ftr65ds
.+.Ee.. - FTR55HS / FTR65HS: eltako_thermo, model=ftr65hs, oldname=FTR65HS
.+.Ee.. - FTR55HB / FTR65HB / TF-TRHB / TF-TRHB55 (FHK-Modus): eltako_tf_thermo, model=ftr65hb, oldname=TF-TRHB-FHK
.+.Ee.. - FKS-H / TF-FKS: a5-20-04
.+.Ee.. - FTR55HB / FTR65HB / TF-TRHB / TF-TRHB55 (TF-Modus): eltako_tf_input, oldname=TF-TRHB-TF61
.+.Ee.. - FTR55SB / FTR65SB / TF-TRSB/ TF-TRSB55 (FHK-Modus): eltako_tf_thermo, model=tftrsbfhk, oldname=TF-TRSB-FHK
.+.Ee.. - FTR55SB / FTR65SB / TF-TRSB / TF-TRSB55 (TF-Modus): eltako_tf_input, oldname=TF-TRSB-TF61
.+.Ee.. - FTR78S: eltako_ftr78s
.+.Ee.. - FTR86B: ot_rtronic_rt_b
.+.Ee.. eltako_br_14: ENOCEAN/eltako
        - BUTH (A5-10-06): eltako_buth_temp
        - BUTH (A5-10-12): eltako_buth_humid
        - eltako_f4hk14_from: eltako_fhk, manufacturer=general, br=14
        - eltako_f4hk14_till: eltako_fhk_old, manufacturer=general, br=14
        - eltako_fae14lpr_from: eltako_fhk, manufacturer=general, br=14
        - eltako_fae14lpr_till: eltako_fhk_old, manufacturer=general, br=14
        - eltako_fae14ssr_from: eltako_fhk, manufacturer=general, br=14
        - eltako_fae14ssr_till: eltako_fhk_old, manufacturer=general, br=14
        - eltako_fhk14_from: eltako_fhk, manufacturer=general, br=14
        - eltako_fhk14_till: eltako_fhk_old, manufacturer=general, br=14
.+.Ee.. eltako_br_61: ENOCEAN/eltako, manufacturer=general
        - eltako_fhk61_from: eltako_fhk, br=61
        - eltako_fhk61_till: eltako_fhk_old, br=61
        - eltako_fhk61u_from: eltako_fhk, br=61
        - eltako_fhk61u_till: eltako_fhk_old, br=61
        - eltako_fhk61ssr_from: eltako_fhk, br=61
        - eltako_fhk61ssr_till: eltako_fhk_old, br=61
.+.Ee.. Eltako (Powerline): ENOCEAN/eltako, manufacturer=general
        - PL-SAMTEMP: eltako_pl_samtemp, br=pl
2+..... Fibaro: zwave2
.+3Eem. JUNG HOME: junghome
2+3E... Smartwares: it
2+3Eem. Möhlenhoff Alpha 2: alpha2
2+3Eem. Rehau NEA Smart: alpha2
..3E... > Smartwares
2+3Eem. Brix Steuerung Fußbodenheizung: alpha2
2+3Eem. Blanke Systems Active: alpha2/blanke-systems
2+3Eem. Blanke Systems Basic: hmip/blanke-systems
`;

/**
 * The type decides the learn screen, so a maker may need another one here than for its windows:
 * Gealan is `gealan` for fans but `mip` for windows. Models without marks follow their entry: K3
 * has no Rehau row, so Geneo Innovent is skipped there too, while Siegenia's four models come with
 * theirs. Gealan, HAUTAU and Internorm have no models, are taught themselves and get the category,
 * 'fan', as their subtype.
 */
export const fans = `
2+3Eem. Gealan: gealan
2+3Eem. HAUTAU: hautau
2+3Eem. Internorm: in
.+.Ee.. Rehau: ENOCEAN/rehau
        - Geneo Innovent: d2-20-00, manufacturer=rehau
.+3Eem. Siegenia: Siegenia
        - aeropac: aeropac
        - aeromat VT: aeromatVT
        - aerotube: aerotube
        - aerovital: aerovital
`;

/**
 * Eltako's models are listed twice, under the names for K2+ and under those for K3+ and the
 * EnOcean models; a new row needs the right marks, or it appears beside its counterpart. `oldname`
 * must stay as it is, since instructions and pictures are kept under it. A name may contain a
 * comma, as in "FTR55SB, FTR65SB/ TF-TRSB", because fields are split only after the first colon
 * and space; a comma and space inside a field's value would start a new field. br=futh sends the
 * FUTH and FTAF rows to the series screen.
 */
export const temperatures = `
2+.Ee.. Afriso: ENOCEAN/general
        - FTM TF (a5-04-01): a5-04-01, manufacturer=afriso
        - FTM TF (a5-10-12): a5-10-12, manufacturer=afriso
        - FTM 20 TF: a5-04-03, manufacturer=afriso
2+.Ee.. Eltako: ENOCEAN/eltako
2...... - TF-TRHB-FHK: eltako_tf_thermo
2...... - TF-TRHB55-FHK: eltako_tf_thermo
2...... - TF-TRSB-FHK: eltako_tf_thermo
2...... - TF-TRSB55-FHK: eltako_tf_thermo
2...... - TF-TRHB-TF61: eltako_tf_input
2...... - TF-TRHB55-TF61: eltako_tf_input
2...... - TF-TRSB-TF61: eltako_tf_input
2...... - TF-TRSB55-TF61: eltako_tf_input
2...... - TF-FTSB (a5-04-02): a5-04-02
2...... - TF-FTSB (a5-04-03): a5-04-03
.+.Ee.. - FBH65TF: eltako_fbh65tf
.+.Ee.. - FFT55B / FFT65B: a5-04-02, oldname=TF-FTSB (a5-04-02)
.+.Ee.. - FTFSB / FTFB: a5-04-02
.+.Ee.. - FFT60SB: a5-04-02
.+.Ee.. - FLGTF55 / FLGTF65 (A5-04-02): A5-04-02
.+.Ee.. - FTR65DSB / FTR55DSB: eltako_thermo, model=ftr65ds
.+.Ee.. - FTR55HS / FTR65HS: eltako_thermo, model=ftr65hs, oldname=FTR65HS
.+.Ee.. - FTR55HB / FTR65HB / TF-TRHB / TF-TRHB55 (FHK-Modus): eltako_tf_thermo, oldname=TF-TRHB55-FHK
.+.Ee.. - FTR55SB, FTR65SB/ TF-TRSB/ TF-TRSB55 (FHK-Modus): eltako_tf_thermo, oldname=TF-TRSB-FHK
.+.Ee.. - FTR55HB / FTR65HB / TF-TRHB / TF-TRHB55 (TF-Modus): eltako_tf_input, oldname=TF-TRHB-TF61
.+.Ee.. - FTR55SB/ FTR65SB/ TF-TRSB/ TF-TRSB55 (TF-Modus): eltako_tf_input, oldname=TF-TRSB-TF61
.+.Ee.. - FTR65SB / TF-FTSB (a5-04-02): a5-04-02, oldname=TF-FTSB (a5-04-02)
.+.Ee.. - FTR78S: eltako_ftr78s
.+.Ee.. - eltako_futh_from: eltako_futh, manufacturer=general, br=futh
.+.Ee.. - eltako_futh_till: eltako_futh_old, manufacturer=general, br=futh
.+.Ee.. - FTAF55D / FTAF65: eltako_ftaf, manufacturer=general, br=futh
2+3Eem. FS20: fs20
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+.Ee.. Opus: ENOCEAN/opus
        - SR06 LCD 2T: a5-10-03, manufacturer=opus
        - FTM 20 TF: a5-04-03, manufacturer=opus
2+3Eem. uHoo: uhoo, cloud
`;

/**
 * The marks in brackets belong to `oldname` alone: K2+ gets the model without it, K3+ and both
 * EnOcean models get oldname=TF-HMB. The first field has no equals sign and is therefore read as
 * the subtype, `eltako_heat`. For K3, K3 mini and K2 Brix this table yields no entry, so
 * `readCatalog` leaves the whole category out of their catalogs.
 */
export const heat = `
2+.Ee.. Eltako: ENOCEAN/eltako
        - FHMB / TF-HMB: eltako_heat, model=tf-hmb, oldname=TF-HMB [+Ee]
`;

/**
 * An entry's name is its key within the table, so a second row of the same name would replace the
 * first where both are offered. Other tables are separate: uHoo stands here and under the
 * temperatures, and its item gets the subtype 'co2' or 'temp' from the category, though both lead
 * to the same cloud screen. For K3 the list is HAUTAU, HomeMatic, HomeMatic IP and uHoo.
 */
export const co2 = `
2+.Ee.. Afriso: ENOCEAN/general
        - CO₂-Sensor (A5-09-08): a5-09-08, manufacturer=afriso
        - CO₂-Sensor (A5-09-09): a5-09-09, manufacturer=afriso
.+.Ee.. Eltako: ENOCEAN/eltako
        - FCO2TF: A5-09-04, manufacturer=general
2+..... Fibaro: zwave2
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
.+3Eem. HomeMatic IP: hmip
2+3Eem. uHoo: uhoo, cloud
`;

/**
 * The `br` must stand on the model's row, since `modelItem` does not take it from the entry. With
 * br=61 the FWS61 passes `isOfSeries` and gets MAddEltakoBR14DeviceView; without it,
 * MAddEltakoTFDeviceView would be chosen. Netatmo and OpenWeatherMap share one cloud screen, while
 * `hmcloud` has its own. The bare field `cloud` is read as true.
 */
export const weatherStations = `
.+.Ee.. Eltako: ENOCEAN/eltako
        - eltako_fws61: eltako_weather, br=61
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+3Eem. Netatmo: netatmo, cloud
2+3Eem. OpenWeatherMap: openweathermap, cloud
`;
