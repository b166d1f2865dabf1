import { LoadingOverlay } from "@mantine/core";

/** Over a panel whose values are on their way. */
export function PanelCover({ visible, text }: { visible: boolean; text?: string }) {
  return (
    <LoadingOverlay
      visible={visible}
      overlayProps={{ color: "var(--ground)", backgroundOpacity: 0.7 }}
      {...(text && { loaderProps: { children: <span className="label">{text}</span> } })}
    />
  );
}
