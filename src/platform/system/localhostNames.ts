import dns from "node:dns";

/**
 * Browsers take every name under `localhost` for this machine; Node does not. After this call its
 * requests reach such names too.
 */
export function reachLocalhostNames(): void {
  const lookup = dns.lookup as (name: string, ...rest: unknown[]) => void;
  const reach = (name: string, ...rest: unknown[]) => {
    lookup(/\.localhost$/i.test(name) ? "localhost" : name, ...rest);
  };
  dns.lookup = Object.assign(reach, dns.lookup);
}
