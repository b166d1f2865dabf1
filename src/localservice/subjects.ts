import type { Answers } from "#localservice/answer.ts";
import type { ServedDocument } from "#localservice/documents.ts";
import type { Service, Subject, SwitchTable } from "#localservice/subject.ts";

/** All files of `subjects/`, by name. */
const subjects = Object.entries(
  import.meta.glob<Subject>("./subjects/*.ts", { import: "default", eager: true }),
).map(([path, subject]) => ({ name: path.slice("./subjects/".length, -".ts".length), subject }));

/** No two subjects may bring the same thing: one of them would never be heard. */
function joined<Value>(
  kind: string,
  records: [owner: string, record: Record<string, Value> | undefined][],
): Record<string, Value> {
  const all: Record<string, Value> = {};
  const owners = new Map<string, string>();
  for (const [owner, record = {}] of records)
    for (const [name, value] of Object.entries(record)) {
      const other = owners.get(name);
      if (other) throw new Error(`${kind} ${name} stands in subjects/${other}.ts and ${owner}.ts`);
      owners.set(name, owner);
      all[name] = value;
    }
  return all;
}

export const subjectDocuments = joined<ServedDocument>(
  "document",
  subjects.map(({ name, subject }) => [name, subject.documents]),
);
export const subjectPermissions = subjects.flatMap(({ subject }) => subject.permissions ?? []);

/** Starts all subjects and puts together what they bring. */
export function openSubjects(service: Service) {
  const opened = subjects.map(({ name, subject }) => ({
    name,
    title: subject.title,
    ...subject.open?.(service),
  }));
  return {
    answers: joined(
      "answer",
      opened.map(({ name, answers }) => [name, answers as Record<string, unknown> | undefined]),
    ) as Answers,
    switches: joined(
      "switch",
      opened.map(({ name, switches }) => [name, switches]),
    ) as SwitchTable,
    /** For the control page. */
    buttons: opened
      .filter(({ buttons = [] }) => buttons.length > 0)
      .map(({ name, title, buttons }) => ({ name, title, buttons })),
    sites: opened.flatMap(({ sites = [] }) => sites),
  };
}
export type OpenedSubjects = ReturnType<typeof openSubjects>;
