/** All radio systems and LAN vendors by name: the exports of the files beside this one, one for each family. */
import { systemsIn } from '../kit/lookup';

const files = import.meta.glob<Record<string, unknown>>(['./*.ts', '!./index.ts', '!./*.test.ts'], { eager: true });

export const Systems = systemsIn(Object.values(files));
