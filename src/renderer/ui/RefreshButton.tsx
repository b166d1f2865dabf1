import { Button } from "@mantine/core";
import { ArrowsClockwiseIcon } from "@phosphor-icons/react";

/** Asks for a list anew, beside its heading. */
export function RefreshButton({ onClick, logged }: { onClick(): void; logged?: object }) {
  return (
    <Button
      size="xs"
      variant="subtle"
      color="gray"
      leftSection={<ArrowsClockwiseIcon size={16} />}
      onClick={onClick}
      {...logged}
    >
      刷新
    </Button>
  );
}
