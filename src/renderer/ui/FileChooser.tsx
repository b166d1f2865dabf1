import { FileButton, type FileButtonProps } from "@mantine/core";
import { useRef } from "react";

/** The button that `children` makes opens the system's chooser; the same file counts each time. */
export function FileChooser<Multiple extends boolean = false>({
  onChange,
  ...rest
}: Omit<FileButtonProps<Multiple>, "resetRef">) {
  const reset = useRef<() => void>(null);
  return (
    <FileButton<Multiple>
      {...(rest as FileButtonProps<Multiple>)}
      resetRef={reset}
      onChange={(files) => {
        onChange(files);
        reset.current?.(); // Chromium tells only of another one than before
      }}
    />
  );
}
