import { BACKGROUND_BLUR_FILTER, CHROMA_KEY_FILTER } from "#common/filters.ts";
import { settings } from "#common/settings.ts";

const icon = (name: string) => `${settings.contentAddress}/picture/effect/${name}.svg`;

/** Filters that hosts may put on their camera as effects; a parameter is named as the filter's property. */
export const cameraEffects = {
  tab_info: [
    {
      tab_name: "画面",
      effect_list: [
        {
          effect_id: BACKGROUND_BLUR_FILTER,
          icon_name: "朦胧",
          icon_url: icon("haze"),
          effect_param: [{ param_id: "blur", param_name: "强度", param_min: 0, param_max: 100 }],
        },
      ],
    },
    {
      tab_name: "抠像",
      effect_list: [
        {
          effect_id: CHROMA_KEY_FILTER,
          icon_name: "去绿色",
          icon_url: icon("key"),
          effect_param: [
            { param_id: "similarity", param_name: "相似度", param_min: 1, param_max: 1000 },
            { param_id: "smoothness", param_name: "平滑度", param_min: 1, param_max: 1000 },
          ],
        },
      ],
    },
  ],
};

const room = '<rect width="56" height="56" rx="12" fill="#b9cdd2"/>';
const person =
  '<path d="M14 56c0-14 6-18 14-18s14 4 14 18z" fill="#c8565a"/><circle cx="28" cy="25" r="11" fill="#f3c6a5"/>';

const drawn = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 56 56" width="112" height="112">${content}</svg>`;

export const effectPictures: Readonly<Record<string, string>> = {
  haze: drawn(
    `<filter id="soft"><feGaussianBlur stdDeviation="2.5"/></filter>${room}<g filter="url(#soft)">${person}</g>`,
  ),
  key: drawn(
    `<rect width="56" height="56" rx="12" fill="#58b368"/><path d="M0 12Q0 0 12 0H28V56H12Q0 56 0 44z" fill="#3e3b39"/>${person}`,
  ),
};
