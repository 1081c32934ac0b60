/** HU: shutters and venetian blinds that only take commands. The smallest family, and the model for new ones. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddHuDeviceView MHuBlindDetailListItemView');
