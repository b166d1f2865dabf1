import waiting from "#renderer/ui/art/waiting.svg";
import { Empty } from "#renderer/ui/Empty.tsx";

/** Stands where a part of the program will be that is not built yet. */
export function NotYet({ name }: { name: string }) {
  return <Empty picture={<img src={waiting} alt="" width={96} />}>{name}将在后续版本提供</Empty>;
}
