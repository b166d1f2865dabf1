/** Packages that are not built into the program: they are large or have native parts, and no start needs them. */
export const packagesLoadedLate = ["sharp", "systeminformation"];
