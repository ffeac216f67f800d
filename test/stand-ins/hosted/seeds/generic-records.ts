/*
 * Supplies two companies with a project each, linked by company_id, as tuples of entity, id and
 * values; one project is open and due in 30 days, the other done and 20 days past its date.
 */
import type { Values } from "../records/records";
import { day } from "./days";

export const genericRecords = (): [entity: string, id: string, values: Values][] => [
  [
    "company",
    "company-mill",
    { name: "The Old Mill", city: "Graz", notes: "Flour, and since last year bread." },
  ],
  ["company", "company-yard", { name: "Yard & Sons", city: "Linz", notes: null }],
  [
    "project",
    "project-oven",
    { name: "A second oven", company_id: "company-mill", status: "open", due_date: day(30), notes: null },
  ],
  [
    "project",
    "project-site",
    { name: "New website", company_id: "company-yard", status: "done", due_date: day(-20), notes: null },
  ],
];
