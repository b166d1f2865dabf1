import { useEffect, useState } from "react";

/** By then what was set has come back, or was not taken. */
const ANSWERED_AFTER = 1000;

/**
 * For a slider that keeps its own value while it is under the hand, and then until that is told: the next key
 * would else start from the old one. The members are the slider's properties.
 */
export function useHeldValue(value: number, onSet: (value: number) => void) {
  const [held, setHeld] = useState<{ readonly value: number; readonly isSet: boolean }>();
  useEffect(() => {
    if (!held?.isSet) return undefined;
    const letGo = () => setHeld(undefined);
    const timer = setTimeout(letGo, held.value === value ? 0 : ANSWERED_AFTER);
    return () => clearTimeout(timer);
  }, [held, value]);
  return {
    value: held?.value ?? value,
    onChange: (next: number) => setHeld({ value: next, isSet: false }),
    onChangeEnd(end: number) {
      onSet(end);
      setHeld({ value: end, isSet: true });
    },
  };
}
