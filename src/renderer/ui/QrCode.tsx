import { toString } from "qrcode";
import { useEffect, useState } from "react";

/** A text that phones read with their camera. */
export function QrCode({ text, size, label }: { text: string; size: number; label: string }) {
  const [picture, setPicture] = useState("");
  useEffect(() => {
    let isShown = true;
    void toString(text, { type: "svg", margin: 2, color: { light: "#f5efe9" } }).then((svg) => {
      if (isShown) setPicture(`data:image/svg+xml,${encodeURIComponent(svg)}`);
    });
    return () => {
      isShown = false;
    };
  }, [text]);
  return <img src={picture || undefined} alt={label} width={size} height={size} />;
}
