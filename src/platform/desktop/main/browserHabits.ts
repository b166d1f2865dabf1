/**
 * What a browser does on these keys, and its menu with "reload" and "inspect", have no place in a window of the
 * program; only fields keep the menu, which cuts and pastes there. Runs in every document before its own
 * scripts, in those of the service too: there no page of ours sees the key.
 */
export const STOP_BROWSER_HABITS = `addEventListener("keydown", (event) => {
  const { ctrlKey, altKey, shiftKey, metaKey, key } = event;
  const names = [ctrlKey && "ctrl", altKey && "alt", shiftKey && "shift", metaKey && "meta", key.toLowerCase()];
  if (/^(ctrl\\+(n|t|p|w|u|s|o|g|f|h|j|d|r|\\+|-|=|0|f5)|ctrl\\+shift\\+([a-uw-y]|delete)|(shift\\+)?f5|f[137]|f1[012]|alt\\+(arrowleft|arrowright|home)|shift\\+escape)$/
    .test(names.filter(Boolean).join("+"))) event.preventDefault();
}, true);
addEventListener("contextmenu", (event) => {
  if (!event.target.closest?.("input, textarea, [contenteditable]")) event.preventDefault();
}, true);`;
