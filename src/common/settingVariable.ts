/**
 * The environment variable of a setting: `gatewayAddress` is WORKBENCH_GATEWAY_ADDRESS. It stands apart:
 * who writes such variables must do so before the settings are loaded.
 */
export function settingVariable(name: string): string {
  return `WORKBENCH_${name.replace(/[A-Z]/g, "_$&").toUpperCase()}`;
}
