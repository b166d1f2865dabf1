import { forwardLines, type Logger } from "#common/logger.ts";
import type { Stores } from "#common/openStores.ts";

/**
 * Hands errors and warnings to `send`, information too while the switch `enableRecordCommonLog` is
 * on. Its first change is followed; later ones count in the next run.
 */
export function forwardBySwitch(
  logger: Logger,
  switches: Stores["featureSwitchStore"],
  send: (text: string) => void,
): void {
  const forwarding = forwardLines(logger, send);
  const follow = (force: boolean) => {
    const levelLowerLimit = switches.isOn("enableRecordCommonLog") ? "info" : "warn";
    forwarding.setForwardLevel({ levelLowerLimit, force });
  };
  follow(true);
  switches.onceDidChange("enableRecordCommonLog", () => follow(false));
}
