import { type ProposedChange, validProposalInput } from "@shared/changes/change-proposals";
import { expect, it } from "vitest";
import { newClient, newPage } from "./review";

const group = (id: string, changes: unknown[] = [newPage(id)], dependsOn: string[] = []) => ({
  id,
  title: "",
  dependsOn,
  changes,
});
const proposal = (...groups: object[]) => ({ title: "Proposal", groups });
const link = (fields: object): ProposedChange => ({
  ...newClient("link", "Link"),
  ...(fields as Pick<ProposedChange, never>),
});

it("accepts groups and changes that build on earlier ones", () => {
  const client = newClient("client", "Moreau");
  const accepted = [
    proposal(group("a"), group("b", undefined, ["a"])),
    proposal(
      group("a", [client, link({ links: { client_id: "client" } }), newPage("p", { recordFrom: "client" })]),
    ),
    proposal(group("a", [newPage("p", { parentId: null, document: null, reference: null, body: "" })])),
    { ...proposal(group("a")), proposalId: "p", expectedRevision: 3 },
  ];
  for (const input of accepted) expect(validProposalInput(input), JSON.stringify(input)).toBe(true);
});

it("refuses whatever an agent might slip in or get wrong", () => {
  const client = newClient("client", "Moreau");
  const refused = [
    null,
    proposal(),
    { ...proposal(group("a")), title: "  " },
    { ...proposal(group("a")), status: "applied" },
    { ...proposal(group("a")), approval: {} },
    { ...proposal(group("a")), proposalId: "p" },
    { ...proposal(group("a")), proposalId: "../p", expectedRevision: 1 },
    proposal({ ...group("a"), status: "applied" }),
    proposal(group("a"), group("a", [newPage("b")])),
    proposal(group("a", undefined, ["a"])),
    proposal(group("a", undefined, ["b"]), group("b")),
    proposal(group("a", [])),
    proposal(group("a", [newPage("p"), newPage("p")])),
    proposal(group("a", [newPage("p")]), group("b", [newPage("p")])),
    proposal(group("a", [newPage("p", { recordFrom: "client" }), client])),
    proposal(group("a", [client]), group("b", [link({ links: { client_id: "client" } })])),
    proposal(group("a", [link({ links: { client_id: "link" } })])),
    proposal(group("a", [link({ values: { constructor: 1 } })])),
    proposal(group("a", [link({ values: JSON.parse('{"__proto__": 1}') })])),
    proposal(group("a", [link({ values: { name: ["a"] } })])),
    proposal(group("a", [link({ values: { name: Number.NaN } })])),
    proposal(group("a", [{ ...client, entity: undefined }])),
    proposal(group("a", [{ ...client, action: "update" }])),
    proposal(group("a", [{ kind: "page", id: "u", action: "update", title: "A" }])),
    proposal(group("a", [newPage("p", { expectedRevision: 0 })])),
    proposal(group("a", [newPage("p", { title: null })])),
    proposal(
      ...Array.from({ length: 6 }, (_, at) =>
        group(`${at}`, [newPage(`${at}`, { body: "x".repeat(90_000) })]),
      ),
    ),
  ];
  for (const input of refused) {
    expect(validProposalInput(input), JSON.stringify(input).slice(0, 300)).toBe(false);
  }
});
