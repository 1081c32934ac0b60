/** Windows, doors and what opens or locks them: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */

export const windows = `
2+3E... Conrad: cr
2+3Eem. Gealan: mip
2+3Eem. IQF-Sense: mip
2+.Ee.. Eimsig: ENOCEAN/general, target=window
        - FGSE (A5-14-0A): a5-14-0a, manufacturer=eimsig
        - FGSE,FSE,USE (A5-14-09): a5-14-09, manufacturer=eimsig
        - FGSE,FSE,USE (A5-14-01): a5-14-01, manufacturer=eimsig
2+.Ee.. Eltako: ENOCEAN/eltako, target=window
        - FFGB-hg (A5-14-0A): a5-14-0a
        - FFGB-hg (A5-14-09): a5-14-09
        - FFGB-hg (A5-14-01): a5-14-01
        - FTKB-hg: a5-14-0a
2...... - FTKE: eltako_contact
.+.Ee.. - FTKE / FHF: eltako_contact, oldname=FHF
        - FTK (D5-00-01): d5-00-01, manufacturer=general
        - FFKB / TF-FKB: eltako_tf_contact, oldname=TF-FKB [+Ee]
        - FTKB: eltako_tf_contact
2...... - TF-FKE: eltako_contact
2...... - TF-FTE/FFTE-rw: eltako_contact
2...... - TF-FGB/FFG7B (a5-14-09): a5-14-09
2...... - TF-FGB/FFG7B (f6-10-00): f6-10-00
.+.Ee.. - FFTE-rw / TF-FTE: eltako_contact, oldname=TF-FTE
.+.Ee.. - FFG7B / TF-FGB (a5-14-09): a5-14-09, oldname=TF-FGB/FFG7B (a5-14-09)
.+.Ee.. - FFG7B / TF-FGB (f6-10-00): f6-10-00, oldname=TF-FGB/FFG7B (f6-10-00)
2...... > Gealan
2...... > IQF-Sense
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+.Ee.. Hoppe: ENOCEAN/general, target=window
        - secu_window_contact: f6-10-00, manufacturer=hoppe
        - secu_window_handle: f6-10-00, manufacturer=hoppe
.+.Ee.. - si_autolock: d2-06-40, manufacturer=hoppe, vendor=hoppe [+]
2+3Eem. Internorm: iw
2+3E... Intertechno: it
.+3Eemb Brix Quenlit 3: f3, target=window
2+.Ee.. Maco: ENOCEAN/general, target=window
        - mTRONIC Multisensor: a5-14-0a, manufacturer=maco
        - eTronic: a5-14-01, manufacturer=maco, model=eTRONIC
....e.. > Gealan
....e.. > IQF-Sense
2+.Ee.. Opus: ENOCEAN/opus, target=window
        - opus_window_contact: d5-00-01, manufacturer=opus
        - opus_window_handle: f6-10-00, manufacturer=opus
2+.Ee.. Roto: ENOCEAN/roto, target=window
        - ComTec Basic (a5-14-01): a5-14-01, manufacturer=roto
        - ComTec Basic (D5-00-01): d5-00-01, manufacturer=roto
        - ComTec Comfort: a5-14-09, manufacturer=roto
        - ComTec Comfort S: a5-14-0a, manufacturer=roto
.+.Ee.. - E-Tec Drive: d2-06-20, manufacturer=roto
.+.Ee.. REHAU: ENOCEAN/rehau, target=window
        - SmartGuard: d2-06-10, manufacturer=rehau
        - SmartGuard 2: SmartGuard2, manufacturer=rehau
2+3Eem. RS2W: r2/rs2w, target=window
.+.Ee.. Schüco: ENOCEAN/schueco, target=window
        - SensTrack wireless: schueco_bolt, manufacturer=schueco
.+3Eem. Siegenia: Siegenia, vendor=Siegenia [+Ee]
        - axxent DK: axxentDK
.+.Ee.. - Senso Secure (d2-06-50): d2-06-50, type=ENOCEAN, target=window, manufacturer=Siegenia
.+.Ee.. - Senso Secure (a5-14-0a): a5-14-0a, type=ENOCEAN, target=window, manufacturer=Siegenia
2+3E... Smartwares: it
.+3Eem. texino_window_control: hmip
2+3E... Trust: it
2+.Ee.. Winkhaus: ENOCEAN/general, target=window
        - FM.V (A5-14-01): a5-14-01, manufacturer=winkhaus
        - FM.V (D5-00-01): d5-00-01, manufacturer=winkhaus
`;

/**
 * Roto's motor ends as a 'blind' on each gateway that has the row. K3 mini reads that subtype
 * here; for the others it is missing, the category 'rooflight' takes its place, and
 * `manufacturerItem` turns it into 'blind' because vendor and type are `roto` and `bk`. The target
 * keeps it shown as a roof light. As its type is `bk`, it gets the screen for that radio and not
 * Roto's EnOcean screens.
 */
export const roofLights = `
2+3Eem. HAUTAU: hautau
2+3Eem. Roto: bk/roto, subtype=blind [m], target=rooflight
`;

/**
 * On K2+ Eltako is moved behind Eimsig; elsewhere it stays first. This shows in the search, which
 * keeps catalog order, while the list of manufacturers is sorted by text. A target on an entry
 * holds for its models unless they name their own, so Hoppe's f6-10-00 contact is a door here and
 * a window in the other table. Siegenia has its target on K3 EnOcean mini alone. Several of its
 * models share a subtype, such as Genius A and Module Universal, and differ by name. Winkhaus is
 * the vendor here, so its models need no manufacturer to find their screen.
 */
export const doors = `
2+.Ee.. Eltako: ENOCEAN/eltako
        - FFGB-hg (A5-14-0A): a5-14-0a
        - FFGB-hg (A5-14-09): a5-14-09
        - FFGB-hg (A5-14-01): a5-14-01
        - FTKB-hg: a5-14-0a
2...... - FTKE: eltako_contact
.+.Ee.. - FTKE / FHF: eltako_contact, oldname=FHF
        - FFKB / TF-FKB: eltako_tf_contact, oldname=TF-FKB [+Ee]
        - FTKB: eltako_tf_contact
2...... - TF-FKE: eltako_contact
2...... - TF-FTE/FFTE-rw: eltako_contact
.+.Ee.. - FFTE-rw / TF-FTE: eltako_contact, oldname=TF-FTE
2+.Ee.. Eimsig: ENOCEAN/general, target=door
        - FGSE (A5-14-0A): a5-14-0a, manufacturer=eimsig
        - FGSE,FSE,USE (A5-14-09): a5-14-09, manufacturer=eimsig
        - FGSE,FSE,USE (A5-14-01): a5-14-01, manufacturer=eimsig
2...... > Eltako
2+3Eem. HAUTAU: hautau
2+3Eem. HomeMatic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+.Ee.. Hoppe: ENOCEAN/general, target=door
        - secu_door_handle: hoppe_door, manufacturer=hoppe
        - secu_window_contact: f6-10-00, manufacturer=hoppe
2+3E... Intertechno: it
.+3Eemb Brix Quenlit 3: f3, target=door
2+.Ee.. Maco: ENOCEAN/general, target=door
        - mTRONIC Multisensor: a5-14-0a, manufacturer=maco
2+.Ee.. Opus: ENOCEAN/opus, target=door
        - opus_door_handle: hoppe_door, manufacturer=opus
        - opus_window_contact: d5-00-01, manufacturer=opus
2+3Eem. RS2W: r2/rs2w, target=door
.+3Eem. Siegenia: Siegenia, target=door [e]
        - axxentHSA_scheme_a: axxentHSA
        - axxentHSA_scheme_c: axxentHSA2
        - Genius A: geniusA
        - Genius B: geniusB
        - MHS400_scheme_a: axxentHSA
        - MHS400_scheme_c: axxentHSA2
        - Module Universal: geniusA
2+3E... Trust: it
2+.Ee.. Winkhaus: ENOCEAN/winkhaus, target=door
        - FM.V (A5-14-01): a5-14-01
        - FM.V (D5-00-01): d5-00-01
`;

/**
 * Winkhaus Doorcontrol has `winkhaus` as its type, which leads to MAddWinkhausIpDeviceView. The
 * window and door contacts of that name have the type ENOCEAN and reach MAddWinkhausDeviceView, so
 * the two must not be mixed up. K2+ is offered Nuki and Tedee from this table. Both have no models
 * and are taught as entries, with `cloud` passed on to their items.
 */
export const doorLocks = `
.+.Ee.. Eltako: ENOCEAN/eltako
        - FSTAP-al/sz: eltako_fstap, manufacturer=general
2+3Eem. Nuki: nuki, cloud
2+3Eem. Tedee: tedee, cloud
.+3Eem. Winkhaus Doorcontrol: winkhaus
`;

/**
 * Novoferm has two entries because the ways of teaching differ: `novoferm` opens the cloud screen,
 * `hmip` the one for HomeMatic IP, which Hörmann's module uses too. FGTZ-230V has no `br`, so its
 * subtype is looked up in `tapRadio` and finds its own screen; a `br` of 14 or 61 would lead to
 * the series screen instead. The name of the last row equals `CODE_DEVICES`: `manufacturerItems`
 * puts it at the end whatever its text is, and the name must not be changed here alone.
 */
export const garages = `
.+.Ee.. Eltako: ENOCEAN/eltako
        - FGTZ-230V: eltako_fgtz
2+3Eem. Hörmann Homematic IP Modul: hmip
2+3Eem. Novoferm Cloud: novoferm
2+3Eem. Novoferm Tormatic: hmip
2+3Eem. HomeMatic IP: hmip
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. other_device_ir_funk: ir_remote
`;
