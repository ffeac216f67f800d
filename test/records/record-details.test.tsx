// @vitest-environment happy-dom

import { ZolCorrectionEditor } from "@renderer/records/zol-correction-editor";
import { ZolRecordDetails } from "@renderer/records/zol-record-details";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, recordModel, refField } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "./scripted-bridge";

const text = { type: "text", label: "Name" };
/**
 * The trip's fields differ in what they test: a title, a link, a structured value, a date that is
 * also a column, and a plain text. The has-many relation adds the line "days" to the details.
 */
const MODEL = recordModel([
  entityOf("trip", {
    titleField: "title",
    fields: {
      title: text,
      client_id: refField("client"),
      route: { type: "json", label: "Route" },
      end_date: { type: "date", label: "End" },
      code: text,
    },
    columns: ["end_date"],
    relations: [{ kind: "has-many", as: "days", entity: "day", field: "trip_id" }],
  }),
  entityOf("client"),
  entityOf("day"),
  entityOf("file", { fields: { title: text } }),
]);
const ENVELOPE = { protocol: "zol-desktop/1" as const, ...RECORD_WORKSPACE };

/**
 * The asynchronous act lets promises started by the click settle, so a test can look at the result
 * right away.
 */
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

/**
 * Renders the details of one record and waits for the first read. Members given by a test are
 * spread last and can replace that read. The returned `change` announces a change as the bridge
 * would.
 */
async function show(record: ZolRecord, members: Parameters<typeof scriptRecords>[2] = {}) {
  const read = vi.fn(async (_: string, _reference: ZolReference) =>
    ok({ ...ENVELOPE, record, checkedAt: 1 }),
  );
  const bridge = scriptRecords(MODEL, [], { record: read, ...members });
  await act(async () => renderWithTexts(<ZolRecordDetails workspaceId="ws" reference={record.reference} />));
  return { ...bridge, read };
}

test("a record tells its properties, without its title and what is empty everywhere", async () => {
  await show(
    tripRecord({
      values: {
        title: "Lisbon",
        client_id: "client-1",
        route: { legs: 2 },
        end_date: null,
        code: null,
        extra: "x",
      },
      archived: true,
      sourceTime: "yesterday",
    }),
  );
  // The title and `code` are missing: `code` is null and no column. `end_date` is null too, but it
  // stays because it is a column. `extra` isn't in the model and appears under its own key.
  expect(screen.getAllByRole("term").map((term) => term.textContent)).toEqual([
    "client",
    "Route",
    "End",
    "extra",
  ]);
  // The link shows as a button with the client's name, not as the raw id "client-1".
  expect(screen.getByRole("button", { name: "Okafor" })).toBeDefined();
  // The dash stands in for the empty end date. The query throws on a second match, so no other
  // property may show one.
  expect(screen.getByText("—")).toBeDefined();
  for (const line of ["Source updated yesterday", "days", "View"])
    expect(screen.getByText(line)).toBeDefined();
  expect(screen.getByText(/^Archived record/)).toBeDefined();
});

const file = tripRecord({
  reference: recordReference("file", "f"),
  title: "Map",
  values: {},
  references: {},
});
/**
 * Gives back a handler, not a reply, so that it can be passed to the script directly. The content
 * travels as base64 of its UTF-8 bytes.
 */
const fileReply = (mime: string, content: string) => async () =>
  ok({ ...ENVELOPE, name: "map", mime, bytes: Buffer.from(content).toString("base64") });

// The limit counts characters, not bytes: 20,001 letters "é" take 40,002 bytes, and exactly 20,000
// letters remain. An SVG is markup that can carry scripts, and it gets a sentence in place of a
// picture.
test.for([
  ["text/plain", "é".repeat(20_001), "é".repeat(20_000)],
  ["image/svg+xml", "<svg/>", "This file has no inline preview. Save the original to open it locally."],
] as const)("a file of the type %s is previewed as text", async ([mime, content, shown]) => {
  const { change } = await show(file, { file: fileReply(mime, content) });
  await press("Preview original file");
  expect(screen.getByText(shown)).toBeDefined();
  // A change of content takes the shown preview away; it has to be asked for again.
  await change("content");
  expect(screen.queryByText(shown)).toBeNull();
});

test("a picture is drawn, and a change drops the preview that is still on its way", async () => {
  const read = vi.fn(fileReply("image/png", "png"));
  const { change } = await show(file, { file: read });
  await press("Preview original file");
  // "cG5n" is the base64 form of the three bytes of "png", so the reply's content reaches the
  // picture unchanged.
  expect(screen.getByRole("img", { name: "Map" }).getAttribute("src")).toBe("data:image/png;base64,cG5n");

  // Holds the resolver of the pending read, so that the test decides when the reply comes. It does
  // nothing until the second press has started that read.
  let reply = () => {};
  read.mockImplementation(async () => {
    await new Promise<void>((resolve) => {
      reply = resolve;
    });
    return fileReply("image/png", "old")();
  });
  await press("Preview original file");
  // The order matters: the change arrives while the read is pending, and the reply comes after it.
  // A preview that accepted the late reply would draw the old picture here.
  await change("content");
  await act(async () => reply());
  expect(screen.queryByRole("img")).toBeNull();
});

test("a correction is repeated under its request id until it is edited", async () => {
  // Each attempt is refused, which keeps the editor open for the next one.
  const command = vi.fn(async () => refused("model-changed", true));
  scriptRecords(MODEL, [], { command });
  const record = tripRecord({
    reference: recordReference("claim", "c"),
    values: { statement: "Likes tea", status: "dismissed" },
  });
  renderWithTexts(<ZolCorrectionEditor workspaceId="ws" record={record} />);
  await press("Correct this fact");
  await press("Save correction");
  expect(screen.getByRole("alert").textContent).toMatch(/^This record changed/);
  await press("Save correction");
  const statement = screen.getByLabelText("Statement");
  fireEvent.change(statement, { target: { value: "Likes coffee" } });
  await press("Save correction");
  // The first argument of a call is the workspace id; the second is the input that is compared
  // here.
  const sent = command.mock.calls.map((call) => (call as unknown[])[1] as Record<string, unknown>);
  // Saving a correction confirms the fact, so the stored status "dismissed" goes out as
  // "confirmed". The note is sent as an empty text although the record has none.
  expect(sent[0]).toMatchObject({
    expectedRevision: DIGEST,
    values: { statement: "Likes tea", status: "confirmed", review_note: "" },
  });
  // The whole input is equal, request id included, so a repeat can be recognised as the same
  // request. Changed text is another request and needs another id.
  expect(sent[1]).toEqual(sent[0]);
  expect(sent[2]!.requestId).not.toBe(sent[0]!.requestId);

  // A statement of nothing but spaces counts as empty and can't be saved.
  fireEvent.change(statement, { target: { value: "  " } });
  expect(screen.getByRole<HTMLButtonElement>("button", { name: "Save correction" }).disabled).toBe(true);
  // Cancelling throws the draft away: the editor opens again with the record's own text, not with
  // "Likes coffee" or the spaces.
  await press("Cancel");
  await press("Correct this fact");
  expect(screen.getByLabelText<HTMLTextAreaElement>("Statement").value).toBe("Likes tea");
});
