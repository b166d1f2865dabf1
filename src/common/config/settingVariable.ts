/** The environment variable of a setting: `gatewayAddress` is WORKBENCH_GATEWAY_ADDRESS. */
export function settingVariable(name: string): string {
  return `WORKBENCH_${name.replace(/[A-Z]/g, "_$&").toUpperCase()}`;
}
