/** Between the program and the local service that it starts. */
export const ServiceWord = {
  MAY_LISTEN: "may I listen?",
  LISTEN: "listen",
  LISTENING: "listening",
} as const;
