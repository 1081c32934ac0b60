/** All radio systems and LAN vendors by name. A new one is a file beside this one and a row here. */
import type { GatewaySystem } from '../../../script/core/gateway';
import { DeviceGroupSystem } from './groups';
import { IT } from './it';
import { lanSystem } from './lan';
import { radioSystem } from './radio';
import { WR } from './wr';

/** Radio systems that need nothing of their own yet. */
const RADIO =
  'CR SL PE B4 FS20 FX3 IN IW BK RT DY DY2 NY KN HU WA ER ERFAL MHZ BL CL CF3 CF4 CM IV MIP F3 R2 ZIGBEE ZWAVE2 ' +
  'HM HM_X HMFHT ENOCEAN SGROUP';

export const Systems: Record<string, GatewaySystem> = {
  ...Object.fromEntries(RADIO.split(' ').map((type) => [type, radioSystem(type)])),
  IT,
  WR,
  DeviceGroup: DeviceGroupSystem,
  Alpha: lanSystem('alpha'),
  Fritz: lanSystem('fritz'),
  Gealan: lanSystem('gealan'),
  Hautau: lanSystem('hautau'),
  JUNGHOME: lanSystem('junghome'),
  Siegenia: lanSystem('siegenia'),
  Sonos: lanSystem('sonos'),
  Winkhaus: lanSystem('winkhaus'),
};
