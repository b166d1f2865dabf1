import { Anchor } from "@mantine/core";

import { openExternal } from "#renderer/base/openExternal.ts";

/** A hint whose words the service gives; with a link where it goes on. */
export interface TextPrompt {
  readonly text?: string;
  readonly linkText?: string;
  readonly link?: string;
}

export function DynamicTextPrompt(props: TextPrompt & { className?: string }) {
  const { text, linkText, link, className } = props;
  return (
    <span className={className ?? "label"}>
      {text}
      {link && (
        <Anchor component="button" size="sm" ml={4} onClick={() => openExternal(link)}>
          {linkText || link}
        </Anchor>
      )}
    </span>
  );
}
