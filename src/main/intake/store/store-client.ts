import { ZolReadError } from "@main/records/zol-read-error";
import { damagedFiles } from "@main/storage/damaged-files";
import { resourcePath } from "@main/util/installation";
import { createThreadClient } from "@main/util/thread-client";
import type { OperationArgs, OperationName, OperationResult, StoreRequest } from "./operations";

/** Asks the store of one workspace. The calls are carried out in the order in which they are made. */
export type AskStore = <Name extends OperationName>(
  name: Name,
  ...args: OperationArgs<Name>
) => Promise<OperationResult<Name>>;

/** The stores of all workspaces, in one thread that starts with the first call. */
export function createStoreClient() {
  const { call, close } = createThreadClient<Omit<StoreRequest, "id">>(resourcePath("file-intake-store.js"), {
    name: "The store of documents",
    onNotice: (files) => damagedFiles.emit(...(files as [path: string, copy: string])),
    failure: ({ code, message }) => (code ? new ZolReadError(code) : new Error(message)),
  });
  return {
    storeAt:
      (file: string): AskStore =>
      (name, ...args) =>
        call({ file, name, args }) as Promise<never>,
    close,
  };
}
