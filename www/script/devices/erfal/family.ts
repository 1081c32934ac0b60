/** Erfal: blinds and rails of the eAccu line, and the curtain rail that is driven by Homematic. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(
  () => import('./details'),
  `MEerfalErfalBlindDetailView MErfalErfalCurtainDetailView MEfHMCurtainDetailView`,
);
views.registerLazy(() => import('./oneway'), 'MErfalErfalStatelessDetailView');
views.registerLazy(() => import('./teachin'), 'MAddEfBlindsDeviceView');
