import { validZolModel } from "@shared/records/zol-model";
import { validZolRecord } from "@shared/records/zol-record";
import { startHostedService } from "@test/support/hosted-service";
import { expect, test } from "vitest";

const RECORDS = "/api/v1/oru/zol";
const WORKSPACE = { authorityId: "authority-example", workspaceId: "records-example" };

async function open(options?: Parameters<typeof startHostedService>[0]) {
  const service = await startHostedService(options);
  const token = await service.signIn();
  const ask = async (route: string, body?: object) => {
    const response = await service.send(RECORDS + route, body, token);
    const reply = await response.json();
    return { status: response.status, ...reply };
  };
  const { modelDigest } = await ask("/model");
  const newClient = (requestId: string, name = "Novak family") => ({
    requestId,
    entity: "client",
    modelDigest,
    values: { name },
  });
  return { service, ask, modelDigest, newClient };
}

test.each(["travel", "travel-plan3", "plain", "generic"] as const)(
  "The model of the profile %s is one that the product accepts",
  async (profile) => {
    const { ask } = await open({ profile });
    const { status: _status, ...model } = await ask("/model");
    expect(validZolModel(model, WORKSPACE)).toBe(true);

    // Every list can be read, and holds what the product accepts.
    for (const { id, contextEntity } of model.queries) {
      if (contextEntity) continue;
      const { rows } = await ask("/read", {
        operation: "query",
        queryId: id,
        modelDigest: model.modelDigest,
      });
      for (const row of rows) expect(validZolRecord(row, WORKSPACE), JSON.stringify(row)).toBe(true);
    }
  },
);

test("A write is carried out once, also when its reply is lost and the service killed in between", async () => {
  const { service, ask, newClient } = await open();
  await service.fault({ path: "/create", mode: "drop-after" });
  await expect(ask("/create", newClient("request-1"))).rejects.toThrow();
  await service.restart();

  const { record } = await ask("/create", newClient("request-1"));
  expect(record.title).toBe("Novak family");
  expect(await ask("/create", newClient("request-1", "Somebody else"))).toMatchObject({ status: 409 });
  const { records } = await service.state();
  expect(records.filter(({ values }) => values.name === "Novak family")).toHaveLength(1);
});

test("A refused write leaves nothing, and the same request may be sent again", async () => {
  const { service, ask, newClient, modelDigest } = await open();
  await service.fault({
    path: "/create",
    mode: "refuse",
    status: 503,
    body: { error: { code: "workspace_not_ready" } },
  });
  expect(await ask("/create", newClient("request-1"))).toMatchObject({ status: 503 });
  expect(await ask("/create", { ...newClient("request-1"), modelDigest: "older" })).toMatchObject({
    status: 409,
  });
  const nameless = { ...newClient("request-1"), values: { city: "Porto" } };
  expect(await ask("/create", nameless)).toMatchObject({ status: 422, error: { code: "missing_value" } });
  expect(await ask("/create", newClient("request-1"))).toMatchObject({ status: 200, modelDigest });
});
