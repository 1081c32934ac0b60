/** Taking an address apart for a request. */
interface UrlParts {
  protocol?: string;
  auth?: string;
  hostname?: string;
  port?: string;
  path?: string;
}

export const XC_url = {
  /** An address in the query is left alone: the first "://" ends the scheme, the last "@" the credentials. */
  parse(address: string): UrlParts {
    const [, scheme, authority, path] = /^(.*?):\/\/([^/]*)(.*)$/s.exec(address) ?? [];
    if (scheme === undefined || authority === undefined) return {};
    const at = authority.lastIndexOf('@');
    const host = authority.slice(at + 1).split(':');
    return {
      protocol: `${scheme}:`,
      path: path || '/',
      ...(at >= 0 && { auth: authority.slice(0, at) }),
      ...(host.length <= 2 && { hostname: host[0], port: host[1] ?? '80' }),
    };
  },
};
