/** The compiled person.as.ts. */
declare const bytes: Uint8Array<ArrayBuffer>;
export default bytes;
