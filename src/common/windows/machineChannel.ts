/** What a page asks main about the machine. */
export const MachineChannel = {
  /** Answers `MemoryFigures`, as they really are. */
  MEMORY: "machine:memory",
  /** Answers the first processor's model. */
  PROCESSOR: "machine:processor",
  /** Answers `MachineFacts`. */
  FACTS: "machine:facts",
  /** Answers the number of the page's own process. */
  PAGE_PROCESS: "machine:page-process",
  /** Answers `PageUse`. */
  PAGE_USE: "machine:page-use",
  /** Answers `SecurityToken`. */
  SECURITY_TOKEN: "machine:security-token",
} as const;
export type MachineChannel = (typeof MachineChannel)[keyof typeof MachineChannel];

/** What the page's process takes now. */
export interface PageUse {
  /** Percent of one core since it was last asked. */
  cpu: number;
  /** Kilobytes. */
  memory: number;
}

/** The login form hands it to the service, which knows the device by it. */
export interface SecurityToken {
  ret: boolean;
  token: string;
}

/** By what the service knows a machine. */
export interface MachineFacts {
  /** Of its first network adapter; empty without one. */
  hardwareAddress: string;
  /** Kind and release. */
  system: string;
}
