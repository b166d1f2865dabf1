/// <reference types="vite/types/importMeta.d.ts" />

/** A page, style or script that the service serves as it stands. */
declare module "*?raw" {
  const text: string;
  export default text;
}
