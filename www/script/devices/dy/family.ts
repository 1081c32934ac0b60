/** DY, DY2 and the shading motors of NY: shutters without and with a position. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddDyDeviceView MAddDy2DeviceView MDy2ShadingDetailView');
