/*
 * Shows the files that scenes miss and lets the host pick others, one by one or from a folder. The
 * rows and their states live in missingFileStore; the dialog observes it and redraws when they
 * change. A file picked in a row is checked for its kind and then noted in the store, and the
 * confirm button hands over to the store's apply.
 */
import { Tooltip } from "@mantine/core";
import { Button, Group, Modal, Table } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { IMAGE_ACCEPT, MEDIA_ACCEPT } from "#common/media.ts";
import { SourceType } from "#common/sources.ts";
import { pathOf } from "#platform/desktop/page/files.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { FileChooser } from "#renderer/ui/FileChooser.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import {
  baseNameOf,
  type MissFileRow,
  MissFileState,
  missingFileStore as store,
} from "#streaming/direction/localFiles/missingFileStore.ts";
import { isPictureToAdd, isFilmToAdd } from "#streaming/direction/newSources/addSources.ts";

import css from "#streaming/direction/localFiles/MissingFilesDialog.module.css";

/** Lists the files that scenes have lost, each with the way to another one. */
export const MissingFilesDialog = observer(function MissingFilesDialog() {
  // A click outside or Escape does not close the dialog, so choices are not lost by accident. The
  // title's close button and the cancel button both call store.close, without apply.
  return (
    <Modal
      opened={store.isShown}
      size={560}
      closeOnClickOutside={false}
      closeOnEscape={false}
      onClose={store.close}
      title="文件缺失"
    >
      <Group justify="space-between" mb="sm" wrap="nowrap">
        <span className="label">部分文件路径丢失，请替换后再开启直播</span>
        <Button size="xs" onClick={() => void store.chooseFolder()}>
          批量替换
        </Button>
      </Group>
      <Table.ScrollContainer minWidth={0} mah={320}>
        <Table
          className={css.files}
          layout="fixed"
          verticalSpacing={4}
          withRowBorders={false}
          stickyHeader
        >
          <Table.Thead>
            <Table.Tr>
              <Table.Th w={110}>场景</Table.Th>
              <Table.Th>缺失素材</Table.Th>
              <Table.Th w={230}>替换文件</Table.Th>
            </Table.Tr>
          </Table.Thead>
          <Table.Tbody>
            {store.rows.map((row) => (
              <Table.Tr key={`${row.sceneId} ${row.sourceId}`}>
                <Table.Td className="cut">
                  <Cut>{row.sceneName}</Cut>
                </Table.Td>
                <Table.Td className="cut">
                  <Tooltip label={row.sourcePath}>
                    <span>{row.sourceName}</span>
                  </Tooltip>
                </Table.Td>
                <Table.Td>
                  <Replacement row={row} />
                </Table.Td>
              </Table.Tr>
            ))}
          </Table.Tbody>
        </Table>
      </Table.ScrollContainer>
      <Group justify="flex-end" mt="lg" gap="sm">
        <Button onClick={store.close}>取消</Button>
        <Button variant="filled" onClick={store.apply}>
          确认
        </Button>
      </Group>
    </Modal>
  );
});

/**
 * No text for FILE_SUC: the button then shows the name of the chosen file. A new state needs an
 * entry here or a branch of its own in the button.
 */
const texts = {
  [MissFileState.NO_FILE]: "选择替换素材",
  [MissFileState.FILE_FAIL]: "匹配失败，请重新选择替换素材",
};

/**
 * The source's type decides twice, for what the chooser offers and for the check afterwards: IMAGE
 * takes pictures, anything else takes films. The button turns red when the state is FILE_FAIL, and
 * its tooltip with the full path stays off while there is none.
 */
function Replacement({ row }: { row: MissFileRow }) {
  const { fileState: state, sourceLocalPath: path } = row;
  const isPicture = row.sourceType === SourceType.IMAGE;
  const choose = async (file: File | null) => {
    // No file came back from the chooser; the row keeps what it had.
    if (!file) {
      toast.warning("请确认是否已选择文件");
      return;
    }
    // The path is asked for separately and awaited, because a File from the page does not carry it
    // in its standard fields.
    const chosen = { name: file.name, type: file.type, path: await pathOf(file) };
    // The accept list only steers the chooser, so the kind is checked again here. A file of the
    // wrong kind brings a warning and never reaches the store, and an earlier choice stays.
    if (isPicture ? isPictureToAdd(chosen) : isFilmToAdd(chosen)) store.choose(row, chosen.path);
    else toast.warning("请选择正确的文件类型");
  };
  return (
    <FileChooser
      accept={isPicture ? IMAGE_ACCEPT : MEDIA_ACCEPT}
      onChange={(file) => void choose(file)}
    >
      {(props) => (
        <Tooltip label={path} disabled={!path}>
          <Button
            {...props}
            size="xs"
            fullWidth
            {...(state === MissFileState.FILE_FAIL && { color: "red", variant: "light" })}
          >
            <span className="cut">
              {state === MissFileState.FILE_SUC ? baseNameOf(path) : texts[state]}
            </span>
          </Button>
        </Tooltip>
      )}
    </FileChooser>
  );
}
