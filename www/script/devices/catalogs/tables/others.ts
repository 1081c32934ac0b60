/** Cameras, sound, garden and the rest: what each gateway model can be taught. `../notation.ts` tells how to read the rows. */

export const mowers = `
2+3Eem. Gardena: gardena, cloud
`;

/**
 * Dahua, Hikvision, Nobelic and Oco share the type ivideon, so only the row's name tells these
 * brands apart.
 */
export const cameras = `
2+3Eem. Dahua: ivideon, cloud
2+3Eem. Doorbird: doorbird, cloud
2+3Eem. Hikvision: ivideon, cloud
2+3Eem. Nobelic: ivideon, cloud
2+3Eem. Oco: ivideon, cloud
`;

/**
 * Both speaker rows lead to the one type sonos.
 */
export const entertainment = `
2+3Eem. IKEA Symfonisk: sonos
2+3Eem. Sonos: sonos
2+3Eem. other_device_ir_funk: ir_remote
`;

/**
 * Intertechno and Trust share the type it. The infrared row stops at 2+3E here, while the sirens
 * and entertainment tables give the same row e and m too.
 */
export const bells = `
2+3Eem. Homematic: hm
2+3E... Intertechno: it
2+3E... Trust: it
2+3E... other_device_ir_funk: ir_remote
`;

/**
 * The Eltako alarms are listed twice under one type: TF-IUS and TF100A-230V for the model marked
 * 2, and combined names for +, E and e. There oldname=TF-IUS repeats the label of the row for 2,
 * so the two spellings have to stay alike.
 */
export const sirens = `
2+3Eem. Homematic: hm
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. HomeMatic IP: hmip
2+.Ee.. Eltako: ENOCEAN/eltako
2...... - TF-IUS: eltako_tf_alarm
2...... - TF100A-230V: eltako_tf_alarm
.+.Ee.. - FIUS65 / TF-IUS: eltako_tf_alarm, oldname=TF-IUS
.+.Ee.. - FSSG-230V / TF100A-230V: eltako_tf_alarm
.+.Ee.. - FAS260SA: eltako_siren
2+3Eem. other_device_ir_funk: ir_remote
`;

/**
 * The single row has no name before its colon, and it fills the place b, which the other tables
 * here leave as a dot.
 */
export const codeDevices = `
2+3Eemb : ir_remote
`;

export const others = `
2+3Eem. Homematic IP Cloud: hmcloud, cloud
2+3Eem. Jung eNet Remote: enet, cloud
`;
