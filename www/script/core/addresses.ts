/** Taking web addresses apart and putting them together, in the form in which tasks and rules keep them. */
export interface AddressRecord {
  method?: string;
  /**
   * Without colon or slashes, as in "https": `objToUrl` adds the "://" itself.
   */
  protocol?: string;
  hostname?: string;
  port?: string;
  pathname?: string;
  query?: Record<string, string>;
}

interface AddressParts {
  scheme?: string;
  user?: string;
  pass?: string;
  host?: string;
  port?: string;
  path?: string;
  query?: string;
  fragment?: string;
}

const ADDRESS =
  /^(?:(?<scheme>[^:/?#]+):)?(?:\/\/(?:(?<user>[^:@/?#]*)(?::(?<pass>[^@/?#]*))?@)?(?<host>[^:/?#]*)(?::(?<port>\d+))?)?(?<path>[^?#]*)(?:\?(?<query>[^#]*))?(?:#(?<fragment>.*))?$/;

export const MUrlParser = {
  parse(address: string): AddressParts {
    const parts = Object.entries(ADDRESS.exec(address)?.groups ?? {});
    // Missing and empty parts are both left out, so a caller reads undefined for either.
    return Object.fromEntries(parts.filter(([, part]) => part));
  },
  urlToObj(address: string): AddressRecord {
    const parts = MUrlParser.parse(/^(https?|ftp):\/\//.test(address) ? address : `http://${address}`);
    return {
      method: 'GET',
      port: parts.port,
      hostname: parts.host,
      pathname: parts.path,
      protocol: parts.scheme,
      query: MUrlParser.fromQuery(parts.query),
    };
  },
  objToUrl({ protocol, hostname, port, pathname, query }: AddressRecord): string {
    const scheme = protocol ? `${protocol}://` : '';
    return `${scheme}${hostname ?? ''}${port ? `:${port}` : ''}${pathname ?? ''}${MUrlParser.toQuery(query)}`;
  },
  /** Neither way encodes: the address is kept as the user typed it. */
  toQuery(query?: Record<string, unknown>): string {
    const pairs = Object.entries(query ?? {}).map(([name, value]) => `${name}=${value}`);
    return pairs.length ? `?${pairs.join('&')}` : '';
  },
  fromQuery(text?: string): Record<string, string> {
    if (!text) return {};
    return Object.fromEntries(
      text.split('&').map((piece) => {
        // Only the first "=" parts name from value, so "token=YWJj==" keeps "YWJj==". Of equal
        // names the last one stays.
        const at = piece.indexOf('=');
        return at < 0 ? [piece, ''] : [piece.slice(0, at), piece.slice(at + 1)];
      }),
    );
  },
};
