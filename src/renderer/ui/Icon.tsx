import type { SVGProps } from "react";

import type { IconName } from "#renderer/ui/iconName.ts";
import pictures from "#renderer/ui/icons.svg?no-inline";

/** One of the program's pictures by its name. Takes the colour of the text around it. */
export function Icon({
  type,
  ...others
}: { type: IconName } & Omit<SVGProps<SVGSVGElement>, "type">) {
  return (
    <svg width={20} height={20} fill="currentColor" aria-hidden {...others}>
      <use href={`${pictures}#${type}`} />
    </svg>
  );
}
