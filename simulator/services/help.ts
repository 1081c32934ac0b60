/** Help pages for some devices, by the key that the app asks for: the title and its paragraphs. */
export const HELP: Record<string, readonly string[]> = {
  'devices/becker/de/blind': [
    'Becker Centronic',
    'Halten Sie die Einlerntaste des Mastersenders drei Sekunden lang gedrückt. Der Antrieb bestätigt es mit einem Klack.',
    'Tippen Sie dann in der App auf FORTFAHREN. Zwei Klacks sagen, dass der Antrieb angelernt ist.',
  ],
  'devices/becker/en/blind': [
    'Becker Centronic',
    'Hold the learn key of the master remote for three seconds. The drive confirms it with a click.',
    'Then tap CONTINUE in the app. Two clicks tell that the drive is taught in.',
  ],
  'devices/elerorollladen/de/step1': [
    'Elero: Kanal wählen',
    'Jeder Antrieb wird über einen der 60 Kanäle des Gateways gesteuert. Die App schlägt den ersten freien vor.',
    'Antriebe auf demselben Kanal fahren gemeinsam.',
  ],
  'devices/elerorollladen/en/step1': [
    'Elero: choose a channel',
    'Each drive is controlled over one of the 60 channels of the gateway. The app suggests the first free one.',
    'Drives on the same channel move together.',
  ],
  'devices/elerorollladen/de/step2': [
    'Elero: Antrieb anlernen',
    'Bringen Sie den Antrieb in Lernbereitschaft und tippen Sie in der App auf P. Der Antrieb fährt nun auf und ab.',
    'Tippen Sie auf AUF, sobald er auffährt, oder auf AB, sobald er abfährt. Er hält an, wenn er angelernt ist.',
  ],
  'devices/elerorollladen/en/step2': [
    'Elero: teach the drive in',
    'Set the drive to learning mode and tap P in the app. The drive now moves up and down.',
    'Tap UP as soon as it moves up, or DOWN as soon as it moves down. It stops once it is taught in.',
  ],
  'devices/eltako/de/fkc': [
    'Eltako FKC',
    'Der Schalter meldet der App, ob eine Hotelkarte in ihm steckt.',
    'Tippen Sie in der App auf FORTFAHREN und stecken Sie die Karte dann einmal ein.',
  ],
  'devices/eltako/en/fkc': [
    'Eltako FKC',
    'The switch tells the app whether a hotel card is in it.',
    'Tap CONTINUE in the app, then put the card in once.',
  ],
  'devices/homematic/de/window': [
    'Homematic Fensterkontakt',
    'Tippen Sie in der App auf FORTFAHREN und drücken Sie dann kurz die Anlerntaste unter dem Deckel des Kontakts.',
    'Die LED des Kontakts leuchtet grün, wenn er angelernt ist. Leuchtet sie rot, gehen Sie näher an das Gateway heran.',
  ],
  'devices/homematic/en/window': [
    'Homematic window contact',
    'Tap CONTINUE in the app, then briefly press the teach-in button under the cover of the contact.',
    'The LED of the contact lights green when it is taught in. If it lights red, move closer to the gateway.',
  ],
  'devices/homematicip/de/heating': [
    'Homematic IP Heizkörperthermostat',
    'Halten Sie den Aufkleber mit dem QR-Code bereit, der dem Thermostat beiliegt.',
    'Legen Sie die Batterien erst ein, wenn die App Sie dazu auffordert.',
  ],
  'devices/homematicip/en/heating': [
    'Homematic IP radiator thermostat',
    'Keep the sticker with the QR code ready that came with the thermostat.',
    'Do not put the batteries in before the app asks you to.',
  ],
  'devices/kaisernienhaus/de/blind': [
    'Funkmotoren mit Handsender',
    'Das Gateway lernt vom Handsender. Gehen Sie mit ihm in die Nähe des Gateways.',
    'Drücken Sie die Taste, die die App nennt, einmal kurz.',
  ],
  'devices/kaisernienhaus/en/blind': [
    'Radio motors with a remote control',
    'The gateway learns from the remote control. Take it close to the gateway.',
    'Briefly press the button that the app names, once.',
  ],
  'devices/sonos/de/entertainment': [
    'Sonos',
    'Richten Sie Ihre Lautsprecher zuerst mit der App des Herstellers ein.',
    'Lautsprecher und Gateway müssen im selben Netzwerk sein. Die Suche findet dann alle Lautsprecher auf einmal.',
  ],
  'devices/sonos/en/entertainment': [
    'Sonos',
    'Set your speakers up with the app of their maker first.',
    'The speakers and the gateway have to be in the same network. The search then finds all speakers at once.',
  ],
  'taskmanager/de': [
    'Tasks',
    'Ein Task schaltet Ihre Geräte von selbst: WENN etwas geschieht, DANN wird etwas getan.',
    'Auslöser sind zum Beispiel eine Uhrzeit, der Sonnenuntergang oder ein geöffnetes Fenster. Mit Bedingungen legen ' +
      'Sie fest, wann der Task ruht.',
  ],
  'taskmanager/en': [
    'Tasks',
    'A task switches your devices by itself: IF something happens, THEN something is done.',
    'A time, the sunset or an open window can start a task, for example. Conditions tell when it rests.',
  ],
};
