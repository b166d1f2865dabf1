import { Text } from "@mantine/core";

/** Stands in every window whose own page is not built yet, and names it. */
export function Placeholder() {
  const page = location.pathname.slice(1).replace(/\.html$/, "");
  return (
    <div className="window">
      <Text p="lg" c="dimmed">
        {page}
      </Text>
    </div>
  );
}
