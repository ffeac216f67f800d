import { DIGEST, recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";
import { createHousehold } from "./household";
import { connectClient, envelope, openClient } from "./record-server";

const save = {
  requestId: "request-1",
  modelDigest: DIGEST,
  name: "Passport",
  originalName: "passport.pdf",
  mime: "application/pdf",
  size: 3,
  digest: DIGEST,
  category: "identity",
  text: "",
  owner: recordReference("trip", "a"),
  ownerRevision: "1",
  links: [],
  contentBase64: "YWJj",
};

const item = {
  reference: recordReference("file", "passport"),
  name: "Passport",
  excerpt: "",
  links: [],
  audit: [],
  digest: DIGEST,
  indexState: "pending",
};

const saved = { ...envelope, requestId: "request-1", item };

it("files a document over the hosted connection in three steps", async () => {
  const { hosted, answers, requests } = createHousehold();
  const client = openClient({ hosted });
  answers["/documents/stage"] = () => envelope;
  answers["/documents/upload/request-1"] = () => envelope;
  answers["/documents/finalize"] = () => saved;
  await expect(client.saveDocument("w", save)).resolves.toEqual(item);
  const { contentBase64, ...metadata } = save;
  expect(requests.map(({ body }) => body)).toEqual([metadata, { contentBase64 }, { requestId: "request-1" }]);

  answers["/documents/save"] = () => saved;
  await client.saveDocument("w", { ...metadata, reuseId: "passport" });
  expect(requests.at(-1)?.route).toBe("/documents/save");

  await expect(client.saveDocument("w", { ...save, size: 0 })).rejects.toThrow("invalid");
  answers["/documents/finalize"] = () => ({ ...saved, item: { ...item, digest: "another" } });
  await expect(client.saveDocument("w", save)).rejects.toThrow("invalid");
});

it("counts a document as indexed only when it can be searched", async () => {
  const { server, client } = await connectClient();
  server.answers["/documents/reindex"] = { body: saved };
  await expect(client.reindexDocument("w", item.reference)).rejects.toThrow("storage");
  server.answers["/documents/reindex"] = { body: { ...saved, item: { ...item, indexState: "ready" } } };
  await expect(client.reindexDocument("w", item.reference)).resolves.toBeUndefined();
});
