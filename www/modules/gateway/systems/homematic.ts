/** Homematic: classic devices (HM) and those of Homematic IP, whose editors ask for HM_X by name. */
import { alike, type Kinds, onOff, upStopDown } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/** What every device tells of itself. */
const HEALTH = 'timeout=true|false, lowbat=true|false';
const METER = 'meterPower:W, meterCurrent:mA, meterEnergyCounter:Wh';

const kinds: Kinds = {
  ...alike('ip_heater ip_wallthermo', {
    command:
      'tempTo:4.5-30.5/0.5°C>state, setManu>mode=manu, setAuto>mode=auto, boostOn>boost=true, boostOff>boost=false',
    status: `state:4.5-30.5°C, temp:-40-65°C, hum:0-100%, mode=auto|manu, boost=true|false, ${HEALTH}`,
  }),
  ip_contact: { status: `state=open|closed, ${HEALTH}` },
  ip_smoke: { status: `state=smoke|ok, ${HEALTH}` },
  ip_motion: { status: `state=motion|ok, illumination:0-100000lx, ${HEALTH}` },
  ip_blind: {
    command: `${upStopDown('blindLevel', 100)}, moveTo:0-100%>blindLevel`,
    status: `blindLevel:0-100%, ${HEALTH}`,
  },
  ip_powerswitch: { command: onOff('switchState'), status: `switchState=on|off, ${METER}, ${HEALTH}` },
  switch: { command: onOff(), status: `state=on|off, ${HEALTH}` },
};

export const HM = radioSystem('HM', { kinds });
export const HM_X = radioSystem('HM_X', { kinds });
export const HMFHT = radioSystem('HMFHT');
