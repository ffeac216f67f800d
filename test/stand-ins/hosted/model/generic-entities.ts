import { choice, connect, date, entity, longText, ref, required, text } from "./entities";

/** A workspace that has nothing to do with travel. */
export const GENERIC_ENTITIES = connect(
  [
    entity(
      "company",
      { name: required(text), city: text, notes: longText },
      {
        writable: true,
        brief: true,
        profile: { summaryField: "notes", metaFields: ["city"], detailFields: [] },
      },
    ),
    entity(
      "project",
      {
        name: required(text),
        company_id: ref("company"),
        status: choice("open", "done"),
        due_date: date,
        notes: longText,
      },
      { writable: true, defaults: { status: "open" } },
    ),
    entity("file", { name: text, mime: text }),
  ],
  [["company", "projects", "project", "company_id"]],
);
