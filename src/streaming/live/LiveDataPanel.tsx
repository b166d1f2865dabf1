import { ChartLineIcon, EyeIcon, EyeSlashIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { settings } from "#common/settings.ts";
import { textOf } from "#common/text.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { Section } from "#renderer/ui/Section.tsx";

import css from "#streaming/live/LiveDataPanel.module.css";

const POLL_EVERY = 10_000;

/** The live in figures, as the service counts them. A host who would rather not know hides them. */
export function LiveDataPanel({ liveId }: { liveId: string }) {
  const [isShown, setShown] = useState(true);
  const figures = useFigures(liveId, isShown);
  return (
    <Section
      title="实时数据"
      actions={
        <>
          <IconButton
            icon={isShown ? EyeIcon : EyeSlashIcon}
            label={isShown ? "隐藏数据" : "显示数据"}
            onClick={() => setShown(!isShown)}
          />
          <IconButton
            icon={ChartLineIcon}
            label="数据大屏"
            onClick={() => openDataScreen(liveId)}
          />
        </>
      }
    >
      {isShown && figures.length > 0 && (
        <dl className={css.figures}>
          {figures.map(({ name, number }) => (
            <div key={textOf(name)}>
              <dt>{textOf(name)}</dt>
              <dd>{textOf(number)}</dd>
            </div>
          ))}
        </dl>
      )}
    </Section>
  );
}

interface Figure {
  name?: unknown;
  number?: unknown;
}

/** The service says how soon to ask again. */
function useFigures(liveId: string, isWanted: boolean): readonly Figure[] {
  const [figures, setFigures] = useState<readonly Figure[]>([]);
  useEffect(() => {
    if (!isWanted) return undefined;
    let timer: ReturnType<typeof setTimeout>;
    let isOver = false;
    const look = async () => {
      let next = POLL_EVERY;
      try {
        const { statistics, pollInterval } = await liveRoomApi.fetchStatsBoard({ liveId });
        next = pollInterval || POLL_EVERY;
        if (Array.isArray(statistics) && !isOver) setFigures(statistics as Figure[]);
      } catch (error) {
        rendererLogger.info("[LiveDataPanel]fail", error);
      }
      if (!isOver) timer = setTimeout(() => void look(), next);
    };
    void look();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [liveId, isWanted]);
  return figures;
}

function openDataScreen(liveId: string): void {
  rendererLogger.info("View_FuncUse_DataDetail");
  openExternal(`${settings.pageAddress}/app/mqv/live-data-screen/index.html?liveId=${liveId}`);
}
