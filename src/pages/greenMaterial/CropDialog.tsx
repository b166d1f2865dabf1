import { Button, Modal, TextInput } from "@mantine/core";
import { useEffect, useState } from "react";
import Cropper, { type Area } from "react-easy-crop";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/greenMaterial/GreenMaterial.module.css";

const logged = clickLog("green-material");
const LONGEST = 10;
const SIZE = { width: 566, height: 520 };

/** The host cuts an upright part out of a picture and names it; `onSave` gets the part. */
export function CropDialog(props: {
  picture: File;
  name: string;
  onSave(part: File, name: string): Promise<void>;
  onClose(): void;
}) {
  const { picture, onSave, onClose } = props;
  const [name, setName] = useState(props.name.slice(0, LONGEST));
  const [address] = useState(() => URL.createObjectURL(picture));
  const [crop, setCrop] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  const [area, setArea] = useState<Area>();
  const [isSaving, setSaving] = useState(false);
  useEffect(() => {
    tellMain(IpcChannel.CHANGE_WINDOW_SIZE, { ...SIZE, height: 738 });
    return () => {
      URL.revokeObjectURL(address);
      tellMain(IpcChannel.CHANGE_WINDOW_SIZE, SIZE);
    };
  }, [address]);
  const save = async () => {
    if (!area) return;
    setSaving(true);
    try {
      await onSave(await cut(picture, area), name.trim() || picture.name);
    } catch (error) {
      rendererLogger.error("[green-material]cut", picture.type, error);
      toast.error("上传的文件类型不支持"); // a drawing shows, but has no pixels to cut
    }
    onClose();
  };
  return (
    <Modal opened fullScreen withCloseButton={false} onClose={onClose} title="绿幕背景编辑">
      <div className={css.cropper}>
        <Cropper
          image={address}
          aspect={9 / 16}
          crop={crop}
          zoom={zoom}
          onCropChange={setCrop}
          onZoomChange={setZoom}
          onCropComplete={(_, pixels) => setArea(pixels)}
        />
      </div>
      <footer className={css.foot}>
        <TextInput
          className="grow"
          label="素材名"
          placeholder="素材名称，最多10个字符"
          maxLength={LONGEST}
          value={name}
          onChange={({ currentTarget }) => setName(currentTarget.value)}
          {...logged("crop-material__input")}
        />
        <Button onClick={onClose} {...logged("crop-material__quXiao")}>
          取消
        </Button>
        <Button
          variant="filled"
          disabled={!name.trim() || !area}
          loading={isSaving}
          onClick={() => void save()}
          {...logged("crop-material__baoCun")}
        >
          保存
        </Button>
      </footer>
    </Modal>
  );
}

/** In the picture's own pixels. */
async function cut(picture: File, { x, y, width, height }: Area): Promise<File> {
  const bitmap = await createImageBitmap(picture, x, y, width, height);
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext("2d")?.drawImage(bitmap, 0, 0);
  bitmap.close();
  const type = picture.type === "image/png" ? picture.type : "image/jpeg";
  const part = await canvas.convertToBlob({ type, quality: 1 });
  return new File([part], picture.name, { type });
}
