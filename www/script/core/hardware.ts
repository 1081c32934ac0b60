/** What a gateway's hardware code tells, and by which values gateways know the modes of their radios. */
import { own } from './own';

interface Hardware {
  /** Names the catalogue of what it can be taught. */
  type: 'k2pro' | 'k3e' | 'k3e_mini' | 'k3' | 'k3_mini' | 'k3plus' | 'k2' | 'k2brix' | 'corvane' | 'k3mini';
  generation?: 'K2' | 'K2+' | 'K3';
  takesBackups?: true;
  /** Its Elero radio has its identities from the factory. */
  hasEleroIds?: true;
}

/** Also of models that are sold no longer. */
const HARDWARE: Record<string, Hardware> = {
  C1: { type: 'k3e', generation: 'K3', takesBackups: true },
  C2: { type: 'k3e_mini', generation: 'K3', takesBackups: true },
  C3: { type: 'k3', generation: 'K3', takesBackups: true },
  C4: { type: 'k3_mini', generation: 'K3', takesBackups: true },
  C6: { type: 'k3', generation: 'K3', hasEleroIds: true },
  CA: { type: 'k3plus', generation: 'K3', takesBackups: true },
  E1: { type: 'k2', generation: 'K2' },
  E2: { type: 'k2brix', generation: 'K2' },
  E6: { type: 'k2', generation: 'K2', hasEleroIds: true },
  E7: { type: 'corvane', generation: 'K2' },
  EA: { type: 'k2pro', generation: 'K2+' },
  XX: { type: 'k3mini' },
};

/** Nothing for a model that the app doesn't know. */
export const hardwareOf = (code: unknown): Partial<Hardware> => own(HARDWARE, String(code ?? '').toUpperCase()) ?? {};

export const MODES_868 = {
  Internorm: '81',
  'HomeMatic/MIP/IN': '0D',
  'MIP/IN': '0D',
  HomeMatic: '0D',
  FS20: '13',
  RS2W: '16',
  WIR: '80',
  QUENLIT3: '83',
  ELERO: '84',
} as const;
export const MODES_433 = {
  Standard: '01',
  'motion-blinds': '02',
  Brel: '05',
  erfal: '03',
  MHZ: '06',
} as const;
