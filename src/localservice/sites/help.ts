import { Hono } from "hono";
import { html } from "hono/html";

const questions = {
  "怎样开播？": "点右下角的“创建场次”，填好标题后点“立即开播”。",
  "怎样添加画面？": "点左侧的“添加元素”，可以选摄像头、图片、视频、文字，也可以共享窗口或桌面。",
  观众说听不到声音: "看画面下方的麦克风：有声音时会变绿，红色表示已静音，点一下就能恢复。",
  "画面卡顿怎么办？": "点右下角的信号图标，按“播前检测”给出的办法处理。",
  "怎样和别的主播连线？": "开播后在“直播工具”里选“主播连线”或“主播PK”。",
  "暂停和结束有什么不同？": "暂停后可以继续同一场直播；结束后这场直播就关闭了。",
};

/** What a part of the program asks for by its address comes first. */
const topics: Readonly<Record<string, readonly [question: string, answer: string]>> = {
  beauty: [
    "怎样调整美颜？",
    "在左侧的元素里选中摄像头，打开设置后选“美颜”。拖动滑块时，画面会马上变化。",
  ],
  devices: [
    "摄像头没有画面怎么办？",
    "重新插拔摄像头，直接接在电脑上，不要经过分线器；再关掉其他正在用它的软件。",
  ],
  "graphics-driver": [
    "怎样更新显卡驱动？",
    "到显卡厂商的网站下载最新驱动，安装后重启电脑。请不要在直播时更新。",
  ],
  "green-screen": [
    "怎样使用绿幕？",
    "让绿幕平整、光线均匀，人离开绿幕一米以上；再打开摄像头设置里的“绿幕”，选一张背景。",
  ],
  mixer: [
    "混音器怎么用？",
    "每一行是一路声音：拖动滑块调大小，点图标静音。绿色的长度就是观众听到的音量。",
  ],
};

/** The help centre, in a window of the program and in the browser. */
export function helpSite(): Hono {
  const site = new Hono();
  site.get("*", (c) => {
    const topic = topics[c.req.path.slice(1)];
    const shown = [...(topic ? [topic] : []), ...Object.entries(questions)];
    return c.html(
      html`<!doctype html>
        <html lang="zh-CN">
          <meta charset="utf-8" />
          <title>帮助中心</title>
          <link rel="stylesheet" href="/look.css" />
          <style>
            main {
              max-width: 640px;
              min-height: 100vh;
              margin: auto;
              padding: 0 calc(var(--side) - 12px) var(--side);
            }
            summary {
              display: flex;
              align-items: center;
              justify-content: space-between;
              height: 48px;
              padding: 0 12px;
              border-radius: 10px;
              font-size: 16px;
              list-style: none;
              cursor: pointer;
            }
            summary:hover {
              background: var(--hover);
            }
            svg {
              color: var(--dim);
            }
            [open] > summary {
              font-weight: 600;
            }
            [open] svg {
              transform: rotate(180deg);
            }
            p {
              padding: 0 12px 16px;
              color: var(--soft);
              line-height: 1.6;
            }
          </style>
          <main>
            ${shown.map(
              ([question, answer], index) =>
                html`<details name="help" ${index === 0 ? "open" : ""}>
                  <summary>
                    ${question}<svg class="sign"><use href="/art/signs.svg#down" /></svg>
                  </summary>
                  <p>${answer}</p>
                </details>`,
            )}
          </main>
        </html>`,
    );
  });
  return site;
}
