import { Tooltip } from "@mantine/core";
import { useState } from "react";

/** One line that ends in dots where there is no room for it; the pointer is told the whole text then. */
export function Cut({ children, className = "" }: { children: string; className?: string }) {
  const [isCut, setCut] = useState(false);
  return (
    <Tooltip label={children} disabled={!isCut} multiline maw={420}>
      <span
        className={`cut ${className}`}
        style={{ display: "block" }}
        onPointerEnter={({ currentTarget: { scrollWidth, clientWidth } }) =>
          setCut(scrollWidth > clientWidth)
        }
        onPointerDown={() => setCut(false)} // he has read it, and a menu may open
      >
        {children}
      </span>
    </Tooltip>
  );
}
