/** The calendar of the dashboards. */
import { views } from '../../core/registry';

views.registerLazy(() => import('./view'), 'MCalendarView');
