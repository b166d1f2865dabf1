import { shell } from "#platform/desktop/page/shell.ts";

/**
 * For a page that takes files wherever they are dropped: those over a frame that has no use for them come to the page,
 * which the frame lets through until they are dropped or gone. Returns what ends it.
 */
export function takeFilesOverFrames(): () => void {
  const style = document.createElement("style");
  style.textContent = "iframe { pointer-events: none !important }";
  const ends = [
    shell.on("desktop:frame-files", () => document.head.append(style)),
    () => style.remove(),
  ];
  const leave = ({ type, relatedTarget }: DragEvent) => {
    if (type === "drop" || !relatedTarget) style.remove(); // nothing beneath: they have left the window
  };
  for (const type of ["drop", "dragleave"] as const) {
    addEventListener(type, leave, true);
    ends.push(() => removeEventListener(type, leave, true));
  }
  return () => {
    for (const end of ends) end();
  };
}
