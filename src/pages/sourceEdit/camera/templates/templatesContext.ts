/*
 * Passes one TemplateStore down the component tree by React context; useTemplates throws without a
 * provider above, so callers never receive undefined.
 */
import { createContext, use } from "react";

import type { TemplateStore } from "#pages/sourceEdit/camera/templates/templateStore.ts";

export const TemplatesContext = createContext<TemplateStore | undefined>(undefined);

/** The host's beauty templates, for the camera's panels. */
export function useTemplates(): TemplateStore {
  const templates = use(TemplatesContext);
  if (!templates) throw new Error("A camera's panel stands outside of its editor.");
  return templates;
}
