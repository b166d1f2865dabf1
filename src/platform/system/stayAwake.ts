import { spawn } from "node:child_process";

/**
 * The machine does not fall asleep, however long nobody touches it: a page can see to that only while it is
 * itself to be seen. Returns what ends it; it also ends with this process. `name`: the child's.
 */
export function stayAwake(why: string, name: string): () => void {
  const wish = ["--what=idle:sleep", "--mode=block", "--who=Orvessa", `--why=${why}`];
  const child = spawn("systemd-inhibit", [...wish, "cat"], {
    argv0: name,
    stdio: ["pipe", "ignore", "ignore"], // `cat` lives as long as the pipe
  });
  child.once("error", () => {}); // nothing here that could send it to sleep
  child.stdin.once("error", () => {}); // refused: it has ended already
  child.unref();
  return () => child.stdin.end();
}
