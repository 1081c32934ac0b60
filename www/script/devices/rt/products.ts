/** What the user is told of a product while it is taught in: its name, how it starts to learn, how it answers. */
import { own } from '../../core/own';
import type { TextKey } from '../../texts/keys';
import { Markup, text } from '../../ui/markup';
import type { CatalogItem } from '../catalogs/items';

/** Erfal's models by what they are. Their kinds alone would name them wrong. */
const models: [type: TextKey, instruction: TextKey, names: string][] = [
  [
    'roller',
    'somfy_learn',
    'Rollo ER1/ER2, L Trägerprofil Doppelrollo, L Trägerprofil, M-Basis, M Trägerprofil, M-Kassette R76 E75, ' +
      'L-Kassette E100, L-Basis, XL-Basis, XL-Kassette E117 R120, XL-Trägerprofil, Raffrollo',
  ],
  ['blind', 'somfy_learn2', 'Maxi Line Plus, Basic Line, MegaView'],
  ['darkening', 'somfy_learn2', 'VDA'],
  ['curtain', 'somfy_learn', 'Lamelle 24V, Motorschiene 9500'],
  ['venetian_1', 'somfy_learn', 'Außenjalousie'],
  ['pleated', 'somfy_learn', 'Plissee'],
];

/** How a receiver shows that it has learned, and the question that follows. */
const ANSWERS: Record<string, [hint: TextKey, question: TextKey]> = {
  switch: ['somfy_hint_switch', 'somfy_reaction_switch'],
  light: ['somfy_hint_light', 'somfy_reaction_light_mhz'],
};

interface Explanation {
  instruction: Markup;
  hint: Markup;
  question: Markup[];
  /** Why it may not have worked. */
  causes: Markup[];
}

export function explain({ text: model, vendor }: CatalogItem, kind: string): Explanation {
  const isMhz = vendor?.toLowerCase() === 'mhz';
  const known = models.find(([, , names]) => names.split(', ').some((name) => `${name} RTS` === model));
  const [type, instruction] = known ?? [kind, isMhz ? 'somfy_learn_mhz' : 'somfy_learn'];
  const [reaction, question] = own(ANSWERS, kind) ?? [
    'somfy_hint_shutter',
    isMhz ? 'somfy_reaction_shutter_mhz' : 'somfy_reaction_shutter',
  ];
  const written = (key: TextKey): Markup => text(key, { '%type': text(type as string), '%reaction': text(reaction) });
  const hint = written(known ? 'somfy_hint2' : isMhz ? 'somfy_hint_mhz' : 'somfy_hint');
  return {
    instruction: written(instruction as TextKey),
    // In some languages both texts end with a full stop.
    hint: new Markup(hint.html.replace(/\.\.$/, '.')),
    question: [written(isMhz ? 'somfy_reaction_mhz' : 'somfy_reaction'), text(question as TextKey)],
    causes: (['somfy_err_1', 'somfy_err_2', 'somfy_err_3', 'somfy_err_4'] as const).map(written),
  };
}
