import { useZolRead } from "@renderer/records/use-zol-read";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";

/** Whether this client lacks the surname that the name of a trip is made of. What can't be read counts as there. */
export function useMissingSurname(
  workspaceId: string,
  model: ZolModel,
  client: ZolReference | undefined,
): boolean {
  const { value } = useZolRead(workspaceId, `lead-surname:${JSON.stringify(client)}`, async () =>
    client ? oruDesktop.zol.record(workspaceId, client) : { ok: true as const, value: null },
  );
  const hasSurnames = model.entities.some(({ key, fields }) => key === "client" && fields.lead_surname);
  return hasSurnames && !!value && String(value.record.values.lead_surname ?? "").trim() === "";
}
