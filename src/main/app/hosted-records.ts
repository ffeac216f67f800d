import { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import { createSecureCodec } from "@main/hosted/secure-codec";
import { createZolReadService } from "@main/records/client/zol-read-service";
import { ZolReadError } from "@main/records/zol-read-error";
import type { SecureStrings } from "@main/shell/desktop-types";
import type { ContentNotices } from "./content-notices";

/** The hosted service's connections, and the record models reached over them or on this machine. */
export function connectHostedRecords(directory: string, secrets: SecureStrings, notices: ContentNotices) {
  const hosted = new HostedConnectionService(
    directory,
    createSecureCodec(secrets, () => new HostedError("storage")),
    (workspaceId, { connection }) => {
      // When only the network came or went, what was read before still holds, and open forms stay open.
      if (connection) records.invalidate(workspaceId);
      else notices.recordsChanged(workspaceId);
      notices.hostedChanged(workspaceId);
    },
  );
  const records = createZolReadService({
    directory,
    codec: createSecureCodec(secrets, () => new ZolReadError("storage")),
    hosted,
    changed: notices.recordConnectionChanged,
    schemaChanged: notices.schemaChanged,
    foundMore: notices.recordsChanged,
  });
  return { hosted, records };
}
