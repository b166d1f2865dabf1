import { Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { StoreKey } from "#common/storeKey.ts";
import { isLive } from "#common/streamState.ts";
import { figureColumns, firstFigures } from "#pages/roomStatus/figureRows.ts";
import { roomStatusStore } from "#pages/roomStatus/roomStatusStore.ts";
import { localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { Sign } from "#renderer/ui/Verdict.tsx";

import css from "#pages/roomStatus/Figures.module.css";

/** Sound, picture, line and machine, as the engine measures them each second. */
export const Figures = observer(function Figures() {
  const [state] = useStoreValue(localStore, StoreKey.CURRENT_STREAMING_STATUS);
  const { figures } = roomStatusStore;
  if (!figures) return null;
  return (
    <>
      <dl className={css.first}>
        {firstFigures(figures).map(({ label, value, unit }) => (
          <div key={label}>
            <dd>
              {value} <small>{unit}</small>
            </dd>
            <dt>{label}</dt>
          </div>
        ))}
      </dl>
      <div className={css.columns}>
        {figureColumns(figures, isLive(state)).map((column) => (
          <dl key={column[0]?.label}>
            {column
              .filter(({ value }) => value !== "")
              .map(({ label, value, level, tip }) => (
                <div key={label}>
                  <dd style={{ color: level && `var(--${level})` }}>
                    {value}
                    {level && (
                      <Tooltip label={tip}>
                        <span>
                          <Sign level={level} size={16} />
                        </span>
                      </Tooltip>
                    )}
                  </dd>
                  <dt>{label}</dt>
                </div>
              ))}
          </dl>
        ))}
      </div>
    </>
  );
});
