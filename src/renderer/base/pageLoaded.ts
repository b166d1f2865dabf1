/** In milliseconds: what is the page's own comes from this machine. */
const LONGEST = 1000;

/**
 * Completes when the page has what is its own. A script or a frame of the service that begins earlier holds
 * up its load event, by which a start is measured and from which on a page is watched that hangs.
 */
export const pageLoaded = new Promise<void>((resolve) => {
  if (document.readyState === "complete") resolve();
  else addEventListener("load", () => resolve(), { once: true });
  setTimeout(resolve, LONGEST);
});
