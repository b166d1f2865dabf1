/** Of the local service. They stand apart: who looks for free ones must do so before the settings are loaded. */
export const usualPorts = { servicePort: "18900", ingestPort: "18935" };
