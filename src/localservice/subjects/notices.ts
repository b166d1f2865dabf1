import { settings } from "#common/settings.ts";
import { subject } from "#localservice/subject.ts";

const noticesSubject = subject({
  title: "Notices and help",
  permissions: ["enableIconFluctuation_V5"],
  documents: {
    notices: {
      ids: ["46af22fcb5284b3780eff72dc8aa1516"],
      content: { banners: [], dynamicResolutionTips: {} },
    },
    GENERAL_PROMPT: {
      ids: ["69a644e4cfcd458d92c6dcc4e6171d26", "db823c05ec3240ab98713065f5a46afc"],
      content: {
        mobileCameraBeforeUsage: {
          text: "用数据线连接手机，或让手机和电脑在同一局域网，并保持手机亮屏",
          linkText: "查看教程",
          link: `${settings.documentsAddress}/phone`,
        },
        rapidModeSettingUsage: {
          text: "极速模式会关闭部分特效，让配置较低的电脑也能流畅直播。",
        },
      },
    },
    guides: { ids: ["339131", "4dc5245e510145c688f4771981e06c04"], content: { data: [] } },
  },
});
export default noticesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    notices: typeof noticesSubject;
  }
}
