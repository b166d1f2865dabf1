/**
 * What a browser does on these keys has no place in a window of the program. Runs in every document
 * before its own scripts, in those of the service too: there no page of ours sees the key.
 */
export const STOP_BROWSER_KEYS = `addEventListener("keydown", (event) => {
  const { ctrlKey, altKey, shiftKey, metaKey, key } = event;
  const names = [ctrlKey && "ctrl", altKey && "alt", shiftKey && "shift", metaKey && "meta", key.toLowerCase()];
  if (/^(ctrl\\+(n|t|p|w|u|s|o|g|f|h|j|d|r|\\+|-|=|0|f5)|ctrl\\+shift\\+(n|t|i|j|c|r|w|delete)|(shift\\+)?f5|f[137]|f1[012]|alt\\+(arrowleft|arrowright|home))$/
    .test(names.filter(Boolean).join("+"))) event.preventDefault();
}, true);`;
