import { useState } from "react";

/**
 * For a slider that keeps its own value while it is under the hand: what is told meanwhile waits until it is
 * let go. The members are the slider's properties.
 */
export function useHeldValue(value: number, onSet: (value: number) => void) {
  const [held, setHeld] = useState<number>();
  return {
    value: held ?? value,
    onChange: setHeld,
    onChangeEnd(end: number) {
      onSet(end);
      setHeld(undefined);
    },
  };
}
