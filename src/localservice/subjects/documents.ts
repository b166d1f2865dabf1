import { subject } from "#localservice/subject.ts";

/** All configuration documents; what stands in them belongs to their own subjects. */
const documentsSubject = subject({
  title: "Documents",
  open: ({ documents }) => ({
    answers: { fetchDocument: ({ uuid }) => documents.byId(uuid) ?? {} },
    switches: {
      /** No `content` brings the first one back. */
      publish: ({ name, content }: { name: string; content?: unknown }) =>
        documents.publish(name, content),
      readDocument: ({ name }: { name: string }) => documents.read(name),
    },
  }),
});
export default documentsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    documents: typeof documentsSubject;
  }
}
