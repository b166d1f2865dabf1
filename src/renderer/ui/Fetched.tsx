import { Observer } from "mobx-react-lite";
import type { ReactNode } from "react";

import { Failed } from "#renderer/ui/Empty.tsx";
import type { Fetching } from "#renderer/ui/fetching.ts";

import css from "#renderer/ui/Fetched.module.css";

/**
 * What is fetched looks the same in every window: a moment of nothing, then ghosts in the final size, then the
 * thing itself or a way to try again. What is there stays while it is fetched anew.
 */
export function Fetched<Value>(props: {
  from: Pick<Fetching<Value>, "value" | "failure" | "load">;
  ghosts: ReactNode;
  /** In place of a list without anything in it. */
  empty?: ReactNode;
  children(value: Value): ReactNode;
}) {
  const { from, ghosts, empty, children } = props;
  return (
    <Observer>
      {() => {
        const { value, failure } = from;
        if (empty && Array.isArray(value) && value.length === 0) return <>{empty}</>;
        if (value !== undefined) return <>{children(value)}</>;
        if (failure !== undefined)
          return <Failed onRetry={() => void from.load()}>{failure}</Failed>;
        return <>{ghosts}</>;
      }}
    </Observer>
  );
}

/** So many of one kind, fading towards the end. `className` is that of the list or grid that will stand here. */
export function Ghosts(props: {
  count: number;
  className?: string | undefined;
  children: ReactNode;
}) {
  const { count, className = "", children } = props;
  return (
    <div className={`${className} ${css.ghosts}`} role="status" aria-label="加载中">
      {Array.from({ length: count }, (_, index) => (
        <div key={index} className={css.ghost}>
          {children}
        </div>
      ))}
    </div>
  );
}

/** One surface, as high as what will stand there. */
export function GhostBlock({ height, ratio }: { height?: number; ratio?: number }) {
  return <i className={css.block} style={{ height, aspectRatio: ratio }} />;
}

/** A face, a name and a line below it. */
export function GhostPerson({ height }: { height: number }) {
  return (
    <div className={css.person} style={{ height }}>
      <i />
      <i />
      <i />
    </div>
  );
}

/** A page of the service that is on its way: nobody knows yet what stands in it. */
export function GhostPage() {
  return (
    <Ghosts count={5} className={css.page}>
      <GhostBlock height={36} />
    </Ghosts>
  );
}
