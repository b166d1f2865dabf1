/**
 * Who is linked with whom: BB host with host, BC host with a viewer, and the forms with many
 * hosts.
 */
export const LinkMicType = {
  BB: 0,
  BC: 1,
  BB_PK: 2,
  BB_MULTI: 3,
  NULL: 4,
  BB_MULTI_PK: 5,
} as const;
export type LinkMicType = (typeof LinkMicType)[keyof typeof LinkMicType];
