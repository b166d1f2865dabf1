/** The labels by which the page's analytics knows a control; `category` names the page or area. */
export const clickLog =
  (category: string) =>
  (
    control: string,
    id?: string,
    text?: string,
  ): Readonly<Record<`data-ovralog-${string}`, string>> => ({
    "data-ovralog-c": category,
    "data-ovralog-d": control,
    ...(id && { "data-ovralog-id": id }),
    ...(text && { "data-ovralog-t": text }),
  });
