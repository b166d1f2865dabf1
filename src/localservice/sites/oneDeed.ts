import type { MiddlewareHandler } from "hono";

import type { Account } from "#localservice/accounts.ts";

/** What a page sends with something that must happen once; the same again when it has heard no answer. */
const HEADER = "Idempotency-Key";
const KEPT = 1000;

/** A deed that comes twice is done once, and both get its answer. One that failed can be tried again. */
export function oneDeed(): MiddlewareHandler<{ Variables: { account: Account } }> {
  const deeds = new Map<string, Promise<Response>>();
  return async (c, next) => {
    const key = c.req.header(HEADER);
    if (!key) return next();
    const name = JSON.stringify([c.var.account.id, c.req.method, c.req.path, key]);
    const known = deeds.get(name);
    if (known) return (await known).clone();
    const done = next().then(() => c.res.clone());
    deeds.set(name, done);
    const [oldest] = deeds.keys();
    if (deeds.size > KEPT && oldest !== undefined) deeds.delete(oldest);
    const forget = () => deeds.delete(name);
    const answer = await done.catch((error: unknown) => {
      forget();
      throw error;
    });
    if (!answer.ok) forget();
    return undefined;
  };
}
