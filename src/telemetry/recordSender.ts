/** More records than this are not under way at once; the service is down or far too slow then. */
const MOST_UNDER_WAY = 20;

/**
 * Posts records to a tracking service. It never raises an error of its own: a record that cannot be
 * delivered is lost. Without an address it is silent.
 */
export function createRecordSender(address: string): (record: Record<string, unknown>) => void {
  let underWay = 0;
  return (record) => {
    if (!address || underWay >= MOST_UNDER_WAY) return;
    underWay++;
    // "no-cors": the service need not know our address, and its answer tells nothing
    fetch(address, { method: "POST", mode: "no-cors", body: JSON.stringify(record) })
      .catch(() => undefined)
      .finally(() => {
        underWay--;
      });
  };
}
