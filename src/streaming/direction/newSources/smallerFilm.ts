import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { toast } from "#renderer/ui/toast.tsx";

/** The host reads that a film is made smaller, and how that ends; what is not made is empty or false. */
export async function tellOfSmallerFilm<Made>(film: string, making: Promise<Made>): Promise<Made> {
  const key = `HIGH_BITRATE_${film}`;
  toast.info("正在视频压缩处理中...", { key, seconds: 0 });
  const made = await making;
  toast.close(key);
  if (!made) {
    toast.error("视频压缩失败", { seconds: 3 });
    return made;
  }
  toast.success("视频压缩成功");
  reportCostReduction({
    mainType: "make",
    subType: "lowerVideoBitrate",
    scene: "local-media-size-limit",
    extraInfo: "",
  });
  return made;
}
