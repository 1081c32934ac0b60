/**
 * Whom HTTPS trusts. Locks, hubs and fans prove themselves with a certificate from their factory, which can't name the
 * address that a router gives them. One that the user has named is itself the proof for the device that shows it.
 */
import { X509Certificate } from 'node:crypto';
import { readFileSync } from 'node:fs';
import * as tls from 'node:tls';

const ONE = /-----BEGIN CERTIFICATE-----[\s\S]+?-----END CERTIFICATE-----/g;

function certificatesIn(file: string): X509Certificate[] {
  try {
    return (readFileSync(file, 'utf8').match(ONE) ?? []).map((one) => new X509Certificate(one));
  } catch (error) {
    console.error(`The certificates in ${file} can't be read: ${(error as Error).message}`);
    return [];
  }
}

/** What connections are opened with. Without a named certificate all is as everywhere. */
export function trustIn(file: string | undefined): tls.ConnectionOptions {
  const named = file ? certificatesIn(file) : [];
  if (!named.length) return {};
  const prints = new Set(named.map(({ fingerprint256 }) => fingerprint256));
  // A factory's own certificate needn't be known beside that of the device.
  const secureContext = tls.createSecureContext({
    ca: [...tls.rootCertificates, ...named.map(String)],
    allowPartialTrustChain: true,
  });
  return {
    secureContext,
    checkServerIdentity: (host, certificate) =>
      prints.has(certificate.fingerprint256) ? undefined : tls.checkServerIdentity(host, certificate),
  };
}
