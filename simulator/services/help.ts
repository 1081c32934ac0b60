/** The help pages: one for each family of devices, and others where a single device has more to tell. */
import { own } from '../../www/script/core/own';

/** The title and its paragraphs. */
type Text = readonly string[];
/**
 * Both languages are required, so an entry that lacks one fails the type check and `helpPage`
 * needs no second choice. In `DEVICES` a key is the vendor alone, or the vendor, one space and the
 * device. A page for a single device replaces the vendor's page and isn't added to it: whoever
 * opens "eltako fkc" doesn't see the paragraph about the magnet, so such a page has to tell
 * everything itself. "elerorollladen" has pages for its two steps only, so another device name
 * under it finds nothing.
 */
interface Page {
  de: Text;
  en: Text;
}

/** By vendor, or by vendor and device, as the app's index names them. */
const DEVICES: Record<string, Page> = {
  eltako: {
    de: [
      'Eltako Sensoren',
      'Tippen Sie in der App auf FORTFAHREN und lösen Sie den Sensor dann aus, bis die App ihn erkannt hat.',
      'Viele dieser Sensoren haben dafür eine markierte Stelle: Halten Sie dort drei Sekunden lang einen Magneten an das ' +
        'Gehäuse.',
      'Sensoren mit Solarzelle brauchen vor dem ersten Anlernen einige Stunden Licht.',
    ],
    en: [
      'Eltako sensors',
      'Tap CONTINUE in the app, then trigger the sensor until the app has recognised it.',
      'Many of these sensors have a marked spot for that: hold a magnet to the housing there for three seconds.',
      'Sensors with a solar cell need some hours of light before they are taught in for the first time.',
    ],
  },
  'eltako fkc': {
    de: [
      'Eltako FKC',
      'Der Schalter meldet der App, ob eine Hotelkarte in ihm steckt.',
      'Tippen Sie in der App auf FORTFAHREN und stecken Sie die Karte dann einmal ein.',
    ],
    en: [
      'Eltako FKC',
      'The switch tells the app whether a hotel card is in it.',
      'Tap CONTINUE in the app, then put the card in once.',
    ],
  },
  homematic: {
    de: [
      'Homematic',
      'Tippen Sie in der App auf FORTFAHREN und drücken Sie dann die Anlerntaste des Geräts.',
      'Die LED des Geräts leuchtet grün, wenn es angelernt ist. Leuchtet sie rot, gehen Sie näher an das Gateway heran.',
      'Ein Gerät, das schon an einer anderen Zentrale angelernt war, muss dort zuerst gelöscht werden.',
    ],
    en: [
      'Homematic',
      'Tap CONTINUE in the app, then press the teach-in button of the device.',
      'The LED of the device lights green when it is taught in. If it lights red, move closer to the gateway.',
      'A device that was taught in at another central unit has to be deleted there first.',
    ],
  },
  homematicip: {
    de: [
      'Homematic IP',
      'Halten Sie den Aufkleber mit dem QR-Code bereit, der dem Gerät beiliegt. Ohne Kamera geben Sie KEY und SGTIN ein, ' +
        'die darauf stehen.',
      'Legen Sie die Batterien erst ein oder schließen Sie das Gerät erst an, wenn die App Sie dazu auffordert.',
    ],
    en: [
      'Homematic IP',
      'Keep the sticker with the QR code ready that came with the device. Without a camera you enter the KEY and the SGTIN ' +
        'that are on it.',
      'Do not put the batteries in or connect the device before the app asks you to.',
    ],
  },
  somfy: {
    de: [
      'Somfy RTS',
      'Ihr Antrieb oder Empfänger muss schon eine Fernbedienung kennen.',
      'Drücken Sie die Anlerntaste auf deren Rückseite, bis das Gerät kurz reagiert. Tippen Sie dann in der App auf ANLERNEN.',
      'Reagiert das Gerät noch einmal, kennt es jetzt auch das Gateway. Es meldet nie zurück, wo es steht: Die App weiß ' +
        'nur, was sie zuletzt gesendet hat.',
    ],
    en: [
      'Somfy RTS',
      'Your drive or receiver has to know a remote control already.',
      'Press the teach-in key on the back of that remote control until the device reacts briefly. Then tap LEARN in the app.',
      'If the device reacts once more, it knows the gateway too. It never tells where it is: the app only knows what it has ' +
        'sent last.',
    ],
  },
  eimsig: {
    de: [
      'Eimsig: welches Profil?',
      'Diese Sensoren können auf drei Arten melden. Welche Ihrer benutzt, steht als EEP auf ihm oder in seiner Anleitung.',
      'A5-14-01 meldet offen und geschlossen, A5-14-09 auch gekippt, A5-14-0A dazu Erschütterungen.',
    ],
    en: [
      'Eimsig: which profile?',
      'These sensors can report in three ways. Which one yours uses is printed on it as EEP, or in its manual.',
      'A5-14-01 reports open and closed, A5-14-09 also tilted, A5-14-0A vibrations besides.',
    ],
  },
  maco: {
    de: [
      'Maco',
      'Tippen Sie in der App auf FORTFAHREN und öffnen und schließen Sie dann das Fenster oder die Tür.',
      'Der Sensor sendet bei jeder Bewegung des Griffs oder Flügels.',
    ],
    en: [
      'Maco',
      'Tap CONTINUE in the app, then open and close the window or door.',
      'The sensor sends with each movement of the handle or sash.',
    ],
  },
  becker: {
    de: [
      'Becker Centronic',
      'Halten Sie die Einlerntaste des Mastersenders drei Sekunden lang gedrückt. Der Antrieb bestätigt es mit einem Klack.',
      'Tippen Sie dann in der App auf FORTFAHREN. Zwei Klacks sagen, dass der Antrieb angelernt ist.',
    ],
    en: [
      'Becker Centronic',
      'Hold the learn key of the master remote for three seconds. The drive confirms it with a click.',
      'Then tap CONTINUE in the app. Two clicks tell that the drive is taught in.',
    ],
  },
  kaisernienhaus: {
    de: [
      'Funkmotoren mit Handsender',
      'Das Gateway lernt vom Handsender. Gehen Sie mit ihm in die Nähe des Gateways.',
      'Drücken Sie die Taste, die die App nennt, einmal kurz.',
    ],
    en: [
      'Radio motors with a remote control',
      'The gateway learns from the remote control. Take it close to the gateway.',
      'Briefly press the button that the app names, once.',
    ],
  },
  winkhaus: {
    de: [
      'Winkhaus: welches Profil?',
      'Fenstersensoren von Winkhaus können verschieden melden. Welches Profil Ihrer benutzt, steht als EEP auf ihm.',
      'A5-14-01 meldet offen und geschlossen, A5-14-09 auch gekippt, A5-14-0A dazu Erschütterungen.',
    ],
    en: [
      'Winkhaus: which profile?',
      'Window sensors by Winkhaus can report in different ways. Which profile yours uses is printed on it as EEP.',
      'A5-14-01 reports open and closed, A5-14-09 also tilted, A5-14-0A vibrations besides.',
    ],
  },
  'winkhaus doorcontrol': {
    de: [
      'Winkhaus Türschloss',
      'Das Schloss muss im selben Netzwerk sein wie das Gateway. Die Suche findet es dann.',
      'Melden Sie sich mit dem Benutzer und dem Passwort an, die Sie auf der Seite des Schlosses eingerichtet haben.',
    ],
    en: [
      'Winkhaus door lock',
      'The lock has to be in the same network as the gateway. The search then finds it.',
      'Sign in with the user and the password that you have set up on the page of the lock.',
    ],
  },
  philipshue: {
    de: [
      'Philips Hue',
      'Richten Sie Ihre Lampen zuerst mit der App des Herstellers ein und geben Sie der Hue Bridge dort ein Konto.',
      'Verbinden Sie das Konto dann hier in den Einstellungen unter Cloud-Verbindungen. Danach erscheinen alle Lampen.',
    ],
    en: [
      'Philips Hue',
      'Set your lamps up with the app of their maker first, and connect the Hue bridge to an account there.',
      'Then connect that account here, in the settings under Cloud connections. All lamps appear after that.',
    ],
  },
  osram: {
    de: [
      'Osram Lightify',
      'Richten Sie Ihre Lampen zuerst mit der App des Herstellers ein.',
      'Verbinden Sie deren Konto dann hier in den Einstellungen unter Cloud-Verbindungen. Danach erscheinen alle Lampen.',
    ],
    en: [
      'Osram Lightify',
      'Set your lamps up with the app of their maker first.',
      'Then connect their account here, in the settings under Cloud connections. All lamps appear after that.',
    ],
  },
  netatmo: {
    de: [
      'Netatmo',
      'Richten Sie die Wetterstation zuerst mit der App des Herstellers ein.',
      'Verbinden Sie deren Konto dann hier in den Einstellungen unter Cloud-Verbindungen. Die Module messen alle paar ' +
        'Minuten, neue Werte brauchen also etwas Zeit.',
    ],
    en: [
      'Netatmo',
      'Set the weather station up with the app of its maker first.',
      'Then connect its account here, in the settings under Cloud connections. The modules measure every few minutes, so new ' +
        'values take a while.',
    ],
  },
  sonos: {
    de: [
      'Sonos',
      'Richten Sie Ihre Lautsprecher zuerst mit der App des Herstellers ein.',
      'Lautsprecher und Gateway müssen im selben Netzwerk sein. Die Suche findet dann alle Lautsprecher auf einmal.',
    ],
    en: [
      'Sonos',
      'Set your speakers up with the app of their maker first.',
      'The speakers and the gateway have to be in the same network. The search then finds all speakers at once.',
    ],
  },
  'elerorollladen step1': {
    de: [
      'Elero: Kanal wählen',
      'Jeder Antrieb wird über einen der 60 Kanäle des Gateways gesteuert. Die App schlägt den ersten freien vor.',
      'Antriebe auf demselben Kanal fahren gemeinsam.',
    ],
    en: [
      'Elero: choose a channel',
      'Each drive is controlled over one of the 60 channels of the gateway. The app suggests the first free one.',
      'Drives on the same channel move together.',
    ],
  },
  'elerorollladen step2': {
    de: [
      'Elero: Antrieb anlernen',
      'Bringen Sie den Antrieb in Lernbereitschaft und tippen Sie in der App auf P. Der Antrieb fährt nun auf und ab.',
      'Tippen Sie auf AUF, sobald er auffährt, oder auf AB, sobald er abfährt. Er hält an, wenn er angelernt ist.',
    ],
    en: [
      'Elero: teach the drive in',
      'Set the drive to learning mode and tap P in the app. The drive now moves up and down.',
      'Tap UP as soon as it moves up, or DOWN as soon as it moves down. It stops once it is taught in.',
    ],
  },
  rehau: {
    de: [
      'Rehau SmartGuard',
      'Nehmen Sie die Batterien heraus und öffnen und schließen Sie das Fenster dreimal, damit der Sensor ganz ohne Strom ist.',
      'Legen Sie die Batterien erst wieder ein, wenn die App Sie dazu auffordert.',
    ],
    en: [
      'Rehau SmartGuard',
      'Take the batteries out, then open and close the window three times, so that the sensor is entirely without power.',
      'Do not put the batteries back in before the app asks you to.',
    ],
  },
};

/**
 * Stands apart from `DEVICES` because its key names no vendor or device: `helpPage` picks it by
 * the topic alone, and only the language is left to choose. "taskmanager/de" gives the German
 * text; "taskmanager/fr" and a bare "taskmanager" give the English one. A further language would
 * need its text here and in each entry of `DEVICES`, a field in `Page`, and a place in the choice
 * at the end of `helpPage`.
 */
const TASKS: Page = {
  de: [
    'Tasks',
    'Ein Task schaltet Ihre Geräte von selbst: WENN etwas geschieht, DANN wird etwas getan.',
    'Auslöser sind zum Beispiel eine Uhrzeit, der Sonnenuntergang oder ein geöffnetes Fenster. Mit Bedingungen legen Sie ' +
      'fest, wann der Task ruht.',
  ],
  en: [
    'Tasks',
    'A task switches your devices by itself: IF something happens, THEN something is done.',
    'A time, the sunset or an open window can start a task, for example. Conditions tell when it rests.',
  ],
};

/** For "devices/eltako/de/fkc" and "taskmanager/fr"; other languages than German read English. */
export function helpPage(key: string): Text | undefined {
  // The parts after the topic differ in number and order. "devices/eltako/de/fkc" leaves
  // `['eltako', 'de', 'fkc']`, with the language in the middle, and "taskmanager/fr" leaves
  // `['fr']`, with the language first. Parts beyond those are ignored, so a device name with a
  // slash in it would be cut off there.
  const [topic, ...rest] = key.split('/');
  // Either way the result is a pair of language and page. The page of the single device has to be
  // looked for first, as the vendor's page would otherwise hide it.
  // "devices/winkhaus/en/doorcontrol" finds "winkhaus doorcontrol"; "devices/somfy/de/blind" finds
  // no "somfy blind" and falls back to "somfy". Any topic other than "taskmanager" is read as a
  // device key.
  const [language, page] =
    topic === 'taskmanager'
      ? [rest[0], TASKS]
      : [rest[1], own(DEVICES, `${rest[0]} ${rest[2]}`) ?? own(DEVICES, rest[0])];
  // An unknown vendor leaves `page` undefined, and that is passed on rather than thrown; the test
  // counts missing pages by it. The language has to be exactly "de" for German, so "fr", "DE" or
  // no language at all reads English. The caller gets the list from the table itself, not a copy,
  // which is why `Text` is readonly: a change to it would show in later calls.
  return page?.[language === 'de' ? 'de' : 'en'];
}
