/** The mail to the support, as an address that the system's mail program opens. */
import { CFG } from '../../core/config';
import type { SupportAnswer } from './support-data';

interface SupportMail {
  message: string;
  ticket: string;
  app: object;
  /** Each of these only when the user attaches it. */
  configuration?: unknown;
  gateways?: SupportAnswer[];
  errors?: unknown;
}

const GAP = '\n\n';
const attached = (data: unknown): string => (data === undefined ? 'Not attached' : JSON.stringify(data));

export function mailAddress({ message, ticket, app, configuration, gateways, errors }: SupportMail): string {
  const subject = `Support Email von ${CFG.defaults.appName}${ticket && ` [#${ticket}]`}`;
  const body = [
    message + GAP + GAP,
    'Developer Info:',
    'App:',
    JSON.stringify(app),
    'Config:',
    attached(configuration),
    gateways ? answersOf(gateways).replaceAll('=', '_equals_') : attached(undefined),
    'Error Log:',
    attached(errors),
  ].join(GAP);
  // The support's tools read these words for the two characters.
  const query = { subject, body: body.replaceAll('&', '_and_') };
  const fields = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return `mailto:${CFG.defaults.supportMail}?${fields.join('&')}`;
}

const answersOf = (answers: SupportAnswer[]): string =>
  GAP +
  answers
    .flatMap(({ type, gw, res, err }) => [`${GAP}${gw}: ${type}`, res && JSON.stringify(res), err?.message])
    .filter(Boolean)
    .join(GAP);
