/** What a user of the app has to know, type or paste: logins, networks, addresses and codes. */
import { FACTORY_PIN } from '../gateway/gateway';
import type { Home } from '../home';
import { HOME_WIFI, MOBILE_NETWORK } from '../household';
import { devicesOnLan } from '../lan';
import { codesOf } from './codes';
import type { Note } from './model';

/** Each line is copied into a field of its own. */
const onLan = ({ name, ip, login }: ReturnType<typeof devicesOnLan>[number]): Note['lines'] => {
  // A login is one string, "user:password". "admin:1234" gives three lines: address, user and
  // password. Without a login both parts are undefined, and only the line with the address is
  // left.
  const [user, password] = login?.split(':') ?? [];
  return [
    { label: name, text: ip },
    ...(user ? [{ label: `${name}: user`, text: user }] : []),
    ...(password ? [{ label: `${name}: password`, text: password }] : []),
  ];
};

/**
 * The order here is the order of the cards. Access points add their own lines to the Wi-Fi note,
 * while the codes come as whole notes between Wi-Fi and the devices on the network.
 */
export function notesOf(home: Home): Note[] {
  return [
    {
      title: 'Accounts',
      lines: home.services.accounts.flatMap(({ mail, password }) => [
        { label: 'E-mail', text: mail },
        { label: 'Password', text: password },
      ]),
    },
    { title: 'Alarm', lines: [{ label: 'PIN, unless changed', text: FACTORY_PIN }] },
    {
      title: 'Wi-Fi',
      lines: [
        { label: 'Network', text: HOME_WIFI.ssid },
        { label: 'Password', text: HOME_WIFI.password },
        ...home.accessPoints.flatMap(({ about }) => about),
      ],
    },
    ...codesOf(home),
    { title: 'Hubs, locks and speakers', lines: devicesOnLan(home).flatMap(onLan) },
  ];
}

/** Those that a phone can be put into. */
export const networksOf = (home: Home): string[] => [
  HOME_WIFI.ssid,
  MOBILE_NETWORK,
  ...home
    .others()
    .filter((one) => one.isAccessPoint)
    .map((one) => one.accessPointName),
  ...home.accessPoints.map(({ ssid }) => ssid),
];

export async function joinNetwork(home: Home, number: number, ssid: string): Promise<boolean> {
  const phone = home.phones[number];
  // Refuses a phone number that does not exist and a name that networksOf does not offer, before
  // anything is changed.
  if (!phone || !networksOf(home).includes(ssid)) return false;
  // The mobile network takes no password and no joining, so the phone's field is simply set.
  if (ssid === MOBILE_NETWORK) {
    phone.phoneWifi = ssid;
    return true;
  }
  // A name that is not among the access points gets the password of the home Wi-Fi.
  const { password } = home.accessPoints.find((one) => one.ssid === ssid) ?? HOME_WIFI;
  await home.joinWifi(ssid, password, phone);
  return true;
}
