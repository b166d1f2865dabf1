/** The part of the package that we use. Its own types bring all of Node's into every page. */
declare module "qrcode" {
  export function toString(
    text: string,
    options: { type: "svg"; margin: number; color: { light: string } },
  ): Promise<string>;
}
