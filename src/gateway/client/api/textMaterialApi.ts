import { wrap } from "#gateway/client/api/wrappers.ts";
import { textMaterialCalls } from "#gateway/protocol/calls/textMaterial.ts";

/** The host's texts at the service. */
export const textMaterialApi = wrap(textMaterialCalls);
