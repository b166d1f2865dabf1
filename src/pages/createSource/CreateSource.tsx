import { Tabs, UnstyledButton } from "@mantine/core";
import { type ComponentProps, useEffect, useState } from "react";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { IMAGE_ACCEPT } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { isSameString } from "#common/text.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { userCheckApi } from "#gateway/client/api/userCheckApi.ts";
import type { MaterialEntry } from "#gateway/protocol/calls/liveConfig.ts";
import { readAbilities } from "#pages/createSource/abilities.ts";
import { MATERIAL_ICONS, offeredMaterials, offeredSources } from "#pages/createSource/entries.ts";
import { pathOf } from "#platform/desktop/page/files.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { Icon } from "#renderer/ui/Icon.tsx";
import type { IconName } from "#renderer/ui/iconName.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { type ChosenFile, createSource } from "#windows/createSource.ts";

import css from "#pages/createSource/CreateSource.module.css";

const logged = clickLog("create-source");
const workbench = workbenchOf(createSource);

/** Everything that can be added to the scene. The workbench adds it and closes this window. */
export function CreateSource() {
  const [abilities] = useState(readAbilities);
  const [materials, setMaterials] = useState<readonly MaterialEntry[]>([]);
  useEffect(() => {
    fetchMaterials().then(setMaterials, (error: unknown) =>
      rendererLogger.error("[create-source]no materials", error),
    );
  }, []);

  const tiles = (areMaterials: boolean) =>
    offeredSources
      .filter(({ isMaterial = false }) => isMaterial === areMaterials)
      .filter(({ needs }) => !needs || abilities[needs])
      .map((source) => <SourceTile key={source.type} {...source} />);
  return (
    <WindowFrame>
      <Tabs variant="words" defaultValue="localsource" className={css.body}>
        <Tabs.List px={20}>
          <Tabs.Tab value="localsource">本地元素</Tabs.Tab>
          <Tabs.Tab value="materialsource">素材中心</Tabs.Tab>
        </Tabs.List>
        <Tabs.Panel value="localsource" className={css.tiles} data-once>
          {tiles(false)}
        </Tabs.Panel>
        <Tabs.Panel value="materialsource" className={css.tiles} data-once>
          {materials.map((entry) => (
            <Tile
              key={entry.detail?.type}
              name={entry.detail?.name ?? ""}
              icon={MATERIAL_ICONS[entry.detail?.value ?? ""]}
              onClick={() => addMaterial(entry)}
              {...logged("app__director-source-selector")}
            />
          ))}
          {tiles(true)}
        </Tabs.Panel>
      </Tabs>
    </WindowFrame>
  );
}

async function fetchMaterials(): Promise<MaterialEntry[]> {
  const [{ data = [] }, hasAiCard] = await Promise.all([
    liveConfigApi.fetchMaterialCenterScenes(),
    userCheckApi.checkAiItemCardPermission().then(
      (permission) => isSameString(permission.data, true),
      (error: unknown) => {
        rendererLogger.error("[create-source]checkIntelligentCard", error);
        return false; // the other materials are offered all the same
      },
    ),
  ]);
  return offeredMaterials(
    data.map(({ bizScene }) => bizScene),
    hasAiCard,
  );
}

function SourceTile({ type, name, icon, log }: (typeof offeredSources)[number]) {
  const tile = { name, icon, ...(log && logged(`app__${log}`, log, name)) };
  if (type !== SourceType.IMAGE) return <Tile {...tile} onClick={() => addSource(type)} />;
  return (
    <FileChooser
      multiple
      accept={IMAGE_ACCEPT}
      onChange={(files) => void addPictures(files)}
      inputProps={logged("app__director-source-selector-container")}
    >
      {(props) => <Tile {...tile} {...props} />}
    </FileChooser>
  );
}

function Tile({
  name,
  icon,
  ...others
}: { name: string; icon: IconName | undefined } & ComponentProps<"button">) {
  return (
    <UnstyledButton className={css.tile} {...others}>
      {icon ? <Icon type={icon} width={40} height={40} /> : <i />}
      <span className="cut">{name}</span>
    </UnstyledButton>
  );
}

function addSource(sourceType: SourceType, data?: { files: readonly ChosenFile[] }): void {
  rendererLogger.info("[create-source]create source of type: ", sourceType, data ?? "");
  workbench.say(IpcChannel.EVENT_CREATE_SOURCE_ACTION, {
    event: WindowEvent.EVENT_CREATE_SOURCE_BY_TYPE,
    sourceType,
    ...(data && { data }),
    logExtend: { clickTime: Date.now() },
  });
}

async function addPictures(chosen: readonly File[]): Promise<void> {
  if (chosen.length === 0) return;
  const files = await Promise.all(
    chosen.map(async (file) => ({ name: file.name, path: await pathOf(file) })),
  );
  addSource(SourceType.IMAGE, { files });
}

function addMaterial(materialEntry: MaterialEntry): void {
  rendererLogger.info("[create-source]create material source: ", materialEntry);
  workbench.say(IpcChannel.EVENT_CREATE_SOURCE_ACTION, {
    event: WindowEvent.EVENT_CREATE_MATERIAL_SOURCE,
    materialEntry,
  });
}
