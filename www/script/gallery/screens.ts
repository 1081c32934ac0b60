/** Screens that take the whole page stack. */
import { MEulaPage } from '../pages/eula';
import { openLogin } from '../pages/login';
import { el } from '../ui/dom';
import { MUI } from '../ui/mui';
import type { Example } from './example';

export const screens: Example[] = [
  [
    'eula',
    () => {
      const said = el('output', { class: 'said', hidden: true });
      new MEulaPage({ onAccept: () => said.append('accepted'), onDecline: () => said.append('declined') });
      MUI.main.append(said);
    },
  ],
  ['login', () => openLogin({ isSetup: true, asRoot: true })],
];
