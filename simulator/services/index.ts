/** The web services around the home. Each is a file of its own that adds its hosts; a new one is a row here. */
import type { Home } from '../home';
import { addAccountService } from './account';
import { addCameras } from './cameras';
import { addCloud } from './cloud';
import { addConnections } from './connections';
import { addPages } from './pages';
import { addPlaces } from './places';
import { Services } from './state';
import { addUpdates } from './updates';
import { addWeather } from './weather';

const SERVICES: ((home: Home, services: Services) => void)[] = [
  addAccountService,
  addCameras,
  addCloud,
  addConnections,
  addPages,
  addPlaces,
  addUpdates,
  addWeather,
];

export function addServices(home: Home): Services {
  const services = new Services();
  for (const add of SERVICES) add(home, services);
  return services;
}
