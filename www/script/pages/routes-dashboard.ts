/** The dashboard. */
import { addRootRoutes } from '../ui/routes';
import { MDashboardPage } from './dashboard/page';

// Imported at the top, the page's code loads together with this route.
addRootRoutes({ dashboard: () => new MDashboardPage() });
