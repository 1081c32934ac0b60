/** Devices that drive others directly: dimmers, buttons, thermostats. */
import { views } from '../../core/registry';

views.registerLazy(
  () => import('./views'),
  'MDimmerLinkView MEltakoButton1LinkView MTempLinkView MHeaterLinkView MButtonLinkView',
);
