/** Winkhaus door locks: where they are. The home gateway does the rest. */
import { discovery, type Found } from './discovery';

/** "WH_01" or "WH_02" in the id tells the model. */
export const discoverWithTimeout = discovery<Found & { id: string }>('winkhaus');
