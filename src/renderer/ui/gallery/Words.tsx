import { Button, Loader, Progress } from "@mantine/core";
import { useState } from "react";

import friends from "#renderer/ui/art/friends.svg";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { Failed, NoLive } from "#renderer/ui/Empty.tsx";
import { GhostPerson, Ghosts } from "#renderer/ui/Fetched.tsx";
import { Guides } from "#renderer/ui/gallery/Guides.tsx";
import { Part, Row } from "#renderer/ui/gallery/Part.tsx";
import { Notice } from "#renderer/ui/Notice.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

const ask = async () => {
  const answer = await confirm({
    title: "删除模板",
    content: "确认删除“晚场暖光”么",
    height: -1,
    showCancel: true,
    danger: true,
    countdowntime: 10,
    autoCloseWhenCountdownEnd: true,
  });
  toast.info(`回答: ${answer}`, { key: "answer" });
};
const end = () =>
  confirm({
    contentIcon: friends,
    content: "你的粉丝正在赶来的路上",
    subContent: "是否要结束直播？",
    okText: "结束直播",
    showCancel: true,
    cancelText: "暂停直播",
    danger: true,
  });

/** What the program says. */
export function Words() {
  const [noticed, setNoticed] = useState(true);
  return (
    <div className={css.wide}>
      <Part name="提示">
        <div className={css.stack}>
          {noticed && (
            <Notice action="查看" onClose={() => setNoticed(false)}>
              如何使用混音器功能
            </Notice>
          )}
          <Row name="消息">
            <Button size="xs" onClick={() => toast.success("创建模板成功")}>
              成功
            </Button>
            <Button size="xs" onClick={() => toast.warning("连麦中，不能切换导播模式")}>
              留意
            </Button>
            <Button
              size="xs"
              onClick={() => toast.error("结束推流失败，请稍后重试", { key: "end" })}
            >
              出错
            </Button>
          </Row>
          <Row name="对话框">
            <Button size="xs" onClick={ask}>
              小
            </Button>
            <Button size="xs" onClick={end}>
              大
            </Button>
          </Row>
          <Row name="引导">
            <Guides />
          </Row>
        </div>
      </Part>
      <Part name="加载">
        <div className={css.stack}>
          <Ghosts count={3}>
            <GhostPerson height={52} />
          </Ghosts>
          <Progress value={64} size={6} />
          <div className={css.ghost}>
            <Loader />
            <span className="label">场景同步中...</span>
          </div>
        </div>
      </Part>
      <Part name="空">
        <NoLive />
      </Part>
      <Part name="出错">
        <Failed onRetry={() => toast.info("重试")}>直播间信息获取失败，请稍后重试</Failed>
      </Part>
    </div>
  );
}
