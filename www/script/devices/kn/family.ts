/** KN: shading motors of Kaiser Nienhaus and Gaposa. Those of 434 MHz are driven by the codes of their remote control. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddKnDeviceView MAddKnGaposaDeviceView');
