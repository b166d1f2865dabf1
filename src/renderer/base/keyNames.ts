/**
 * Names of keys as shortcuts are stored, by the numbers that the browser gives them. Letters and digits are
 * named by what stands on the key, whatever else is held down.
 */
const NAMES: Readonly<Record<number, string>> = {
  8: "backspace",
  9: "tab",
  13: "enter",
  16: "shift",
  17: "ctrl",
  18: "alt",
  20: "capslock",
  27: "esc",
  32: "space",
  33: "pageup",
  34: "pagedown",
  35: "end",
  36: "home",
  37: "left",
  38: "up",
  39: "right",
  40: "down",
  45: "ins",
  46: "del",
  91: "meta",
  93: "meta",
  106: "*",
  107: "plus",
  109: "-",
  110: ".",
  111: "/",
  186: ";",
  187: "=",
  188: ",",
  189: "-",
  190: ".",
  191: "/",
  192: "`",
  219: "[",
  220: "\\",
  221: "]",
  222: "'",
  224: "meta",
};

const NUM_LOCK = 144;
/** The input method has taken the key. */
const TAKEN = 229;

interface PressedKey {
  keyCode: number;
  key: string;
  altKey: boolean;
  ctrlKey: boolean;
  shiftKey: boolean;
  metaKey: boolean;
}

export function keyName({ keyCode, key }: PressedKey): string {
  const isLetterOrDigit = (keyCode >= 48 && keyCode <= 57) || (keyCode >= 65 && keyCode <= 90);
  if (isLetterOrDigit) return String.fromCodePoint(keyCode).toLowerCase();
  if (keyCode >= 96 && keyCode <= 105) return String(keyCode - 96); // the number pad
  return NAMES[keyCode] ?? key.toLowerCase();
}

/** "ctrl+t": one held key at most, then the key itself. Nothing for a key that cannot be bound. */
export function shortcutOf(pressed: PressedKey): string | undefined {
  if (pressed.keyCode === NUM_LOCK || pressed.keyCode === TAKEN) return undefined;
  const name = keyName(pressed);
  const [held] = heldBeside(pressed);
  return name && held ? `${held}+${name}` : name || undefined;
}

/** The shortcut that is pressed now: with one more key held down it is none. */
export const pressedShortcut = (pressed: PressedKey): string | undefined =>
  heldBeside(pressed).length > 1 ? undefined : shortcutOf(pressed);

function heldBeside(pressed: PressedKey): string[] {
  const { altKey: alt, ctrlKey: ctrl, shiftKey: shift, metaKey: meta } = pressed;
  const own = keyName(pressed);
  return Object.entries({ alt, ctrl, shift, meta }).flatMap(([name, isHeld]) =>
    isHeld && name !== own ? [name] : [],
  );
}
