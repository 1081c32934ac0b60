/** The editor of the alarm's rules: its sensors, and what happens when they tell of trouble. */
import { addRoutes } from '../../../ui/routes';

addRoutes({ 'edit-alarm': async (home, mode, kind) => (await import('./open')).openAlarmEditor(home, mode, kind) });
