/** The setup of a gateway: the first page of an app without one, and a page above others with a model key. */
import { addRootRoutes } from '../ui/routes';

addRootRoutes({
  setup: async (model?: string, done?: () => void) => (await import('./setup')).openSetup(model, done),
});
