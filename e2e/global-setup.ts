/** Before the browser tests: the app that they open is the one of these sources. */
import { buildIfStale } from '../shell/build';

export default (): Promise<void> => buildIfStale();
